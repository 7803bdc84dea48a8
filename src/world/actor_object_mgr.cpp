#include "world/actor_object_mgr.h"
#include "actor/player_object.h"
#include "engine/log.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

void ActorObjectMgr::OnWake() { NOT_BUILT(); }

void ActorObjectMgr::AddActorObj(CActorObject* actor) { NOT_BUILT(); }

auto ActorObjectMgr::GetActorByServerID(std::int64_t serverID) -> CActorObject* {
    NOT_BUILT();
    return {};
}

auto ActorObjectMgr::GetPlayerActorByServerID(std::int64_t serverID) -> CActorObject* {
    NOT_BUILT();
    return {};
}

auto ActorObjectMgr::GetMonsterActorByServerID(std::int64_t serverID) -> CActorObject* {
    NOT_BUILT();
    return {};
}

auto ActorObjectMgr::GetNPCActorByServerID(std::int64_t serverID) -> CActorObject* {
    NOT_BUILT();
    return {};
}

auto ActorObjectMgr::GetPetActorByServerID(std::int64_t serverID) -> CActorObject* {
    NOT_BUILT();
    return {};
}

auto ActorObjectMgr::GetActorByEntityID(int entityID) -> CActorObject* {
    NOT_BUILT();
    return {};
}

auto ActorObjectMgr::GetPlayerActorByEntityID(int entityID) -> CActorObject* {
    NOT_BUILT();
    return {};
}

auto ActorObjectMgr::GetMonsterActorByEntityID(int entityID) -> CActorObject* {
    NOT_BUILT();
    return {};
}

auto ActorObjectMgr::GetNPCActorByEntityID(int entityID) -> CActorObject* {
    NOT_BUILT();
    return {};
}

auto ActorObjectMgr::GetPetActorByEntityID(int entityID) -> CActorObject* {
    NOT_BUILT();
    return {};
}

auto ActorObjectMgr::GetRobotActorByEntityID(int entityID) -> CActorObject* {
    NOT_BUILT();
    return {};
}

auto ActorObjectMgr::GetActorByConfigID(int cfgid) -> CActorObject* {
    NOT_BUILT();
    return {};
}

auto ActorObjectMgr::GetBoss() -> CActorObject* {
    NOT_BUILT();
    return {};
}

auto ActorObjectMgr::GetAllActors() -> ActorList {
    NOT_BUILT();
    return {};
}

auto ActorObjectMgr::RemoveActor(CActorObject* actor) -> bool {
    NOT_BUILT();
    return {};
}

auto ActorObjectMgr::RemoveActorByServerID(std::int64_t serverID) -> bool {
    NOT_BUILT();
    return {};
}

auto ActorObjectMgr::RemovePlayerActorByServerID(std::int64_t serverID) -> bool {
    NOT_BUILT();
    return {};
}

auto ActorObjectMgr::RemoveMonsterActorByServerID(std::int64_t serverID) -> bool {
    NOT_BUILT();
    return {};
}

auto ActorObjectMgr::RemoveNPCActorByServerID(std::int64_t serverID) -> bool {
    NOT_BUILT();
    return {};
}

auto ActorObjectMgr::RemovePetActorByServerID(std::int64_t serverID) -> bool {
    NOT_BUILT();
    return {};
}

auto ActorObjectMgr::RemoveActorByEntityID(int entityID) -> bool {
    NOT_BUILT();
    return {};
}

auto ActorObjectMgr::RemovePlayerActorByEntityID(int entityID) -> bool {
    NOT_BUILT();
    return {};
}

auto ActorObjectMgr::RemoveMonsterActorByEntityID(int entityID) -> bool {
    NOT_BUILT();
    return {};
}

auto ActorObjectMgr::RemoveNPCActorByEntityID(int entityID) -> bool {
    NOT_BUILT();
    return {};
}

auto ActorObjectMgr::RemovePetActorByEntityID(int entityID) -> bool {
    NOT_BUILT();
    return {};
}

void ActorObjectMgr::ClearActor() { NOT_BUILT(); }

void ActorObjectMgr::OnSwitchLineClear() { NOT_BUILT(); }

void ActorObjectMgr::AutoSelectTarget(float distance) { NOT_BUILT(); }

void ActorObjectMgr::AddBehitEffectTime(float time) { NOT_BUILT(); }

auto ActorObjectMgr::BehitEffectLimit() -> bool {
    NOT_BUILT();
    return {};
}
