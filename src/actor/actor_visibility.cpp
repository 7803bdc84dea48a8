// Hiding and showing an actor, and giving its model back.
#include "actor/actor_object.h"
#include "actor/base_attr.h"
#include "combat/air_motion.h"
#include "combat/cells/move_cells.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "hud/bars/npc_head_mgr.h"
#include "hud/bars/player_hp.h"
#include "world/actor_object_mgr.h"
#include "world/preload_pool.h"

namespace {

constexpr const char* kEffectTag = "effect";

void Show(const engine::Ref<engine::SceneObject>& part, bool shown) {
    if (part) CommonTools::SetActiveEx(part.Get(), shown);
}

void TakeOff(engine::Ref<engine::SceneObject>& part) {
    if (part) engine::Destroy(part.Get());
    part = nullptr;
}

}  // namespace

void CActorObject::SetVisiable() {
    mVisiable = true;
    ShowSelf();
    ShowBlobShadow();
    ShowEffect();
    ShowHorse();
    ShowWing();
    ShowMagic();
    if (m_BaseAttr) {
        ChangeZhenFa(m_BaseAttr->ZhenFa);
        FootPrintStye(m_BaseAttr->Footprints);
        ChangeHeroTitle(m_BaseAttr->HeroTitle);
    }
    CommonTools::SetTagActive(object(), kEffectTag, true);
}

void CActorObject::SetInvisiable() {
    HideSelf();
    HideBlobShadow();
    HideEffect();
    HideHorse();
    HideWing();
    HideMagic();
    ChangeZhenFa(0);
    FootPrintStye(0);
    ChangeHeroTitle(0);
    mVisiable = false;  // from here on these three don't change
    CommonTools::SetTagActive(object(), kEffectTag, false);
}

void CActorObject::ShowEffect() {
    if (engine::Node* center = GetCenterSocket()) CommonTools::SetActiveEx(center->Owner(), true);
}

void CActorObject::HideEffect() {
    if (engine::Node* center = GetCenterSocket()) CommonTools::SetActiveEx(center->Owner(), false);
}

void CActorObject::ShowHorse() {
    mShowHorse = true;
    Show(mMount, mOnHorse);
}

void CActorObject::HideHorse() {
    mShowHorse = false;
    Show(mMount, false);
}

void CActorObject::ShowWing() {
    mShowWing = true;
    Show(mWing, mInWing);
}

void CActorObject::HideWing() {
    mShowWing = false;
    Show(mWing, false);
}

void CActorObject::ShowMagic() {
    mShowMagic = true;
    Show(mFaBao, true);
}

void CActorObject::HideMagic() {
    mShowMagic = false;
    Show(mFaBao, false);
}

// ---- leaving and coming back

void CActorObject::SetToRecycle() {
    HideBlobShadow();
    ReleaseStates();
    CoreEntry::gActorMgr()->RemoveActor(this);
    CoreEntry::gObjPoolMgr()->VRN_RecycleObject(m_resID, object(), m_IsSimple);
}

void CActorObject::SetToRecycleDelay() {
    HideBlobShadow();
    BeginRecycleSelf();
}

void CActorObject::BeginRecycleSelf() {
    HideBody();
    RestartCall<&CActorObject::EndRecycleSelf>(1);
}

void CActorObject::EndRecycleSelf() {
    ShowBody();
    ReleaseStates();
    CoreEntry::gActorMgr()->RemoveActor(this);
    CoreEntry::gObjPoolMgr()->VRN_RecycleObject(m_resID, object(), m_IsSimple);
}

void CActorObject::HideBody() {
    for (const auto& child : node()->Children()) CommonTools::SetActiveEx(child->Owner(), false);
}

void CActorObject::ShowBody() {
    for (const auto& child : node()->Children()) CommonTools::SetActiveEx(child->Owner(), true);
}

void CActorObject::DisableInWorld() {
    HideBlobShadow();
    CoreEntry::gActorMgr()->RemoveActor(this);
}

void CActorObject::EnableInWorld() {
    ShowBlobShadow();
    CoreEntry::gActorMgr()->AddActorObj(this);
}

void CActorObject::DisableAttachingEffect() { HideBlobShadow(); }
void CActorObject::EnableAttachingEffect() { ShowBlobShadow(); }

// The next life finds the model as it was made.
void CActorObject::RestoreModel() {
    if (IsCallPending<&CActorObject::EndRecycleSelf>()) ShowBody();
    CancelBrightenShader();
    if (m_bStealthState) StealthSelf(false);
    if (!mVisiable) CommonTools::SetTagActive(object(), kEffectTag, true);
    ShowEffect();
}

void CActorObject::RecycleObj() {
    ClearBuff();
    VRN_SummonCell::OnMasterLeaves(this);
    ReleaseWarning();
    CEntity::RecycleObj();
    if (mHealth) mHealth->OnRemoveHPBar(true);

    if (IsRiding()) GetDownHorse(true);
    DestroyMount();
    RestoreModel();
    ReleaseStates();
    if (m_gravityMotionBase) m_gravityMotionBase->Init();
    CancelCalls();  // nothing that this life began reaches the next one
    mRightWeaponAni = mLeftWeaponAni = nullptr;
    if (mRightWeapon) {
        TakeOff(mRightWeapon);
        mCurWeapon = -1;
    }
    TakeOff(mWing);
    mCurWing = 0;
    TakeOffDecorations();
    if (VRN_NPCHeadMgr* heads = VRN_NPCHeadMgr::Instance()) heads->OnModelRemoveUpdate(this);
}

// ---- falls

void CActorObject::FallDown() {
    if (m_gravityMotionBase) m_gravityMotionBase->StartHitToSky(0.1f, 270);
}

void CActorObject::DobehitedFly(float time, float distance, CActorObject* attacker) {
    object()->GetOrAdd<VRN_HitFlyMotionBase>()->StartMove(time, distance, attacker);
}
