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
// The generation of each object slot. It changes when the slot's object ends, so older Refs no longer match. The
// table is never freed: a Ref can check its object at any time.
constexpr std::uint32_t kSlotsPerChunk = 4096;
constexpr std::uint32_t kMaxChunks = 4096;
extern std::uint32_t* slotGenerations[kMaxChunks];
inline std::uint32_t& GenerationOf(std::uint32_t slot) {
    return slotGenerations[slot / kSlotsPerChunk][slot % kSlotsPerChunk];
}
}  // namespace detail

// Base class of everything that other code refers to without owning it: scene objects, components, managers. Main
// thread only.
class Object {
public:
    static std::uint64_t Ended();  // number of objects that have ended; while it stays the same, no Ref has died

    Object();
    virtual ~Object();
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    // Ends all Refs to this object: they return null from now on, though its memory may be freed later.
    void KillRefs();
    // The same for an object that goes on: only Refs that are made from now on refer to it.
    void RenewRefs();

private:
    template <class>
    friend class Ref;
    std::uint32_t slot_;
    std::uint32_t generation_;
};

// A reference that can check whether its object still exists. T may be an interface, or a class that is only
// declared so far.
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
        // Converts the pointer of a live object only: conversion to a virtual base reads the object's memory.
        if (U* object = other.Get()) object_ = object;
    }

    bool IsSet() const { return slot_ != 0; }  // true if an object was assigned, even if it no longer exists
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
