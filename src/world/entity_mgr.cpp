/*
 * Keeps collections, portals, traps and camps in four separate lists. The public methods choose a
 * list and a key, and the local helpers do the adding, searching and erasing. Searches run from
 * the front, so the entity added first wins when several match. Removing a collection also fires
 * an event, which the other kinds don't do.
 */
#include "world/entity_mgr.h"

#include <algorithm>

#include "actor/entity.h"
#include "core/event_mgr.h"
#include "core/game_event.h"

namespace {

using EntityList = EntityMgr::EntityList;

// Refuses null and an entity already in the list. It compares the entities themselves, not their
// ids, so two entities with one server id can both be added.
bool AddOnce(EntityList& list, CEntity* entity) {
    if (!entity || std::ranges::find(list, entity) != list.end()) return false;
    list.push_back(entity);
    return true;
}

// The key is a pointer to a member, so one search serves both `serverID` and `m_ConfigID`. Empty
// references are skipped before the member is read.
template <class T>
auto Find(EntityList& list, T CEntity::*key, T id) {
    return std::ranges::find_if(list, [&](const auto& entity) { return entity && (*entity).*key == id; });
}

template <class T>
CEntity* First(EntityList& list, T CEntity::*key, T id) {
    auto it = Find(list, key, id);
    return it == list.end() ? nullptr : it->Get();
}

// Erases one match at most and keeps the order of the rest.
bool RemoveFirst(EntityList& list, std::int64_t serverID) {
    auto it = Find(list, &CEntity::serverID, serverID);
    if (it == list.end()) return false;
    list.erase(it);
    return true;
}

}  // namespace

bool EntityMgr::AddCollection(CEntity* entity) { return AddOnce(mCollectionList, entity); }
bool EntityMgr::AddPortal(CEntity* entity) { return AddOnce(mPortalList, entity); }
bool EntityMgr::AddTrap(CEntity* entity) { return AddOnce(mTrapList, entity); }
bool EntityMgr::AddCamp(CEntity* entity) { return AddOnce(mCampList, entity); }

// The order is collections, portals, traps, camps. Empty references aren't filtered out, so
// callers must test each entry.
EntityList EntityMgr::GetAllEntities() {
    EntityList all;
    for (EntityList* list : {&mCollectionList, &mPortalList, &mTrapList, &mCampList})
        all.insert(all.end(), list->begin(), list->end());
    return all;
}

CEntity* EntityMgr::GetCollectionByServerID(std::int64_t serverID) {
    return First(mCollectionList, &CEntity::serverID, serverID);
}

CEntity* EntityMgr::GetPortalByServerID(std::int64_t serverID) {
    return First(mPortalList, &CEntity::serverID, serverID);
}

CEntity* EntityMgr::GetTrapByServerID(std::int64_t serverID) {
    return First(mTrapList, &CEntity::serverID, serverID);
}

CEntity* EntityMgr::GetCampByServerID(std::int64_t serverID) {
    return First(mCampList, &CEntity::serverID, serverID);
}

// Several collections can share a config id; the one added earliest is returned.
CEntity* EntityMgr::GetCollectionByConfigID(int configID) {
    return First(mCollectionList, &CEntity::m_ConfigID, configID);
}

CEntity* EntityMgr::GetPortalByConfigID(int configID) {
    return First(mPortalList, &CEntity::m_ConfigID, configID);
}

bool EntityMgr::RemoveCollectionByServerID(std::int64_t serverID) {
    if (!RemoveFirst(mCollectionList, serverID)) return false;
    // Fired after the erase, so the list has already lost the entry when listeners hear of it. An
    // unknown id fires nothing.
    Fire(GE_SC_REMOVE_COLLECTION, serverID);
    return true;
}

bool EntityMgr::RemovePortalByServerID(std::int64_t serverID) { return RemoveFirst(mPortalList, serverID); }
bool EntityMgr::RemoveTrapByServerID(std::int64_t serverID) { return RemoveFirst(mTrapList, serverID); }
bool EntityMgr::RemoveCampByServerID(std::int64_t serverID) { return RemoveFirst(mCampList, serverID); }

void EntityMgr::ClearObjs() {
    for (EntityList* list : {&mCollectionList, &mPortalList, &mTrapList, &mCampList}) list->clear();
}
