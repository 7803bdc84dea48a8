#pragma once
#include "engine/objects/ref.h"

namespace engine {

namespace detail {
void RememberSingle(void (*remove)());
}

// A single instance made on first use: `class RoleMgr : public engine::Single<RoleMgr>`, `RoleMgr::Instance()`.
// The pointer is published before `Init` runs, so that managers may reach each other while they come up.
template <class T>
class Single : public Object {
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

// Runs at the next reset of the singles, once: for class-wide state that has no instance. Register it with the
// state's first use.
void OnResetSingles(void (*reset)());
// Deletes all single instances, newest first: at quit and after each test.
void ResetSingles();

}  // namespace engine
