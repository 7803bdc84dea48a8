#include "actor/actor_object.h"
#include "actor/base_attr.h"
#include "combat/combat_records.h"
#include "engine/clip_player.h"
#include "engine/log.h"
#include "engine/physics.h"
#include "engine/renderer.h"
#include "messages/scene.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

void CActorObject::ReqRideHorse() { NOT_BUILT(); }

void CActorObject::FuckHorse(int skin) { NOT_BUILT(); }

void CActorObject::LoadMount(int skin) { NOT_BUILT(); }

void CActorObject::GetUpHorse(int skin) { NOT_BUILT(); }

void CActorObject::GetDownHorse(bool ani) { NOT_BUILT(); }

auto CActorObject::IsShowAnimation(bool bUp) -> bool {
    NOT_BUILT();
    return {};
}

void CActorObject::DoRideAnimation(bool bUp) { NOT_BUILT(); }

void CActorObject::ResetRideAnimation() { NOT_BUILT(); }

void CActorObject::MountRun() { NOT_BUILT(); }

void CActorObject::DestroyMount() { NOT_BUILT(); }

void CActorObject::SetShadow(engine::SceneObject* go, int modelID, float cameraSize) { NOT_BUILT(); }
