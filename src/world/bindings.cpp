#include "actor/player_object.h"
#include "engine/class.h"
#include "world/actor_loader.h"
#include "world/actor_object_mgr.h"
#include "world/entity_mgr.h"
#include "world/state_parameter.h"
#include "world/status_object.h"

void RegisterWorld(engine::Registry& registry) {
    registry.Enum<ACTOR_STATE>(
        "ACTOR_STATE", {{"AS_DEATH", AS_DEATH}, {"AS_BEHIT", AS_BEHIT}, {"AS_RUN_TO_COLLECT", AS_RUN_TO_COLLECT}});
    registry.Begin<StateParameter>("StateParameter")
        .Constructor<>()
        .Field("state", &StateParameter::state)
        .Field("EntityObj", &StateParameter::EntityObj)
        .Field("skillID", &StateParameter::skillID);
    registry.Begin<ActorLoader>("ActorLoader")
        .Base<engine::Component>()
        .Method("GetWeaponModelID", &ActorLoader::GetWeaponModelID)
        .Method("LoadModelObject", &ActorLoader::LoadModelObject);
    registry.Begin<ActorObjectMgr>("ActorObjectMgr")
        .Base<engine::Component>()
        .Field("MainPlayer", &ActorObjectMgr::MainPlayer);
    registry.Begin<EntityMgr>("EntityMgr")
        .Base<engine::Component>()
        .Method("GetAllCollections", &EntityMgr::GetAllCollections)
        .Method("GetCollectionByServerID", &EntityMgr::GetCollectionByServerID);
    registry.Begin<StatusObject>("StatusObject").Base<engine::Component>().Method("Init", &StatusObject::Init);
}
