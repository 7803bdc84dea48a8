#pragma once
#include <cstddef>
#include <cstring>
#include <memory>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/objects/ref.h"
#include "engine/objects/shared.h"

namespace engine {

// Holds a pointer to a function, or to a method or field of any class, as bytes.
struct AnyMethod {
    alignas(void*) std::byte bits[2 * sizeof(void*)]{};
    AnyMethod() = default;
    template <class M>
    explicit AnyMethod(M method) {
        static_assert(sizeof method <= sizeof bits);
        std::memcpy(bits, &method, sizeof method);
    }
    template <class M>
    M As() const {
        M method;
        std::memcpy(&method, bits, sizeof method);
        return method;
    }
    bool operator==(const AnyMethod& other) const { return !std::memcmp(bits, other.bits, sizeof bits); }
};

class Value;
// A function of a script, which `lua/` implements, or a native callback that scripts can call (`NativeFunction`).
// While anything holds it, the same script function is always the same object, so comparing pointers is enough.
class ScriptFunction : public Shared {
public:
    virtual bool Alive() const = 0;  // false once its script environment has ended: calls then do nothing
    virtual Value Call(const Value* args, std::size_t count) = 0;
};

template <class Signature>
class Delegate;

// A callback that can be compared and can check whether its target still exists. It is made from (object, method),
// a function, any callable, or a script function (see value.h).
template <class R, class... A>
class Delegate<R(A...)> {
public:
    Delegate() = default;
    Delegate(std::nullptr_t) {}

    template <class T, class M>
    requires std::is_base_of_v<Object, T> Delegate(T* object, R (M::*method)(A...))
        : target_(object), self_(static_cast<M*>(object)), method_(method) {
        invoke_ = [](const Delegate& d, A... args) -> R {
            return (static_cast<M*>(d.self_)->*d.method_.template As<R (M::*)(A...)>())(std::forward<A>(args)...);
        };
    }
    template <class T, class M>
    requires std::is_base_of_v<Shared, T> Delegate(const std::shared_ptr<T>& object, R (M::*method)(A...))
        : self_(static_cast<M*>(object.get())), method_(method), weak_(object), isWeak_(true) {
        invoke_ = [](const Delegate& d, A... args) -> R {
            auto keep = d.weak_.lock();
            if (!keep) throw NullReference("the callback's object is gone");
            return (static_cast<M*>(d.self_)->*d.method_.template As<R (M::*)(A...)>())(std::forward<A>(args)...);
        };
    }
    // For a method whose parameters differ from the delegate's: `Call()(object, method, args...)` is called
    // instead and adapts the arguments. Such delegates are equal when object and method are.
    template <class Call, class T, class F, class M>
    static Delegate Through(T* object, F M::*method) {
        Delegate d;
        d.target_ = object;
        d.self_ = static_cast<M*>(object);
        d.method_ = AnyMethod(method);
        d.invoke_ = [](const Delegate& self, A... args) -> R {
            return Call()(*static_cast<M*>(self.self_), self.method_.template As<F M::*>(),
                          std::forward<A>(args)...);
        };
        return d;
    }
    Delegate(R (*function)(A...)) : method_(function) {
        if (!function) return;
        invoke_ = [](const Delegate& d, A... args) -> R {
            return d.method_.template As<R (*)(A...)>()(std::forward<A>(args)...);
        };
    }
    // Copies of this delegate are equal to it. Another delegate made from the same callable isn't.
    template <class F>
    requires(!std::is_same_v<std::remove_cvref_t<F>, Delegate> && !std::is_pointer_v<std::remove_cvref_t<F>> &&
             std::is_invocable_r_v<R, F&, A...>) Delegate(F callable) {
        auto held = std::make_shared<F>(std::move(callable));
        self_ = held.get();
        held_ = std::move(held);
        invoke_ = [](const Delegate& d, A... args) -> R {
            auto keep = d.held_;  // the callable may destroy this delegate
            return (*static_cast<F*>(d.self_))(std::forward<A>(args)...);
        };
    }
    static Delegate FromScript(std::shared_ptr<ScriptFunction> function, R (*call)(ScriptFunction&, A...)) {
        Delegate d;
        d.self_ = function.get();
        d.method_ = AnyMethod(call);
        d.held_ = function;
        d.script_ = function.get();
        d.invoke_ = [](const Delegate& self, A... args) -> R {
            auto keep = self.held_;
            return self.method_.template As<R (*)(ScriptFunction&, A...)>()(*self.script_,
                                                                            std::forward<A>(args)...);
        };
        return d;
    }

    explicit operator bool() const { return invoke_ != nullptr; }  // true once it was given a callback
    bool Alive() const {
        if (!invoke_) return false;
        if (target_.IsSet()) return target_.Alive();
        if (isWeak_) return !weak_.expired();
        return !script_ || script_->Alive();
    }
    R operator()(A... args) const {
        if (!invoke_) throw NullReference("the callback is empty");
        if (target_.IsSet() && !target_.Alive()) throw NullReference("the callback's object is destroyed");
        return invoke_(*this, std::forward<A>(args)...);
    }
    const std::shared_ptr<const void>& Held() const { return held_; }
    ScriptFunction* Script() const { return script_; }

    bool operator==(const Delegate& other) const {
        return invoke_ == other.invoke_ && self_ == other.self_ && method_ == other.method_ &&
               target_ == other.target_ && !weak_.owner_before(other.weak_) && !other.weak_.owner_before(weak_);
    }
    bool operator==(std::nullptr_t) const { return !invoke_; }
    std::size_t Hash() const {
        std::size_t method;
        std::memcpy(&method, method_.bits, sizeof method);
        return std::hash<void*>{}(self_)*31 + method;
    }

private:
    R (*invoke_)(const Delegate&, A...) = nullptr;
    Ref<Object> target_;
    void* self_ = nullptr;
    AnyMethod method_;
    std::shared_ptr<const void> held_;
    std::weak_ptr<const void> weak_;
    ScriptFunction* script_ = nullptr;
    bool isWeak_ = false;
};

// Calls its callbacks in the order in which they were added. It calls a snapshot, so callbacks may add and remove
// others.
template <class... A>
class DelegateList {
public:
    using Item = Delegate<void(A...)>;
    void Add(Item item) { Change().push_back(std::move(item)); }
    void AddOnce(const Item& item) {
        if (!Has(item)) Add(item);
    }
    void Remove(const Item& item) {
        auto& list = Change();
        for (std::size_t i = list.size(); i-- > 0;)
            if (list[i] == item) {
                list.erase(list.begin() + std::ptrdiff_t(i));
                return;
            }
    }
    void Clear() { items_.reset(); }
    bool Has(const Item& item) const {
        if (items_)
            for (const Item& i : *items_)
                if (i == item) return true;
        return false;
    }
    std::size_t Count() const { return items_ ? items_->size() : 0; }
    void operator()(A... args) const {
        Each([&](const Item& item) { item(args...); });
    }
    template <class F>
    void Each(F&& fn) const {  // skips callbacks whose target is gone
        auto snapshot = items_;
        if (!snapshot) return;
        for (const Item& item : *snapshot)
            if (item.Alive()) fn(item);
    }

private:
    std::vector<Item>& Change() {
        if (!items_)
            items_ = std::make_shared<std::vector<Item>>();
        else if (items_.use_count() > 1)
            items_ = std::make_shared<std::vector<Item>>(*items_);
        return *items_;
    }
    std::shared_ptr<std::vector<Item>> items_;
};

}  // namespace engine
