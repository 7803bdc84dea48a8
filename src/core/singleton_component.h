#pragma once
#include "core/log_mgr.h"
#include "engine/objects/object.h"
#include "engine/objects/value.h"

// Base of components of which at most one may exist:
// `class GalleryMgr : public VRN_SingletonComponent<GalleryMgr>`.
template <class T>
class VRN_SingletonComponent : public engine::Component {
public:
    // Finds the one in the scenes, or makes it on an object named after the class; `Init` has run then.
    static T* Instance() {
        if (!instance) {
            T* found = engine::FindAny<T>();
            instance = found ? found : engine::NewObject(engine::ShortTypeName(typeid(T)))->template Add<T>();
        }
        return instance.Get();
    }
    static bool IsInit() { return instance.Alive(); }

    virtual void Init() = 0;

    void OnWake() override {
        if (instance && instance != Self()) {  // a second one goes with its whole object
            engine::Destroy(object());
            return;
        }
        instance = Self();
        Init();
    }
    void OnQuit() override { instance = nullptr; }
    void OnRemove() override {
        if (instance != Self()) return;
        LogMgr::Log("VRN_SingletonComponent {0} is destroyed", engine::ShortTypeName(typeid(T)));
        instance = nullptr;
    }

private:
    T* Self() { return static_cast<T*>(this); }
    static inline engine::Ref<T> instance;
};
