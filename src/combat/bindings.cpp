/*
 * Makes combat classes known to the engine's registry, so that scripts and templates can refer to
 * them by name. Each `Describe` names its class, gives its base if it has one, and lists the
 * members it opens, with `Template` entries for values that templates hold. `RegisterCombat` is
 * the entry point: it registers the records and the skill cells first, then adds the remaining
 * classes.
 */
#include "actor/actor_object.h"
#include "combat/buff.h"
#include "combat/buff_mgr.h"
#include "combat/curve_motion.h"
#include "combat/skill_base.h"
#include "combat/skill_cast_mgr.h"
#include "combat/skill_data.h"
#include "combat/skill_effect_show.h"
#include "combat/skill_mgr.h"
#include "combat/tween_position_y.h"
#include "engine/objects/class.h"

void VRN_SkillBase::Describe(engine::Class<VRN_SkillBase>& c) {
    c.Name("VRN_SkillBase").Base<engine::Component>();
}

void VRN_SkillMgr::Describe(engine::Class<VRN_SkillMgr>& c) {
    c.Name("VRN_SkillMgr").Base<engine::Component>();
    MEMBERS(c, Method, OnSkillDamage, CastSpecialSkill, IsSkillDamageRange, GetSkillActon, GetSkillEffect,
            GetSelectTag, HideSelectTag, OnBuffDamage);
    MEMBERS(c, Static, GetEffectPath);
}

void SkillData::Describe(engine::Class<SkillData>& c) {
    c.Name("SkillData");
    MEMBERS(c, Field, Skills, Power);
    MEMBERS(c, Method, GetSkill, GetSkillLv, GetNormalAttack, GetSkillList, GetSkillCD, RegisterNetMsg,
            SendLearnRequest, SendLevelUpRequest, SendFastLevelUpRequest);
}

void VRN_SkillEffectShow::Describe(engine::Class<VRN_SkillEffectShow>& c) {
    c.Name("VRN_SkillEffectShow").TemplatesOnly().Base<engine::Component>();
}

void TweenPositionY::Describe(engine::Class<TweenPositionY>& c) {
    c.Name("TweenPositionY").Base<engine::Tweener>();
    // Template data refers to these fields by name, so a renamed field no longer matches existing
    // templates.
    MEMBERS(c, Template, from, to, worldSpace, m_heightCurve, Height);
    // Scripts pass a height as the last argument. It is ignored; the field `Height` is used instead.
    c.Static("Begin",
             [](engine::SceneObject* go, float duration, engine::Vec3 pos, float) {
                 return TweenPositionY::Begin(go, duration, pos);
             },
             {0.0});
    c.Static("BeginOffset",
             [](engine::SceneObject* go, float duration, engine::Vec3 pos, float) {
                 return TweenPositionY::BeginOffset(go, duration, pos);
             },
             {0.0});
    MEMBERS(c, Static, CreateMoveCuve);
    // Both names use the same getter and setter, so a value written through one can be read
    // through the other.
    for (const char* name : {"position", "value"})
        c.Property(name, &TweenPositionY::value, &TweenPositionY::SetValue);
    MEMBERS(c, Method, SetCurrentValueToStart, SetCurrentValueToEnd);
}

// `bindings_records.cpp` and `bindings_cells.cpp` define these two.
void RegisterCombatRecords(engine::Registry& registry);
void RegisterSkillCells(engine::Registry& registry);

void RegisterCombat(engine::Registry& registry) {
    // A new combat class needs an entry below or in one of these two functions; its `Describe`
    // alone does not register it.
    RegisterCombatRecords(registry);
    RegisterSkillCells(registry);
    registry.Add<VRN_SkillBase>();
    registry.Add<VRN_SkillCastMgr>();
    registry.Add<VRN_SkillMgr>();
    registry.Add<SkillData>();
    registry.Add<VRN_SkillEffectShow>();
    registry.Add<BuffMgr>();
    registry.Add<TweenPositionY>();
}
