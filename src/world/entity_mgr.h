/*
 * Declares a registry with one list for each kind of map object. An entity is added once, found by
 * server id or, for two kinds, by config id, and removed by server id.
 */
#pragma once
#include <vector>

#include "engine/objects/object.h"

class CEntity;

// The objects of a map that aren't actors: `CoreEntry::gEntityMgr()`.
class EntityMgr : public engine::Component {
public:
    using EntityList = std::vector<engine::Ref<CEntity>>;

    // The four `Add` methods return false for null or an entity already listed.
    bool AddCollection(CEntity* entity);
    bool AddPortal(CEntity* entity);
    bool AddTrap(CEntity* entity);
    bool AddCamp(CEntity* entity);
    // These four return the live lists, so adding or removing entities during a loop over one can
    // invalidate its iterators.
    EntityList& GetAllCollections() { return mCollectionList; }
    EntityList& GetAllPortals() { return mPortalList; }
    EntityList& GetAllTraps() { return mTrapList; }
    EntityList& GetAllCamps() { return mCampList; }
    EntityList GetAllEntities();  // a copy
    // The lookups return null when nothing matches.
    CEntity* GetCollectionByServerID(std::int64_t serverID);
    CEntity* GetPortalByServerID(std::int64_t serverID);
    CEntity* GetTrapByServerID(std::int64_t serverID);
    CEntity* GetCampByServerID(std::int64_t serverID);
    CEntity* GetCollectionByConfigID(int configID);
    CEntity* GetPortalByConfigID(int configID);
    bool RemoveCollectionByServerID(std::int64_t serverID);
    bool RemovePortalByServerID(std::int64_t serverID);
    bool RemoveTrapByServerID(std::int64_t serverID);
    bool RemoveCampByServerID(std::int64_t serverID);
    void ClearObjs();

    static void Describe(engine::Class<EntityMgr>& c);

private:
    EntityList mCollectionList, mPortalList, mTrapList, mCampList;
};
