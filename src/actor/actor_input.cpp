#include "actor/actor_object.h"
#include "actor/base_attr.h"
#include "combat/combat_records.h"
#include "engine/clip_player.h"
#include "engine/log.h"
#include "engine/physics.h"
#include "engine/renderer.h"
#include "messages/scene.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

auto CActorObject::GetNormalAttack() -> int {
    NOT_BUILT();
    return {};
}

auto CActorObject::SwitchNormalAttack(int index) -> int {
    NOT_BUILT();
    return {};
}

auto CActorObject::GetNextNormalAttack(int& currentIndex) -> int {
    NOT_BUILT();
    return {};
}

void CActorObject::AddLimitParam(const std::shared_ptr<VRN_LimitParam>& v) { NOT_BUILT(); }

void CActorObject::RemoveLimiParam(const std::shared_ptr<VRN_LimitParam>& v) { NOT_BUILT(); }

auto CActorObject::ForbidToUseSkill() -> std::shared_ptr<VRN_LimitParam> {
    NOT_BUILT();
    return {};
}

void CActorObject::AllowToUseSkill(const std::shared_ptr<VRN_LimitParam>& tag) { NOT_BUILT(); }

void CActorObject::ReqirueCanNotBeControlledByInput() { NOT_BUILT(); }

void CActorObject::ReleaseCanNotBeControlledByInput() { NOT_BUILT(); }

void CActorObject::ReqirueCanNotBeControlledByInputFromNormalAttack() { NOT_BUILT(); }

void CActorObject::ReleaseCanNotBeControlledByInputFromNormalAttack() { NOT_BUILT(); }
