/*
 * Each function here invokes NOT_BUILT() and does nothing else of its own. Those with a result
 * follow it with a default value. No argument is read, hence the ignored warning about unused
 * parameters.
 */
#include "actor/monster_object.h"
#include "engine/log.h"
#include "engine/physics.h"
#include "messages/scene.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

void CMonsterObject::Init(int resID, int configID, std::int64_t entityID, const std::string& strEnterAction,
                          bool isNpc, bool isSimple) {
    NOT_BUILT();
}

void CMonsterObject::OnWake() { NOT_BUILT(); }

void CMonsterObject::OnRemove() { NOT_BUILT(); }

auto CMonsterObject::GetBoxColliderSize() -> engine::Vec3 {
    NOT_BUILT();
    return {};
}

// The empty braces mean a null pointer here, so callers must test the result before using it.
auto CMonsterObject::GetCollider() -> engine::Collider* {
    NOT_BUILT();
    return {};
}

auto CMonsterObject::GetColliderRadius() -> float {
    NOT_BUILT();
    return {};
}

auto CMonsterObject::GetDeathDuration() -> float {
    NOT_BUILT();
    return {};
}

void CMonsterObject::RecycleObj() { NOT_BUILT(); }

void CMonsterObject::InitAttr(const MsgData_sSceneObjectEnterMonster& es) { NOT_BUILT(); }

void CMonsterObject::VipIsUnderAttack() { NOT_BUILT(); }

void CMonsterObject::AttackTimeOut() { NOT_BUILT(); }
