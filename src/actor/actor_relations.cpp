#include "actor/actor_object.h"
#include "actor/base_attr.h"
#include "combat/combat_records.h"
#include "engine/clip_player.h"
#include "engine/log.h"
#include "engine/physics.h"
#include "engine/renderer.h"
#include "messages/scene.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

void CActorObject::UpdateAttr(const std::vector<std::shared_ptr<MsgData_sClientAttr>>& attrs) { NOT_BUILT(); }

void CActorObject::StartRevive() { NOT_BUILT(); }

void CActorObject::StopRevive() { NOT_BUILT(); }

void CActorObject::ForceToRevive() { NOT_BUILT(); }

void CActorObject::ForceToRebirth() { NOT_BUILT(); }

void CActorObject::Recover(bool needResetPos) { NOT_BUILT(); }

void CActorObject::ClearAllSkillCD() { NOT_BUILT(); }

auto CActorObject::IsSameCamp() -> bool {
    NOT_BUILT();
    return {};
}

auto CActorObject::IsSkillAim(int AimType, CActorObject* target) -> bool {
    NOT_BUILT();
    return {};
}

auto CActorObject::IsAimActorType(CActorObject* target) -> bool {
    NOT_BUILT();
    return {};
}

auto CActorObject::IsAimActorType(int faction1, int faction2) -> bool {
    NOT_BUILT();
    return {};
}

auto CActorObject::CheckBelong(CActorObject* target) -> bool {
    NOT_BUILT();
    return {};
}

void CActorObject::SetBuffDamageReduction(int reduction, float time) { NOT_BUILT(); }

void CActorObject::SetBuffDamageReduction0() { NOT_BUILT(); }

void CActorObject::SetBuffDuelActor(engine::SceneObject* actor, float time) { NOT_BUILT(); }

void CActorObject::SetBuffDuelActorNull() { NOT_BUILT(); }

void CActorObject::SetBuffDamageTransfer(engine::SceneObject* actor, float time) { NOT_BUILT(); }

void CActorObject::SetBuffDamageTransferNull() { NOT_BUILT(); }

void CActorObject::UpdateAutoState() { NOT_BUILT(); }

void CActorObject::SetAutostate(int nType) { NOT_BUILT(); }
