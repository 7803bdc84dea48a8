// An actor's animation clips and sounds.
#include "actor/actor_object.h"
#include "actor/animation_mgr.h"
#include "core/core_entry.h"
#include "engine/show/audio.h"
#include "engine/show/clip_player.h"
#include "sound/sound_clip_mgr.h"

namespace {

// Clips that a riding or flying actor replaces by special ones. The mount or the wing plays a matching clip.
struct CarriedClip {
    const char* onFoot;
    const char* mounted;
    // Only the hit row leaves this empty: a mount keeps its own clip while its rider is hit,
    // whereas a wing changes to its run clip.
    const char* mount;  // null: the mount's clip doesn't change
    const char* flying;
    const char* wing;
};
using S = StateParameter;
// `PlayAction` looks up the requested name in the first column. A name that isn't there is played
// unchanged, and the mount or wing keeps its clip. The attack variants of stand and run share the
// plain clips of the carried actor.
constexpr CarriedClip kCarriedClips[] = {
    {S::ANI_NAME_STAND, S::ANI_NAME_MOUNT_STAND, S::ANI_NAME_STAND, S::ANI_NAME_FLY_STAND, S::ANI_NAME_STAND},
    {S::ANI_NAME_STAND_ATTACK, S::ANI_NAME_MOUNT_STAND, S::ANI_NAME_STAND, S::ANI_NAME_FLY_STAND,
     S::ANI_NAME_STAND},
    {S::ANI_NAME_RUN, S::ANI_NAME_MOUNT_RUN, S::ANI_NAME_RUN, S::ANI_NAME_FLY_RUN, S::ANI_NAME_RUN},
    {S::ANI_NAME_RUN_ATTACK, S::ANI_NAME_MOUNT_RUN, S::ANI_NAME_RUN, S::ANI_NAME_FLY_RUN, S::ANI_NAME_RUN},
    {"hit001", S::ANI_NAME_MOUNT_BEHIT, nullptr, S::ANI_NAME_FLY_BEHIT, S::ANI_NAME_RUN},
};

void CrossFade(const engine::Ref<engine::SceneObject>& carrier, const char* clip) {
    // A missing carrier, or one without a clip player, is skipped, so the actor's own clip still
    // plays.
    auto* player = carrier ? carrier->Get<engine::ClipPlayer>() : nullptr;
    if (player && clip) player->CrossFade(clip);
}

}  // namespace

void CActorObject::PlayAction(const std::string& strAction, bool isCrossFade) {
    if (!m_AnimationMgr) return;
    const ACTOR_STATE state = curActorState();
    // While the actor attacks or collects, a request to stand must not cut the clip of that action
    // short, and a repeated request must not start the running clip again.
    if (state == AS_ATTACK || state == AS_COLLECT) {
        if (strAction == S::ANI_NAME_STAND || strAction == S::ANI_NAME_STAND_ATTACK) return;
        if (strAction == m_curActionName && IsPlayingAction(strAction)) return;
    }
    // "idle" counts as a way of standing, so it may play to its end.
    if (strAction == S::ANI_NAME_STAND && m_curActionName == "idle" && IsPlayingAction("idle")) return;

    std::string played = strAction;
    // Riding wins when both apply. Having a wing isn't enough: `OnTick` sets `m_IsInFly` once
    // `m_FlyCD` has run out.
    const bool rides = IsRiding();
    if (rides || (IsWing() && m_IsInFly))
        for (const CarriedClip& clip : kCarriedClips)
            if (strAction == clip.onFoot) {
                played = rides ? clip.mounted : clip.flying;
                rides ? CrossFade(mMount, clip.mount) : CrossFade(mWing, clip.wing);
            }
    m_AnimationMgr->PlayAction(played, isCrossFade);
    // Keeps the name after replacement. When a rider is asked for ANI_NAME_RUN, this becomes
    // ANI_NAME_MOUNT_RUN, so comparisons with the name for walking actors don't match. The move
    // empties `played`, so it has to follow the call above.
    m_curActionName = std::move(played);
}

void CActorObject::StopAction(const std::string& strAction) {
    if (m_AnimationMgr) m_AnimationMgr->StopAction(strAction);
    // The weapons have clip players of their own and are stopped even when there is no animation
    // manager. Either hand may be empty.
    for (const auto& weapon : {mRightWeaponAni, mLeftWeaponAni}) {
        if (!weapon) continue;
        weapon->Stop(strAction);
        // A weapon with a lasting clip of its own, such as a burning blade, plays that one again.
        const auto& own = weapon->defaultClip;
        // A clip that plays once is left out, or each stop would replay it. A weapon that is still
        // playing was busy with another clip than the stopped one and isn't disturbed.
        if (weapon->playOnWake && own && own->wrap != engine::ClipWrap::Once && !weapon->IsPlaying())
            weapon->Play();
    }
}
void CActorObject::StopAll() {
    if (m_AnimationMgr) m_AnimationMgr->StopAll();
}
// `Init` creates the animation manager. Until then this and the queries below answer false, 0 or
// an empty name, and the setters do nothing.
bool CActorObject::IsPlayingAction(const std::string& strAction) {
    return m_AnimationMgr && m_AnimationMgr->IsPlayingAction(strAction);
}
bool CActorObject::IsHadAction(const std::string& strAction) {
    return m_AnimationMgr && m_AnimationMgr->IsHadAction(strAction);
}
bool CActorObject::IsHadAction(const std::string& strAction, engine::ClipPlayer* animation) {
    return m_AnimationMgr && VRN_AnimationMgr::IsHadAction(strAction, animation);
}
float CActorObject::GetActionLength(const std::string& strAction) {
    return m_AnimationMgr ? m_AnimationMgr->GetActionLength(strAction) : 0;
}
float CActorObject::GetLeftActionTime(const std::string& strAction) {
    return m_AnimationMgr ? m_AnimationMgr->GetLeftActionTime(strAction) : 0;
}
float CActorObject::GetCurActionTime(const std::string& strAction) {
    return m_AnimationMgr ? m_AnimationMgr->GetCurActionTime(strAction) : 0;
}
std::string CActorObject::GetCurPlayAction() { return m_AnimationMgr ? m_AnimationMgr->GetCurPlayAction() : ""; }
void CActorObject::SetActionSpeed(const std::string& strAction, float speed) {
    if (m_AnimationMgr) m_AnimationMgr->SetActionSpeed(strAction, speed);
}
void CActorObject::SetSkillActionSpeed(const std::string& strAction, float speed, const LuaTable& skillDesc) {
    if (m_AnimationMgr) m_AnimationMgr->SetSkillActionSpeed(strAction, speed, skillDesc);
}
void CActorObject::SetActionTime(const std::string& strAction, float timeValue) {
    if (m_AnimationMgr) m_AnimationMgr->SetActionTime(strAction, timeValue);
}

// ---- sounds

void CActorObject::PlaySound(const std::string& strClip) {
    // The setting only keeps new sounds from starting. `StopSound` doesn't look at it, so a sound
    // that began earlier can still be stopped.
    if (CoreEntry::flags.cfg_bEaxToggle)
        CoreEntry::SoundEffectMgr()->PlaySoundEffect(this, m_audioSource.Get(), strClip);
}
void CActorObject::PlaySound2(const std::string& strClip) {
    // Uses the second source, so this sound and one from `PlaySound` can be stopped separately.
    if (CoreEntry::flags.cfg_bEaxToggle)
        CoreEntry::SoundEffectMgr()->PlaySoundEffect(this, m_audioSourceBody.Get(), strClip);
}
void CActorObject::StopSound() {
    if (m_audioSource) m_audioSource->Stop();
}
void CActorObject::StopSound2() {
    if (m_audioSourceBody) m_audioSourceBody->Stop();
}
// Only the first source is asked; a sound from `PlaySound2` doesn't count.
bool CActorObject::IsPlayingSound() { return m_audioSource && m_audioSource->IsPlaying(); }
