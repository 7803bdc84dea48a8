#include "actor/entity.h"
#include "engine/objects/class.h"
#include "world/entity_mgr.h"

void EntityMgr::Describe(engine::Class<EntityMgr>& c) {
    c.Name("EntityMgr").Base<engine::Component>();
    MEMBERS(c, Method, AddCollection, AddPortal, AddTrap, AddCamp);
    MEMBERS(c, Method, GetAllCollections, GetAllPortals, GetAllTraps, GetAllCamps, GetAllEntities);
    MEMBERS(c, Method, GetCollectionByServerID, GetPortalByServerID, GetTrapByServerID, GetCampByServerID,
            GetCollectionByConfigID, GetPortalByConfigID);
    MEMBERS(c, Method, RemoveCollectionByServerID, RemovePortalByServerID, RemoveTrapByServerID,
            RemoveCampByServerID, ClearObjs);
}
