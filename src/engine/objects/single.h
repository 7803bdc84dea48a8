#pragma once
#include "engine/objects/ref.h"

namespace engine {

namespace detail {
void RememberSingle(void (*remove)());
}

// A single instance that is created on first use: `class Sounds : public engine::Single<Sounds>`,
// `Sounds::Instance()`. `Instance` already returns it while its `Init` runs, so that instances may use each other
// during their start. `Base` replaces `Object` as the base class.
template <class T, class Base = Object>
class Single : public Base {
public:
    static T* Instance() {
        if (!instance_) {
            instance_ = new T;
            detail::RememberSingle([] {
                T* old = instance_;
                delete old;
                instance_ = nullptr;
            });
            if constexpr (requires(T & t) { t.Init(); }) instance_->Init();
        }
        return instance_;
    }
    static bool Exists() { return instance_ != nullptr; }

private:
    static inline T* instance_ = nullptr;
};

// Registers a function that the next `ResetSingles` calls, once. It is for static state outside of single
// instances: register it whenever that state is first used.
void OnResetSingles(void (*reset)());
// Deletes all single instances, newest first: at quit and after each test.
void ResetSingles();

}  // namespace engine
