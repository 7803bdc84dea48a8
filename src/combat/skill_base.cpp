#include "combat/skill_base.h"
#include "assets/pools/scene_object_pool_mgr.h"
#include "combat/skill_base.h"
#include "core/core_entry.h"
#include "engine/log.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

void VRN_SkillBase::Init(CActorObject* attackObj, CActorObject* beHitObj, int skillID, bool onlyShowSkillScope) {
    NOT_BUILT();
}

void VRN_SkillBase::CastSkill() { NOT_BUILT(); }

void VRN_SkillBase::SkillEnd() { NOT_BUILT(); }

void VRN_SkillBase::BreakSkill(const StateRequest&) { CoreEntry::gGameObjPoolMgr()->Destroy(object()); }

void VRN_SkillBase::BreakPrepareSkill() { NOT_BUILT(); }

auto VRN_SkillBase::IsSubSkill(int skillId) const -> bool {
    NOT_BUILT();
    return {};
}

auto VRN_SkillBase::GetCurActionTime() const -> float {
    NOT_BUILT();
    return {};
}

auto VRN_SkillBase::GetSelTarget() const -> CActorObject* {
    NOT_BUILT();
    return {};
}

auto VRN_SkillBase::GetTargetFromSelector(VRN_DamageCell* cell) const -> CActorObject* {
    NOT_BUILT();
    return {};
}

auto VRN_SkillBase::FindChildTransform(std::string_view name) const -> engine::Node* {
    NOT_BUILT();
    return {};
}

void VRN_SkillBase::AttachABullet(VRN_Bullet* bullet) { NOT_BUILT(); }

void VRN_SkillBase::AddSkillCell(engine::SceneObject* cell) { NOT_BUILT(); }

void VRN_SkillBase::SendEvent(SkilCellActionType eventType) { NOT_BUILT(); }

void VRN_SkillBase::HideSelf() { NOT_BUILT(); }

void VRN_SkillBase::DoWarningEnd() { NOT_BUILT(); }

void VRN_SkillBase::ShowSkillScope() { NOT_BUILT(); }

void VRN_SkillBase::Preload(CActorObject* own, int skillID, int transferLv) { NOT_BUILT(); }

void VRN_SkillBase::Syncm_transform() { NOT_BUILT(); }

void VRN_SkillBase::OnLateTick() { NOT_BUILT(); }
