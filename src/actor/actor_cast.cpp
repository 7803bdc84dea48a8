#include "actor/actor_object.h"
#include "actor/base_attr.h"
#include "combat/combat_records.h"
#include "engine/clip_player.h"
#include "engine/log.h"
#include "engine/physics.h"
#include "engine/renderer.h"
#include "messages/scene.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

auto CActorObject::GetSelTarget() -> CActorObject* {
    NOT_BUILT();
    return {};
}

void CActorObject::OnRunToAttack(int skillID) { NOT_BUILT(); }

void CActorObject::OnCastSkill(int skillID) { NOT_BUILT(); }

void CActorObject::OnCastSkill(int nSkill, std::int64_t CasterID, std::int64_t TargetID, double PosX,
                               double PosY) {
    NOT_BUILT();
}

auto CActorObject::CanCastSkill(int skillID) -> bool {
    NOT_BUILT();
    return {};
}

auto CActorObject::CheckSkillTarget(int skillID) -> int {
    NOT_BUILT();
    return {};
}

auto CActorObject::CheckSkillChange(int nSrcID) -> int {
    NOT_BUILT();
    return {};
}

void CActorObject::ChooseSkillTarget() { NOT_BUILT(); }

void CActorObject::DelayCastSkill() { NOT_BUILT(); }

void CActorObject::CastAnySkill(int skillID) { NOT_BUILT(); }

auto CActorObject::RunForAttack(float attackDistance, CActorObject* target) -> bool {
    NOT_BUILT();
    return {};
}

void CActorObject::SkillEnd(int skillID) { NOT_BUILT(); }

void CActorObject::BreakSkillWhenAttack(int skillID) { NOT_BUILT(); }

void CActorObject::BreakSkillWhenHit(int skillID) { NOT_BUILT(); }

void CActorObject::OnShowSkillScope(int skillID) { NOT_BUILT(); }

void CActorObject::OnHideSkillScope(int skillID) { NOT_BUILT(); }

void CActorObject::ReleaseWarning() { NOT_BUILT(); }

auto CActorObject::GetAttackObj(bool bChangeTarget) -> CActorObject* {
    NOT_BUILT();
    return {};
}

auto CActorObject::GetSelTargetID() -> int {
    NOT_BUILT();
    return {};
}

auto CActorObject::GetCurSkillDesc(int skillID) -> LuaTable {
    NOT_BUILT();
    return {};
}

auto CActorObject::GetCurSkillDesc() -> LuaTable {
    NOT_BUILT();
    return {};
}

auto CActorObject::GetSkillAttackDist(int skillID, CActorObject* target) -> float {
    NOT_BUILT();
    return {};
}

auto CActorObject::IsInEndure() -> bool {
    NOT_BUILT();
    return {};
}

auto CActorObject::ComposeSkillCanCastSkill(float changeTime) -> bool {
    NOT_BUILT();
    return {};
}

auto CActorObject::CanChangeAttack() -> bool {
    NOT_BUILT();
    return {};
}

void CActorObject::SelectNpc(CActorObject* npc, bool bSet) { NOT_BUILT(); }

void CActorObject::TurnAround(float angle) { NOT_BUILT(); }

void CActorObject::TurnAround(engine::Vec3 direction) { NOT_BUILT(); }
