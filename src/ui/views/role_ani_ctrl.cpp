/*
 * Switches which object of a group is active; the old one is hidden before `mCurIndex` changes,
 * because `Shown` reads that index.
 */
#include "ui/views/role_ani_ctrl.h"

engine::SceneObject* RoleAniCtrl::Shown() const {
    if (mCurIndex == -1) return mDefaultGo.Get();
    return std::size_t(mCurIndex) < mAnimationGo.size() ? mAnimationGo[std::size_t(mCurIndex)].Get() : nullptr;
}

void RoleAniCtrl::ShowAnimation(int index) {
    if (engine::SceneObject* old = Shown()) old->SetActive(false);
    // With three objects, 2 selects the last, while 3 or -5 selects the default.
    mCurIndex = index >= 0 && std::size_t(index) < mAnimationGo.size() ? index : -1;
    if (engine::SceneObject* shown = Shown()) shown->SetActive(true);
}
