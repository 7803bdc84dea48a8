#include "combat/skill_mgr.h"
#include "engine/log.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

void VRN_SkillMgr::OnBegin() { NOT_BUILT(); }

void VRN_SkillMgr::OnRemove() { NOT_BUILT(); }

void VRN_SkillMgr::OnSkillDamage(const std::shared_ptr<VRN_DamageParam>& damageParam) { NOT_BUILT(); }

void VRN_SkillMgr::CastSpecialSkill(CActorObject* actor, int skillID) { NOT_BUILT(); }

auto VRN_SkillMgr::IsSkillDamageRange(int effectID, engine::Node* srcTransform, engine::Node* dstTransform,
                                      float dstRadius) -> bool {
    NOT_BUILT();
    return {};
}

auto VRN_SkillMgr::GetSkillActon(int nSkillID) -> LuaTable {
    NOT_BUILT();
    return {};
}

auto VRN_SkillMgr::GetEffectPath(CActorObject* actor, int skillId, const LuaTable& action, int lv) -> std::string {
    NOT_BUILT();
    return {};
}

auto VRN_SkillMgr::GetSkillEffect(int nSkillID, int nIndex) -> LuaTable {
    NOT_BUILT();
    return {};
}

auto VRN_SkillMgr::GetSelectTag(bool att) -> engine::SceneObject* {
    NOT_BUILT();
    return {};
}

void VRN_SkillMgr::HideSelectTag() { NOT_BUILT(); }

void VRN_SkillMgr::OnBuffDamage(const std::shared_ptr<VRN_DamageParam>& damageParam, float phyAttackPercent,
                                float magicAttackPercent, float addedValue, int skillAttrib) {
    NOT_BUILT();
}
