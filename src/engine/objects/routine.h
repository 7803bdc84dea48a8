#pragma once
#include <coroutine>
#include <functional>
#include <memory>
#include <optional>

#include "engine/objects/object.h"

namespace engine {

// The condition for which a routine waits. All waits last until the next frame at least, except `EndOfFrame`: it
// ends in the same frame, unless that frame has already begun to run the routines that wait for its end.
struct Wait {
    enum class Kind { NextFrame, Seconds, EndOfFrame, Until } kind = Kind::NextFrame;
    double seconds = 0;
    std::function<bool()> until;
};
inline Wait NextFrame() { return {}; }
inline Wait Seconds(double s) { return {Wait::Kind::Seconds, s, {}}; }  // of game time
inline Wait EndOfFrame() { return {Wait::Kind::EndOfFrame, 0, {}}; }
// Waits until a shared object, such as a web request or a scene load, returns true from its `Done()`.
template <class T>
Wait Done(std::shared_ptr<T> thing) {
    return {Wait::Kind::Until, 0, [thing = std::move(thing)] { return thing->Done(); }};
}

struct RoutineTask;  // a running routine, with the routines that it awaits

// A coroutine that runs on a component over many frames. It is a method of a component, or a free function. It
// takes its arguments by value: scene objects as `Ref`, plain objects as `shared_ptr`.
class Routine {
public:
    struct promise_type;
    using Handle = std::coroutine_handle<promise_type>;
    explicit Routine(Handle handle) : handle_(handle) {}
    Routine(Routine&& other) noexcept : handle_(std::exchange(other.handle_, {})) {}
    Routine& operator=(Routine&& other) noexcept {
        std::swap(handle_, other.handle_);
        return *this;
    }
    ~Routine() {
        if (handle_) handle_.destroy();
    }
    Handle Release() { return std::exchange(handle_, {}); }

private:
    Handle handle_;
};

class RoutineHandle {
public:
    RoutineHandle() = default;
    explicit RoutineHandle(std::shared_ptr<RoutineTask> task) : task_(std::move(task)) {}
    bool Running() const;
    bool Done() const { return !Running(); }
    void Stop();

private:
    std::shared_ptr<RoutineTask> task_;
};

struct Routine::promise_type {
    // Stores the component whose method the routine is: the routine ends when the component is destroyed.
    template <class Self, class... A>
    explicit promise_type(Self&& self, A&&...) {
        Own(&self);
    }
    promise_type() = default;
    ~promise_type() {
        if (nested) nested.destroy();  // the routine was stopped before `nested` ever ran
    }

    Routine get_return_object() { return Routine(Handle::from_promise(*this)); }
    std::suspend_always initial_suspend() noexcept { return {}; }
    std::suspend_always final_suspend() noexcept { return {}; }
    void return_void() {}
    void unhandled_exception() { error = std::current_exception(); }

    struct Awaiter {
        promise_type& promise;
        bool await_ready() const noexcept { return false; }
        void await_suspend(std::coroutine_handle<>) const noexcept {}
        void await_resume() const {
            if (promise.nestedError) std::rethrow_exception(std::exchange(promise.nestedError, {}));
        }
    };
    Awaiter await_transform(Wait w) {
        wait = std::move(w);
        return {*this};
    }
    Awaiter await_transform(Routine routine) {  // the outer routine continues as soon as the inner one ends
        nested = routine.Release();
        return {*this};
    }
    template <class T>
    requires requires(T& t) { t.Done(); }
    Awaiter await_transform(std::shared_ptr<T> thing) { return await_transform(engine::Done(std::move(thing))); }

    Ref<Component> owner;
    Wait wait;
    Handle nested;
    std::exception_ptr error, nestedError;

private:
    void Own(const Component* component) { owner = const_cast<Component*>(component); }
    void Own(const void*) {}
};

}  // namespace engine

// The arguments of a routine must stay valid while it waits: references and raw pointers are rejected. So are
// lambdas, because their captures may be gone.
template <class First, class... A>
struct std::coroutine_traits<engine::Routine, First, A...> {
    template <class T>
    static constexpr bool kSafe = !std::is_reference_v<T> && !std::is_pointer_v<T>;
    static_assert(std::is_base_of_v<engine::Component, std::remove_cvref_t<First>> || kSafe<First>,
                  "a routine is a component's member or a free function with arguments by value");
    static_assert((kSafe<A> && ...), "a routine takes its arguments by value, objects as Ref or shared_ptr");
    using promise_type = engine::Routine::promise_type;
};
