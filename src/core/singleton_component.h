#pragma once
#include "core/log_mgr.h"
#include "engine/objects/object.h"
#include "engine/objects/value.h"

// Base of components that exist at most once:
// `class GalleryMgr : public VRN_SingletonComponent<GalleryMgr>`.
template <class T>
class VRN_SingletonComponent : public engine::Component {
public:
    // Returns the component that exists in a scene, or creates it on a new object named after the class. `Init`
    // has run when this returns.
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
        if (instance && instance != Self()) {  // destroy a second instance together with its object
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
