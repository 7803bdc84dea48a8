#pragma once
#include <vector>

#include "engine/objects/object.h"

// Shows one of a group of prepared objects, or the default one.
class RoleAniCtrl : public engine::Component {
public:
    static RoleAniCtrl* Instance() { return instance.Get(); }  // the latest one

    void ShowAnimation(int index);
    void OnWake() override { instance = this; }

    static void Describe(engine::Class<RoleAniCtrl>& c);

private:
    engine::SceneObject* Shown() const;  // null for a number outside the group

    static inline engine::Ref<RoleAniCtrl> instance;
    std::vector<engine::Ref<engine::SceneObject>> mAnimationGo;
    engine::Ref<engine::SceneObject> mDefaultGo;
    int mCurIndex = -1;  // the default one
};
