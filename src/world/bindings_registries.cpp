#include "actor/player_object.h"
#include "engine/objects/class.h"
#include "world/actor_object_mgr.h"
#include "world/entity_mgr.h"

void ActorObjectMgr::Describe(engine::Class<ActorObjectMgr>& c) {
    c.Name("ActorObjectMgr").Base<engine::Component>();
    MEMBERS(c, Field, MainPlayer);
    MEMBERS(c, Method, AddActorObj, GetActorByServerID, GetPlayerActorByServerID, GetMonsterActorByServerID,
            GetNPCActorByServerID, GetPetActorByServerID, GetActorByEntityID, GetPlayerActorByEntityID,
            GetMonsterActorByEntityID, GetNPCActorByEntityID, GetPetActorByEntityID, GetRobotActorByEntityID,
            GetActorByConfigID, GetBoss);
    MEMBERS(c, Method, GetAllActors, GetAllPlayerActors, GetAllMonsterActors, GetAllNPCActors, GetAllPetActors,
            GetAllRobotActors);
    MEMBERS(c, Method, RemoveActor, RemoveActorByServerID, RemovePlayerActorByServerID,
            RemoveMonsterActorByServerID, RemoveNPCActorByServerID, RemovePetActorByServerID,
            RemoveActorByEntityID, RemovePlayerActorByEntityID, RemoveMonsterActorByEntityID,
            RemoveNPCActorByEntityID, RemovePetActorByEntityID, ClearActor);
    MEMBERS(c, Method, OnSwitchLineClear, AutoSelectTarget, AddBehitEffectTime, BehitEffectLimit);
    // The scripts pass the event along; it doesn't matter.
    c.Method("OnClearnData", +[](ActorObjectMgr& actors, engine::Value, engine::Value) { actors.ClearActor(); },
             {engine::Value(), engine::Value()});
}

void EntityMgr::Describe(engine::Class<EntityMgr>& c) {
    c.Name("EntityMgr").Base<engine::Component>();
    MEMBERS(c, Method, AddCollection, AddPortal, AddTrap, AddCamp);
    MEMBERS(c, Method, GetAllCollections, GetAllPortals, GetAllTraps, GetAllCamps, GetAllEntities);
    MEMBERS(c, Method, GetCollectionByServerID, GetPortalByServerID, GetTrapByServerID, GetCampByServerID,
            GetCollectionByConfigID, GetPortalByConfigID);
    MEMBERS(c, Method, RemoveCollectionByServerID, RemovePortalByServerID, RemoveTrapByServerID,
            RemoveCampByServerID, ClearObjs);
}
