/*
 * Registers the plain data records of combat, such as those for damage, hits, timed states,
 * cooldowns and curves, together with a few classes that work with them. `Param` does the part
 * that the records share, and `RegisterCombatRecords` then lists the open members of each.
 */
#include "actor/actor_object.h"
#include "combat/air_motion.h"
#include "combat/buff.h"
#include "combat/curve_motion.h"
#include "combat/skill_cast_mgr.h"
#include "engine/objects/class.h"

template <class T, class B>
static engine::Class<T> Param(engine::Registry& registry, const char* name) {
    engine::Class<T> c = registry.Begin<T>(name);
    c.template Constructor<>();
    // `void` stands for a record without a base, for which no base is entered.
    if constexpr (!std::is_same_v<B, void>) c.template Base<B>();
    return c;
}

void RegisterCombatRecords(engine::Registry& registry) {
    auto damage = Param<VRN_DamageParam, void>(registry, "VRN_DamageParam");
    // The entries are spelled like the C++ members, as in `DamagaType`, so renaming a member also
    // changes what scripts must write.
    MEMBERS(damage, Field, skillID, Flags, DamagaType, Damage, IsClient, attackActor, behitActor, weight,
            isNotUseCurveMove);
    auto hit = Param<VRN_BehitParam, void>(registry, "VRN_BehitParam");
    MEMBERS(hit, Field, hp, displayType, damgageInfo);

    // Entered before the three records that use it as their base. Those list only their own
    // fields, because `keepTime` and `iState` belong to this one.
    auto timer = Param<VRN_TimerStateParam, void>(registry, "VRN_TimerStateParam");
    MEMBERS(timer, Field, keepTime, iState);
    auto limit = Param<VRN_LimitParam, VRN_TimerStateParam>(registry, "VRN_LimitParam");
    MEMBERS(limit, Field, bStopActor, buffid, originalActor, param);
    auto sheep = Param<VRN_SheepParam, VRN_TimerStateParam>(registry, "VRN_SheepParam");
    MEMBERS(sheep, Field, iResID);
    auto fear = Param<VRN_FearParam, VRN_TimerStateParam>(registry, "VRN_FearParam");
    MEMBERS(fear, Field, minDistance, maxDistance);
    // This record and the next have no base, so they list `keepTime` themselves.
    auto dizzy = Param<VRN_DizzyParam, void>(registry, "VRN_DizzyParam");
    MEMBERS(dizzy, Field, keepTime);
    auto disarm = Param<VRN_DisarmParam, void>(registry, "VRN_DisarmParam");
    MEMBERS(disarm, Field, keepTime, iState);
    auto curve = Param<VRN_CurveMoveParam, void>(registry, "VRN_CurveMoveParam");
    MEMBERS(curve, Field, isCarryOffTarget, isStopForTarget, aimActorTypeList);

    // A value added to the enum must be added to this list too, or it has no registered name.
    registry.Enum<BuffEffectType>(
        "BuffEffectType", {NAMED(BuffEffectType, SCALE, EFFECT, REBORN, LIMIT, RECOVER, STEALTH, SHEEP, MAT, FEAR,
                                 CHARM, DISARM, ATT, ICE, FLAG)});
    auto data = Param<BuffData, void>(registry, "BuffData");
    MEMBERS(data, Field, TargetID, buffType, BufferInstanceID, Life, Count, Param);
    registry.Add<Buff>();
    auto cooldown = Param<SkillCDData, void>(registry, "SkillCDData");
    MEMBERS(cooldown, Field, iCDCoolTime, iCDCountDown, bCDEnable, bInCDCoolState, fBeginTime, fClientBegin);

    auto axis = Param<OneCurveData, void>(registry, "OneCurveData");
    MEMBERS(axis, Template, propertyName, curve);
    auto clip = Param<CurveData, void>(registry, "CurveData");
    MEMBERS(clip, Template, strAnimationName, curve, keyIndex);
    registry.Add<AnimationCurveData>();
    registry.Add<VRN_GravityMotionBase>();
    registry.Add<VRN_HitFlyMotionBase>();
}
