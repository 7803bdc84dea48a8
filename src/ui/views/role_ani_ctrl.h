#pragma once
#include <vector>

#include "engine/objects/object.h"

// Shows one object of a prepared group, or a default object.
class RoleAniCtrl : public engine::Component {
public:
    static RoleAniCtrl* Instance() { return instance.Get(); }  // the one that woke last

    void ShowAnimation(int index);
    void OnWake() override { instance = this; }

    static void Describe(engine::Class<RoleAniCtrl>& c);

private:
    engine::SceneObject* Shown() const;  // the object that `mCurIndex` selects; null when it is missing

    static inline engine::Ref<RoleAniCtrl> instance;
    std::vector<engine::Ref<engine::SceneObject>> mAnimationGo;
    engine::Ref<engine::SceneObject> mDefaultGo;
    int mCurIndex = -1;  // -1: the default object
};
