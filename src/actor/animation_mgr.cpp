/*
 * Plays an actor's clips by name and loads missing ones into the model's engine::ClipPlayer on
 * demand. Init sets the actor and the player that the other methods work on. PlayAction and
 * GetActionLength load through AddAction and FindModelClip, which search the folders given by the
 * model's row. The calls that read or set a clip's position or speed just look it up, so it has to
 * be loaded before they have an effect. A split model plays on the players of its two parts
 * instead.
 */
#include "actor/animation_mgr.h"

#include "actor/actor_object.h"
#include "assets/resource_loader.h"
#include "core/core_entry.h"
#include "core/log_mgr.h"
#include "engine/objects/class.h"
#include "script/config/skill_config.h"

namespace {

constexpr float kFade = 0.1f;  // seconds

// "a/b/c.skl" gives "a/b". A path without a slash gives an empty string, which FindModelClip
// skips.
std::string FolderOf(const std::string& path) {
    const auto end = path.rfind('/');
    return end == path.npos ? std::string() : path.substr(0, end);
}

void Play(engine::ClipPlayer& player, const std::string& clip, bool fade) {
    if (fade)
        player.CrossFade(clip, kFade);
    else
        player.Play(clip);
}

}  // namespace

void VRN_AnimationMgr::Init(CActorObject* actor) {
    m_AnimationActor = actor;
    if (actor) m_Animation = actor->Get<engine::ClipPlayer>();
}

// ---- loading clips when they are first needed

bool FindModelClip(engine::ClipPlayer& player, const LuaTable& modelRow, const std::string& name) {
    if (player.Has(name)) return true;
    if (!modelRow || name.empty()) return false;
    // The folder named in the row is tried before the folder of the model's file, and the first
    // asset found ends the search.
    for (const std::string& folder :
         {modelRow.GetOr<std::string>("animationPath"), FolderOf(modelRow.GetOr<std::string>("skl"))}) {
        if (folder.empty()) continue;
        const auto asset = CoreEntry::gResLoader()->Load(folder + "/" + name, engine::AssetKind::Other);
        if (!asset) continue;
        // The clip is added under its bare name, not its path, because PlayAction and the others
        // ask for that name. The cast gives null for an asset that isn't a clip, so the result
        // comes from asking the player again.
        player.Add(std::dynamic_pointer_cast<engine::Clip>(asset), name);
        return player.Has(name);
    }
    return false;
}

void FindModelClips(engine::SceneObject& model, const LuaTable& modelRow,
                    std::initializer_list<std::string> names) {
    if (auto* player = model.Get<engine::ClipPlayer>())
        for (const std::string& name : names) FindModelClip(*player, modelRow, name);
}

// Also returns true when the clip was there already. It needs the actor, whose ModelConfig names
// the folders.
bool VRN_AnimationMgr::AddAction(const std::string& strAction) {
    const CActorObject* actor = m_AnimationActor.Get();
    return m_Animation && actor && FindModelClip(*m_Animation, actor->ModelConfig(), strAction);
}

// For a split model the upper part is asked first, but loading goes to `m_Animation` in both
// cases.
bool VRN_AnimationMgr::IsHadAction(const std::string& strAction) {
    engine::ClipPlayer* player = m_Animation.Get();
    if (isUpperAndBasePart) player = upperPart ? upperPart->Get<engine::ClipPlayer>() : nullptr;
    return IsHadAction(strAction, player) || AddAction(strAction);
}

bool VRN_AnimationMgr::IsHadAction(const std::string& strAction, engine::ClipPlayer* animation) {
    return animation && animation->Has(strAction);
}

std::shared_ptr<engine::ClipPlayer::State> VRN_AnimationMgr::Loaded(const std::string& strAction) const {
    return m_Animation ? m_Animation->Find(strAction) : nullptr;
}

// ---- playing clips

void VRN_AnimationMgr::PlayAction(const std::string& strAction, bool isCrossFade) {
    // A clip that can't be found changes nothing: no other clip is started or stopped, and
    // `m_curActionName` keeps its value.
    if (!IsHadAction(strAction)) return;
    m_curActionName = strAction;
    if (!isUpperAndBasePart) {
        if (m_Animation) Play(*m_Animation, strAction, isCrossFade);
        return;
    }
    if (auto* upper = upperPart ? upperPart->Get<engine::ClipPlayer>() : nullptr)
        Play(*upper, strAction, isCrossFade);
    auto* base = basePart ? basePart->Get<engine::ClipPlayer>() : nullptr;
    // The base part may lack a clip that the upper part has, so it is checked by itself.
    if (IsHadAction(strAction, base)) Play(*base, strAction, isCrossFade);
}

// `m_curActionName` isn't cleared, so GetCurPlayAction still names the clip after a stop.
void VRN_AnimationMgr::StopAction(const std::string& strAction) {
    if (m_Animation) m_Animation->Stop(strAction);
}

void VRN_AnimationMgr::StopAll() {
    if (m_Animation) m_Animation->StopAll();
}

bool VRN_AnimationMgr::IsPlayingAction(const std::string& strAction) const {
    return m_Animation && m_Animation->IsPlaying(strAction);
}

// ---- time and speed of clips

float VRN_AnimationMgr::GetActionLength(const std::string& strAction) {
    if (strAction.empty() || !m_Animation) return 0;
    if (!m_Animation->Has(strAction) && !AddAction(strAction)) return 0;
    return m_Animation->Length(strAction);
}

float VRN_AnimationMgr::GetLeftActionTime(const std::string& strAction) const {
    const auto clip = Loaded(strAction);
    // This is clip time, not waiting time: at 0.5 in a clip of length 2 it gives 1.5, and `speed`
    // isn't taken into account.
    return clip ? clip->length() - clip->time : 0;
}

float VRN_AnimationMgr::GetCurActionTime(const std::string& strAction) const {
    const auto clip = Loaded(strAction);
    return clip ? clip->time : 0;
}

void VRN_AnimationMgr::SetActionSpeed(const std::string& strAction, float speed) {
    if (strAction.empty() || !m_Animation) return;
    if (const auto clip = Loaded(strAction))
        clip->speed = speed;
    else
        LogMgr::Log("SetActionSpeed:" + strAction);
}

// For a boss's normal attack, a speed of 1.5 with a NormalAttackSpeedScale of 0.8 becomes 1.2.
// Other actors and skills keep the given speed.
void VRN_AnimationMgr::SetSkillActionSpeed(const std::string& strAction, float speed, const LuaTable& skillDesc) {
    const CActorObject* actor = m_AnimationActor.Get();
    if (actor && actor->m_ActorType == AT_BOSS &&
        skillDesc.GetOr<int>("showtype") == SkillDataConfig::kNormalAttack)
        speed *= actor->NormalAttackSpeedScale;
    SetActionSpeed(strAction, speed);
}

void VRN_AnimationMgr::SetActionTime(const std::string& strAction, float timeValue) {
    if (strAction.empty() || !m_Animation) return;
    if (const auto clip = Loaded(strAction))
        clip->time = timeValue;
    else
        LogMgr::Log("SetActionTime:" + strAction);
}

void VRN_AnimationMgr::Describe(engine::Class<VRN_AnimationMgr>& c) {
    c.Name("VRN_AnimationMgr");
    // The quoted names are the registered ones and differ from the members' names, so they must
    // stay when a member is renamed.
    c.Field("AnimationActor", &VRN_AnimationMgr::m_AnimationActor)
        .Field("IsUpperAndBasePart", &VRN_AnimationMgr::isUpperAndBasePart)
        .Field("UpperPart", &VRN_AnimationMgr::upperPart)
        .Field("BasePart", &VRN_AnimationMgr::basePart);
    MEMBERS(c, Method, PlayAction, StopAction, StopAll, IsPlayingAction, AddAction, GetActionLength,
            GetLeftActionTime, GetCurActionTime, SetActionSpeed, SetSkillActionSpeed, SetActionTime,
            GetCurPlayAction);
}
