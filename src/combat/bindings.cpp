#include "combat/buff_mgr.h"
#include "combat/skill_base.h"
#include "combat/skill_data.h"
#include "engine/class.h"

void VRN_SkillBase::Describe(engine::Class<VRN_SkillBase>& c) {
    c.Name("VRN_SkillBase").Base<engine::Component>();
}

void RegisterCombat(engine::Registry& registry) {
    registry.Add<VRN_SkillBase>();
    registry.Begin<SkillData>("SkillData").Field("Skills", &SkillData::Skills);
    registry.Begin<BuffMgr>("BuffMgr").Base<engine::Component>();
}
