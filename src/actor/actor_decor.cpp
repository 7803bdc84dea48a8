#include "actor/actor_object.h"
#include "actor/base_attr.h"
#include "combat/combat_records.h"
#include "engine/clip_player.h"
#include "engine/log.h"
#include "engine/physics.h"
#include "engine/renderer.h"
#include "messages/scene.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

void CActorObject::LoadFootPrint() { NOT_BUILT(); }

void CActorObject::LoadFootPrintEffect(const std::string& PfxNamePath) { NOT_BUILT(); }

void CActorObject::ChangeFaBao(int id) { NOT_BUILT(); }

void CActorObject::ChangeLord(int lordId) { NOT_BUILT(); }

void CActorObject::ChangeMinglun(int id) { NOT_BUILT(); }

void CActorObject::ChangeZhenFa(int id) { NOT_BUILT(); }

void CActorObject::FootPrintStye(int id) { NOT_BUILT(); }

void CActorObject::ChangeHeroTitle(int id) { NOT_BUILT(); }

void CActorObject::ChangeFaction(int iCamp) { NOT_BUILT(); }

void CActorObject::ChangeMonsterBelong(int nBelongType, std::int64_t nBelongID) { NOT_BUILT(); }
