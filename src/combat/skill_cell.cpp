/*
 * Starts a cell's work once its cast is set up, and holds the helpers that cells share for showing
 * hits and choosing ground points. Activation only schedules `Begin`, which calls `StartStep` if
 * the cell has a caster and is no preview. `StrikeByClient` sends a hit through the skill manager,
 * which hands it to the arena or to the struck actor. The point helpers build on each other:
 * `PointAhead` asks `PointBeforeWall` for a reachable place, then looks for ground there.
 */
#include "combat/skill_cell.h"

#include "actor/actor_object.h"
#include "actor/actor_object_mgr.h"
#include "actor/base_tool.h"
#include "assets/resource_loader.h"
#include "combat/combat_records.h"
#include "combat/skill_mgr.h"
#include "core/core_entry.h"

void VRN_ISkillCell::OnActivate() { Call<&VRN_ISkillCell::Begin>(0.000001); }

void VRN_ISkillCell::Begin() {
    // `Take` leaves the skill null when the description is of the wrong kind, so such a cell stays
    // idle here.
    if (Caster() && !IsPreview()) StartStep();
}

void StrikeByClient(int skillID, CActorObject* attacker, CActorObject* target, const VRN_OneDamageInfo* info) {
    if (!attacker || !target) return;
    auto damage = std::make_shared<VRN_DamageParam>();
    damage->skillID = skillID;
    damage->attackActor = attacker;
    damage->behitActor = target;
    if (info) {
        damage->weight = info->resetSkillWeight;
        damage->isNotUseCurveMove = info->isNotUseCurveMove;
    }
    CoreEntry::gSkillMgr()->OnSkillDamage(damage);
    if (!info || !info->dizzyParamDesc) return;
    auto dizzy = std::make_shared<VRN_DizzyParam>();
    dizzy->keepTime = info->dizzyParamDesc->keepTime;
    target->OnEnterDizzy(dizzy);
}

std::vector<ActorRef> LivingMonsters() {
    std::vector<ActorRef> living;
    for (const auto& monster : CoreEntry::gActorMgr()->GetAllMonsterActors())
        if (monster && !monster->IsDeath()) living.emplace_back(monster.Get());
    return living;
}

engine::Vec3 PointBeforeWall(engine::Vec3 from, engine::Vec3 to) {
    const engine::Vec3 reached = VRN_BaseTool::GetWallHitPoint(from, to);
    // `GetWallHitPoint` stops after nine tenths of the distance even when nothing is in the way.
    const bool isFree =
        VRN_BaseTool::GetDistanceInXZ(reached, to) <= 0.11f * VRN_BaseTool::GetDistanceInXZ(from, to) &&
        VRN_BaseTool::CanMoveToPos(from, to, 0);
    return isFree ? to : reached;
}

engine::Vec3 PointAhead(const engine::Node& from, float distance) {
    const engine::Vec3 start = from.position(), end = start + from.forward() * distance;
    const engine::Vec3 reached = PointBeforeWall(start, end);
    // An exact comparison works because `PointBeforeWall` hands back `to` itself, unchanged, when
    // the way is free.
    if (reached == end) return end;
    // Goes only nine tenths of the way, to keep off the wall. A zero vector counts as no ground,
    // and then the start is returned.
    const engine::Vec3 ground = VRN_BaseTool::GetGroundPoint(start + (reached - start) * 0.9f);
    return ground == engine::Vec3(0) ? start : ground;
}

float GroundRise(engine::Vec3 from, engine::Vec3 to) {
    const auto before = VRN_BaseTool::GroundToWalkOn(from), after = VRN_BaseTool::GroundToWalkOn(to);
    return before && after ? *after - *before : 0;
}
