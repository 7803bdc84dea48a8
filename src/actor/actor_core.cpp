#include "actor/actor_object.h"
#include "actor/base_attr.h"
#include "combat/combat_records.h"
#include "engine/clip_player.h"
#include "engine/log.h"
#include "engine/physics.h"
#include "engine/renderer.h"
#include "messages/scene.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

void CActorObject::Init(int resID, int configID, std::int64_t serverID, const std::string& strEnterAction,
                        bool isNpc, bool isSimple) {
    NOT_BUILT();
}

void CActorObject::OnWake() { NOT_BUILT(); }

void CActorObject::OnTick() { NOT_BUILT(); }

void CActorObject::OnRemove() { NOT_BUILT(); }

auto CActorObject::RecoverCollider() -> bool {
    NOT_BUILT();
    return {};
}

auto CActorObject::GetChildTransform(std::string_view name) const -> engine::Node* {
    NOT_BUILT();
    return {};
}

auto CActorObject::GetCenterSocket() const -> engine::Node* {
    NOT_BUILT();
    return {};
}

void CActorObject::CheckNormalAttackNum() { NOT_BUILT(); }

auto CActorObject::GetBehaviorDeltaTime() const -> float {
    NOT_BUILT();
    return {};
}

auto CActorObject::GetSpeed() -> float {
    NOT_BUILT();
    return {};
}

auto CActorObject::curHp() const -> std::int64_t {
    NOT_BUILT();
    return {};
}

auto CActorObject::maxHp() const -> std::int64_t {
    NOT_BUILT();
    return {};
}

void CActorObject::SetCurHp(std::int64_t value) { NOT_BUILT(); }

void CActorObject::SetMaxHp(std::int64_t value) { NOT_BUILT(); }
