#include "actor/actor_object.h"
#include "actor/base_attr.h"
#include "combat/combat_records.h"
#include "engine/clip_player.h"
#include "engine/log.h"
#include "engine/physics.h"
#include "engine/renderer.h"
#include "messages/scene.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

auto CActorObject::IsInCoolDownTime(int skillID) -> bool {
    NOT_BUILT();
    return {};
}

auto CActorObject::IsInClientCoolDownTime(int skillID) -> bool {
    NOT_BUILT();
    return {};
}

auto CActorObject::QuerySkillCDOverTime(int skillID) -> float {
    NOT_BUILT();
    return {};
}

auto CActorObject::GetSkillCDBegin(int skillId) -> float {
    NOT_BUILT();
    return {};
}

void CActorObject::SetCoolDownTime(int skillID) { NOT_BUILT(); }

auto CActorObject::GetSkillCDTime(int nSkillID) -> int {
    NOT_BUILT();
    return {};
}

auto CActorObject::GetSkillCDTime(const LuaTable& skillDesc) -> int {
    NOT_BUILT();
    return {};
}

void CActorObject::SetShareCoolDownTime(int skillID, int GroupId, int GroupCD) { NOT_BUILT(); }

auto CActorObject::IsInShareCDTime(int nSkillID) -> bool {
    NOT_BUILT();
    return {};
}

auto CActorObject::QueryShareCDOverTime(int skillID) -> float {
    NOT_BUILT();
    return {};
}

void CActorObject::UpdateShareCDOverTime() { NOT_BUILT(); }

auto CActorObject::GetShareSkillCDBegin(int skillId) -> float {
    NOT_BUILT();
    return {};
}

auto CActorObject::GetShareSkillCDTime(const LuaTable& skillDesc) -> int {
    NOT_BUILT();
    return {};
}
