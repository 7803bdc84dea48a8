#include "actor/actor_object.h"
#include "actor/base_attr.h"
#include "combat/combat_records.h"
#include "engine/clip_player.h"
#include "engine/log.h"
#include "engine/physics.h"
#include "engine/renderer.h"
#include "messages/scene.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

void CActorObject::SetVisiable() { NOT_BUILT(); }

void CActorObject::SetInvisiable() { NOT_BUILT(); }

void CActorObject::RecycleObj() { NOT_BUILT(); }

void CActorObject::ShowEffect() { NOT_BUILT(); }

void CActorObject::HideEffect() { NOT_BUILT(); }

void CActorObject::ShowHorse() { NOT_BUILT(); }

void CActorObject::HideHorse() { NOT_BUILT(); }

void CActorObject::ShowWing() { NOT_BUILT(); }

void CActorObject::HideWing() { NOT_BUILT(); }

void CActorObject::ShowMagic() { NOT_BUILT(); }

void CActorObject::HideMagic() { NOT_BUILT(); }

void CActorObject::SetToRecycle() { NOT_BUILT(); }

void CActorObject::SetToRecycleDelay() { NOT_BUILT(); }

void CActorObject::BeginRecycleSelf() { NOT_BUILT(); }

void CActorObject::EndRecycleSelf() { NOT_BUILT(); }

void CActorObject::HideBody() { NOT_BUILT(); }

void CActorObject::ShowBody() { NOT_BUILT(); }

void CActorObject::DisableInWorld() { NOT_BUILT(); }

void CActorObject::EnableInWorld() { NOT_BUILT(); }

void CActorObject::DisableAttachingEffect() { NOT_BUILT(); }

void CActorObject::EnableAttachingEffect() { NOT_BUILT(); }

void CActorObject::FallDown() { NOT_BUILT(); }

void CActorObject::DobehitedFly(float time, float distance, CActorObject* attacker) { NOT_BUILT(); }
