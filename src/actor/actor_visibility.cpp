// Hides and shows an actor, and returns its model to the pool.
#include "actor/actor_object.h"
#include "actor/actor_object_mgr.h"
#include "actor/base_attr.h"
#include "actor/kinds/main_player.h"
#include "actor/kinds/monster_object.h"
#include "actor/player_hp.h"
#include "assets/pools/effect_pools.h"
#include "assets/pools/scene_object_pool_mgr.h"
#include "combat/air_motion.h"
#include "combat/cells/move_cells.h"
#include "combat/effect_components.h"
#include "combat/skill_mgr.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "engine/show/clip_player.h"
#include "hud/bars/npc_head_mgr.h"
#include "view/effects/entity_shadow.h"
#include "world/preload_pool.h"

namespace {

constexpr const char* kEffectTag = "effect";

void Show(const engine::Ref<engine::SceneObject>& part, bool shown) {
    if (part) CommonTools::SetActiveEx(part.Get(), shown);
}

// Hidden actors and the corpses of monsters have no shadow.
void UpdateShadow(CActorObject& actor) {
    const bool isCorpse = actor.IsDeath() && dynamic_cast<const CMonsterObject*>(&actor);
    actor.mVisiable && !isCorpse ? actor.ShowBlobShadow() : actor.HideBlobShadow();
}

}  // namespace

// ---- visibility

void CActorObject::SetHidden(HiddenBy reason, bool hidden) {
    // While StaysSeen() holds, stealth is the one reason that can hide the actor. Requests to show
    // it pass, so a reason recorded earlier can still be cleared.
    if (hidden && reason != HiddenBy::Stealth && StaysSeen()) return;
    const bool wasSeen = hiddenBy == 0;
    // Each reason has its own bit, and the actor is seen when no bit is left. With two reasons
    // set, clearing one keeps it hidden, and as `hiddenBy` was and stays nonzero, ShowParts isn't
    // run.
    hiddenBy = hidden ? hiddenBy | unsigned(reason) : hiddenBy & ~unsigned(reason);
    if (wasSeen != (hiddenBy == 0)) ShowParts();
}

// Shows or hides every part of the actor. A part is shown when nothing hides the actor and its own switch, such as
// `mShowHorse`, is on.
void CActorObject::ShowParts() {
    const bool seen = hiddenBy == 0;
    // For a hidden actor the three calls below pass 0. MinglunID is left alone, and that part is
    // merely switched off further down.
    const BaseAttr* look = seen ? m_BaseAttr.get() : nullptr;
    mVisiable = true;  // the next calls do nothing while it is false
    ChangeZhenFa(look ? look->ZhenFa : 0);
    FootPrintStye(look ? look->Footprints : 0);
    ChangeHeroTitle(look ? WornHeroTitle(*this) : 0);
    if (look) ChangeMinglun(look->MinglunID);
    // Must be set before the calls below, since UpdateShadow and ShowCenter read it.
    mVisiable = seen;

    ShowMeshes(seen);
    UpdateShadow(*this);
    ShowCenter();
    Show(mMount, seen && mShowHorse && mOnHorse);
    Show(mWing, seen && mShowWing && mInWing);
    Show(mFaBao, seen && mShowMagic);
    Show(m_LordGo, seen);
    Show(mMinglun, seen);
    CommonTools::SetTagActive(object(), kEffectTag, seen);
}

// The calls must name CEntity: the actor's own HideSelf would also set the Scripts bit, so an
// actor hidden by stealth would stay hidden when the stealth ends.
void CActorObject::ShowMeshes(bool shown) { shown ? CEntity::ShowSelf() : CEntity::HideSelf(); }

void CActorObject::ShowCenter() {
    if (engine::Node* center = GetCenterSocket())
        CommonTools::SetActiveEx(center->Owner(), mShowEffect && mVisiable);
}

void CActorObject::HideSelf() { SetHidden(HiddenBy::Scripts, true); }
void CActorObject::ShowSelf() {
    SetHidden(HiddenBy::Scripts, false);
    if (hiddenBy == 0) CEntity::ShowSelf();  // also when other code has switched the meshes off
}

void CActorObject::SetInvisiable() { HideSelf(); }
// Clears the bit directly and runs ShowParts in any case. Through SetHidden, an actor that is
// already seen would cause no update, and a mount switched off by HideHorse would stay off
// although `mShowHorse` is on again.
void CActorObject::SetVisiable() {
    mShowEffect = mShowHorse = mShowWing = mShowMagic = true;
    hiddenBy &= ~unsigned(HiddenBy::Scripts);
    ShowParts();
}

void CActorObject::ShowEffect() {
    mShowEffect = true;
    ShowCenter();
}

void CActorObject::HideEffect() {
    mShowEffect = false;
    ShowCenter();
}

// The switch is remembered while the actor is hidden or not riding, and ShowParts applies it
// later.
void CActorObject::ShowHorse() {
    mShowHorse = true;
    Show(mMount, mOnHorse && mVisiable);
}

void CActorObject::HideHorse() {
    mShowHorse = false;
    Show(mMount, false);
}

void CActorObject::ShowWing() {
    mShowWing = true;
    Show(mWing, mInWing && mVisiable);
}

void CActorObject::HideWing() {
    mShowWing = false;
    Show(mWing, false);
}

void CActorObject::ShowMagic() {
    mShowMagic = true;
    Show(mFaBao, mVisiable);
}

void CActorObject::HideMagic() {
    mShowMagic = false;
    Show(mFaBao, false);
}

void CActorObject::OnChangeGrphicQuality() {
    if (!m_blodShadow) return;
    m_blodShadow->ChangeShow(m_shadowType);
    // Whatever the quality, a hidden actor or a monster's corpse must end up without a shadow.
    UpdateShadow(*this);
    if (m_bStealthState && !IsHiddenBy(HiddenBy::Stealth)) StealthSelf(true);  // the other materials are opaque
}

// ---- recycling, and leaving the world for a while

void CActorObject::SetToRecycle() { RecycleObj(); }

void CActorObject::SetToRecycleDelay() {
    HideBlobShadow();
    BeginRecycleSelf();
}

// The body disappears at once, while RecycleObj waits for the call started here.
void CActorObject::BeginRecycleSelf() {
    HideBody();
    RestartCall<&CActorObject::EndRecycleSelf>(1);
}

void CActorObject::EndRecycleSelf() { RecycleObj(); }

// Switches the direct children and keeps the actor's own object active. `hiddenBy` and the part
// switches don't change.
void CActorObject::HideBody() {
    for (const auto& child : node()->Children()) CommonTools::SetActiveEx(child->Owner(), false);
}

void CActorObject::ShowBody() {
    for (const auto& child : node()->Children()) CommonTools::SetActiveEx(child->Owner(), true);
}

// Takes the actor out of the manager without recycling it: buffs and states are kept for
// EnableInWorld.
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

void CActorObject::RecycleObj() {
    CoreEntry::gActorMgr()->Forget(*this);
    // There may be no main player. If this actor is its target, the target is dropped before the
    // actor is recycled.
    if (CPlayerObject* player = MainPlayer())
        if (player->m_SelectTargetObject == this) player->SelectTarget(nullptr);
    CoreEntry::gSkillMgr()->TakeOffRings(*node());
    ClearBuff();
    VRN_SummonCell::OnMasterLeaves(this);
    ReleaseStates();  // while it still has its shadow: the end of a cast may show the actor
    GiveBackMagicKey();
    GiveBackFateWheel();
    // Comes last, since the steps above still use the actor's node and states.
    CEntity::RecycleObj();
}

// ---- falling and flying

void CActorObject::FallDown() {
    if (m_gravityMotionBase) m_gravityMotionBase->StartHitToSky(0.1f, 270);
}

// Earlier flights end first, so that two motions don't move the actor at once. GetOrAdd reuses a
// component that is already there.
void CActorObject::DobehitedFly(float time, float distance, CActorObject* attacker) {
    EndFlights(*this);
    object()->GetOrAdd<VRN_HitFlyMotionBase>()->StartMove(time, distance, attacker);
}
