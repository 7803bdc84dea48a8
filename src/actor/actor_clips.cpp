#include "actor/actor_object.h"
#include "actor/base_attr.h"
#include "combat/combat_records.h"
#include "engine/clip_player.h"
#include "engine/log.h"
#include "engine/physics.h"
#include "engine/renderer.h"
#include "messages/scene.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

void CActorObject::PlayAction(const std::string& strAction, bool isCrossFade) { NOT_BUILT(); }

void CActorObject::StopAction(const std::string& strAction) { NOT_BUILT(); }

void CActorObject::StopAll() { NOT_BUILT(); }

auto CActorObject::IsPlayingAction(const std::string& strAction) -> bool {
    NOT_BUILT();
    return {};
}

auto CActorObject::GetActionLength(const std::string& strAction) -> float {
    NOT_BUILT();
    return {};
}

void CActorObject::SetActionSpeed(const std::string& strAction, float speed) { NOT_BUILT(); }

void CActorObject::SetSkillActionSpeed(const std::string& strAction, float speed, const LuaTable& skillDesc) {
    NOT_BUILT();
}

void CActorObject::SetActionTime(const std::string& strAction, float timeValue) { NOT_BUILT(); }

auto CActorObject::IsHadAction(const std::string& strAction) -> bool {
    NOT_BUILT();
    return {};
}

auto CActorObject::IsHadAction(const std::string& strAction, engine::ClipPlayer* animation) -> bool {
    NOT_BUILT();
    return {};
}

auto CActorObject::GetLeftActionTime(const std::string& strAction) -> float {
    NOT_BUILT();
    return {};
}

auto CActorObject::GetCurActionTime(const std::string& strAction) -> float {
    NOT_BUILT();
    return {};
}

auto CActorObject::GetCurPlayAction() -> std::string {
    NOT_BUILT();
    return {};
}

void CActorObject::PlaySound(const std::string& strClip) { NOT_BUILT(); }

void CActorObject::PlaySound2(const std::string& strClip) { NOT_BUILT(); }

void CActorObject::StopSound() { NOT_BUILT(); }

void CActorObject::StopSound2() { NOT_BUILT(); }

auto CActorObject::IsPlayingSound() -> bool {
    NOT_BUILT();
    return {};
}
