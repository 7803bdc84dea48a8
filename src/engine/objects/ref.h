#pragma once
#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <stdexcept>
#include <type_traits>

namespace engine {

struct NullReference : std::runtime_error {
    using std::runtime_error::runtime_error;
};
struct DestroyedObject : NullReference {
    using NullReference::NullReference;
};

namespace detail {
[[noreturn]] void ThrowNull(bool wasSet);
// One entry for each living Object. The table only grows and is never freed, so a late Ref answers "dead".
constexpr std::uint32_t kSlotsPerChunk = 4096;
constexpr std::uint32_t kMaxChunks = 4096;
extern std::uint32_t* slotGenerations[kMaxChunks];
inline std::uint32_t& GenerationOf(std::uint32_t slot) {
    return slotGenerations[slot / kSlotsPerChunk][slot % kSlotsPerChunk];
}
}  // namespace detail

// Anything with an identity that others refer to without owning it: scene objects, components, managers.
// Main thread only.
class Object {
public:
    static std::uint64_t Ended();  // how many ended so far: while it stays, no Ref has died

    Object();
    virtual ~Object();
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    // From here on every Ref to this object is dead, though its memory may live on for a while.
    void KillRefs();

private:
    template <class>
    friend class Ref;
    std::uint32_t slot_;
    std::uint32_t generation_;
};

// A reference that knows whether its object still lives. T may be only declared, or be an interface.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) : object_(object) {
        if (!object) return;
        const Object* identity;
        if constexpr (std::is_base_of_v<Object, T>)
            identity = object;
        else
            identity = dynamic_cast<const Object*>(object);
        slot_ = identity->slot_;
        generation_ = identity->generation_;
    }
    template <class U>
    requires(!std::is_same_v<U, T> && std::is_convertible_v<U*, T*>) Ref(const Ref<U>& other)
        : slot_(other.slot_), generation_(other.generation_) {
        // Only a live object may be cast: a virtual base is found through the object itself.
        if (U* object = other.Get()) object_ = object;
    }

    bool IsSet() const { return slot_ != 0; }  // was ever given an object, alive or not
    bool Alive() const { return slot_ && detail::GenerationOf(slot_) == generation_; }
    explicit operator bool() const { return Alive(); }
    T* Get() const { return Alive() ? object_ : nullptr; }
    T* operator->() const {
        if (!Alive()) detail::ThrowNull(IsSet());
        return object_;
    }
    T& operator*() const { return *operator->(); }

    friend bool operator==(const Ref& a, std::nullptr_t) { return !a.Alive(); }
    template <class U>
    bool operator==(const Ref<U>& other) const {
        return slot_ == other.slot_ && generation_ == other.generation_;
    }
    bool operator==(const T* object) const { return object ? Get() == object : !Alive(); }
    std::size_t Hash() const { return std::hash<std::uint64_t>{}(std::uint64_t(slot_) << 32 | generation_); }

private:
    template <class>
    friend class Ref;
    T* object_ = nullptr;
    std::uint32_t slot_ = 0;
    std::uint32_t generation_ = 0;
};

}  // namespace engine

template <class T>
struct std::hash<engine::Ref<T>> {
    std::size_t operator()(const engine::Ref<T>& ref) const { return ref.Hash(); }
};
