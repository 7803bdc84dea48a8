#include "world/entity_mgr.h"
#include "actor/entity.h"
#include "engine/log.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

auto EntityMgr::AddCollection(CEntity* entity) -> bool {
    NOT_BUILT();
    return {};
}

auto EntityMgr::AddPortal(CEntity* entity) -> bool {
    NOT_BUILT();
    return {};
}

auto EntityMgr::AddTrap(CEntity* entity) -> bool {
    NOT_BUILT();
    return {};
}

auto EntityMgr::AddCamp(CEntity* entity) -> bool {
    NOT_BUILT();
    return {};
}

auto EntityMgr::GetAllEntities() -> EntityList {
    NOT_BUILT();
    return {};
}

auto EntityMgr::GetCollectionByServerID(std::int64_t serverID) -> CEntity* {
    NOT_BUILT();
    return {};
}

auto EntityMgr::GetPortalByServerID(std::int64_t serverID) -> CEntity* {
    NOT_BUILT();
    return {};
}

auto EntityMgr::GetTrapByServerID(std::int64_t serverID) -> CEntity* {
    NOT_BUILT();
    return {};
}

auto EntityMgr::GetCampByServerID(std::int64_t serverID) -> CEntity* {
    NOT_BUILT();
    return {};
}

auto EntityMgr::GetCollectionByConfigID(int configID) -> CEntity* {
    NOT_BUILT();
    return {};
}

auto EntityMgr::GetPortalByConfigID(int configID) -> CEntity* {
    NOT_BUILT();
    return {};
}

auto EntityMgr::RemoveCollectionByServerID(std::int64_t serverID) -> bool {
    NOT_BUILT();
    return {};
}

auto EntityMgr::RemovePortalByServerID(std::int64_t serverID) -> bool {
    NOT_BUILT();
    return {};
}

auto EntityMgr::RemoveTrapByServerID(std::int64_t serverID) -> bool {
    NOT_BUILT();
    return {};
}

auto EntityMgr::RemoveCampByServerID(std::int64_t serverID) -> bool {
    NOT_BUILT();
    return {};
}

void EntityMgr::ClearObjs() { NOT_BUILT(); }
