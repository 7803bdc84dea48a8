// The visible and audible part of a cast: the caster's clip, sounds, effects, and the mark on the ground that
// warns of a boss's attack.
#include "actor/actor_object.h"
#include "assets/pools/scene_object_pool_mgr.h"
#include "combat/effect_components.h"
#include "combat/skill_base.h"
#include "combat/skill_effects.h"
#include "combat/skill_mgr.h"
#include "core/core_entry.h"
#include "core/log_mgr.h"
#include "engine/show/tween.h"
#include "sound/sound_mgr.h"

using engine::Vec3;

void VRN_SkillBase::PlayClips(const LuaTable& action) {
    CActorObject& actor = *m_actor.Get();
    m_strActionName = action.GetOr<std::string>("animation");
    if (!m_strActionName.empty() && !actor.IsDeath()) {  // an unbreakable cast outlives its caster
        actor.PlayAction(m_strActionName, false);
        actor.SetActionTime(m_strActionName, m_startPlayTimeSet);
        actor.SetSkillActionSpeed(m_strActionName, m_speed, m_skillDesc);
    }
    const std::string weapon = action.GetOr<std::string>("ani_weapon");
    actor.PlayWeaponAction(weapon, weapon);

    if (HidesSkills(actor)) return;
    PlaySkillSounds(actor, m_skillDesc);
    Run(ShowEffects(action));
}

engine::Routine VRN_SkillBase::ShowEffects(LuaTable action) {
    const CActorObject* target = GetSelTarget();
    const bool atTarget = !action.GetOr<bool>("isBind") && action.GetOr<int>("skillEfxPos") == 1;
    const Vec3 point = atTarget && target ? target->GetPosition() : m_actor->GetPosition();
    if (const float delay = action.GetOr<float>("skillEfxDelay"); delay > 0.0001f) co_await engine::Seconds(delay);

    for (const bool second : {false, true}) {
        const std::string path = second ? action.GetOr<std::string>("skilleffect2")
                                        : VRN_SkillMgr::GetEffectPath(m_actor.Get(), m_skillID, action, 0);
        if (path.empty()) continue;
        if (m_actor && m_actor->m_ActorType == AT_BOSS)
            co_await engine::Seconds(m_actor->NoramalAttackEffectDelayTime);
        if (!m_actor) co_return;
        const engine::Ref<VRN_EffectAttachPool> placed = PlaceEffect(
            path, action, second ? "hangPoint2" : "hangPoint", atTarget ? point : m_actor->GetPosition());
        if (!placed) co_return;
        (second ? m_actionEfx2 : m_actionEfx) = placed;
    }
}

engine::Ref<VRN_EffectAttachPool> VRN_SkillBase::PlaceEffect(std::string path, const LuaTable& action,
                                                             const char* boneKey, Vec3 point) {
    CActorObject& actor = *m_actor.Get();
    if (actor.m_ActorType == AT_REMOTE_PLAYER) path += "_S";
    float seconds = action.GetOr<float>("skillEfxLength");
    if (seconds <= 0.001f) {
        seconds = actor.GetActionLength(m_strActionName);
        if (seconds <= 0.001f)
            LogMgr::LogError("技能 动作时间 没有配置 skillID:{0}", m_skillDesc.GetOr<int>("id"));
    }
    VRN_EffectAttachPool* effect = PlaceActionEffect(path, actor, GetSelTarget(), action, boneKey, seconds, point);
    if (effect)
        LentParts::Lend(*effect->object(), actor);
    else
        LogMgr::LogError("找不到attackEfxTemplate：{0} {1}", path, m_skillDesc.GetOr<std::string>("name"));
    return effect;
}

// ---- the mark that warns of a boss's attack

namespace {
struct WarningShape {
    const char* path = nullptr;
    Vec3 scale{1};
    bool onTarget = false;  // placed at the boss's target, otherwise at the boss
    bool turned = false;    // faces in the boss's direction
    bool slides = false;    // its filling moves forward instead of growing
};

WarningShape ShapeOf(const LuaTable& effect) {
    const auto distance = float(effect.GetOr<int>("distance")), angle = float(effect.GetOr<int>("angle"));
    switch (const int range = effect.GetOr<int>("range")) {
        case 1:
        case 2:
        case 5:
            return {"Effect/skill/remain/fx_yujing_yuan", {2 * distance, 1, 2 * distance}, range != 5};
        case 3:
            return {"Effect/skill/remain/fx_yujing_shanxing", {distance, 1, distance}, false, true};
        case 4:
            return {"Effect/skill/remain/fx_yujing_changfang", {angle, 1, distance}, false, true, true};
        default:
            return {};
    }
}
}  // namespace

void VRN_SkillBase::WarnOfBoss() {
    CActorObject* actor = m_actor.Get();
    if (!actor || actor->m_ActorType != AT_BOSS || !m_skillDesc || !m_skilleffect) return;
    const LuaTable action = CoreEntry::gSkillMgr()->GetSkillActon(m_skillID);
    constexpr int kOwnSide = 2;
    if (!action || m_skillDesc.GetOr<int>("faction_limit") == kOwnSide) return;
    const auto seconds = action.GetOr<float>("skillWarning");
    const int subtype = m_skillDesc.GetOr<int>("subtype");
    if (subtype < 1 || subtype > 7)
        return LogMgr::LogError("skill:{0} has an invalid skill subtype:{1}", m_skillID, subtype);
    if (subtype == 2 || seconds <= 0) return;

    const WarningShape shape = ShapeOf(m_skilleffect);
    const CActorObject* anchor = shape.onTarget ? actor->GetSelTarget() : actor;
    if (!shape.path || !anchor) return;
    const Vec3 place = anchor->GetPosition();
    engine::SceneObject* made = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(shape.path);
    if (!made) return;
    warning = made;
    Call<&VRN_SkillBase::RemoveWarning>(seconds);
    made->node()->SetPosition(place);
    made->node()->SetLocalScale(shape.scale);
    if (shape.turned)
        made->node()->SetRotation(actor->node()->rotation());
    else
        made->node()->SetLocalRotation({1, 0, 0, 0});

    engine::Node* fill = made->node()->Child("liquan");
    if (!fill) return;
    if (shape.slides) {
        fill->SetLocalPosition(Vec3(0));
        engine::TweenPosition::Begin(fill->Owner(), seconds, {0, 0, 1});
    } else {
        fill->SetLocalScale(Vec3(0));
        engine::TweenScale::Begin(fill->Owner(), seconds, Vec3(1));
    }
}

void VRN_SkillBase::RemoveWarning() {
    engine::SceneObject* mark = std::exchange(warning, nullptr).Get();
    // The marks of previews aren't pooled.
    if (mark && !CoreEntry::gGameObjPoolMgr()->Destroy(mark)) engine::Destroy(mark);
}
