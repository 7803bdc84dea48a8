#pragma once
#include <vector>

#include "actor/entity.h"

// The entities that are no actors, `CoreEntry::gEntityMgr()`.
class EntityMgr : public engine::Component {
public:
    std::vector<engine::Ref<CEntity>>& GetAllCollections() { return mCollections; }
    CEntity* GetCollectionByServerID(std::int64_t serverID) {
        for (const auto& collection : mCollections)
            if (collection && collection->ServerID == serverID) return collection.Get();
        return nullptr;
    }

private:
    std::vector<engine::Ref<CEntity>> mCollections;
};
