#include "actor/actor_object.h"
#include "combat/buff.h"
#include "combat/buff_mgr.h"
#include "combat/curve_motion.h"
#include "combat/skill_base.h"
#include "combat/skill_cast_mgr.h"
#include "combat/skill_data.h"
#include "combat/skill_effect_show.h"
#include "combat/skill_mgr.h"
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

void RegisterCombatRecords(engine::Registry& registry);
void RegisterSkillCells(engine::Registry& registry);

void RegisterCombat(engine::Registry& registry) {
    RegisterCombatRecords(registry);
    RegisterSkillCells(registry);
    registry.Add<VRN_SkillBase>();
    registry.Add<VRN_SkillCastMgr>();
    registry.Add<VRN_SkillMgr>();
    registry.Add<SkillData>();
    registry.Add<VRN_SkillEffectShow>();
    registry.Add<BuffMgr>();
}
