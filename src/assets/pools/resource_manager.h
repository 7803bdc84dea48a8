#pragma once
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/objects/object.h"

// Pools for the entries of scrolling lists, by template path.

enum class PoolInflationType { INCREMENT = 0, DOUBLE = 1 };

// A component of every pooled copy.
class PoolObject : public engine::Component {
public:
    static void Describe(engine::Class<PoolObject>& c);
    std::string poolName;
    bool isPooled = false;  // true while the copy is in its pool
};

// Lends copies of one template. One copy always stays in the pool, as the model for new ones.
class Pool {
public:
    Pool(std::string name, const engine::Template& source, engine::Node* holder, int initialCount,
         PoolInflationType type);
    engine::SceneObject* NextAvailableObject(bool autoActive);
    void ReturnObjectToPool(PoolObject* po);

private:
    void AddObjectToPool(PoolObject* po);
    void populatePool(std::size_t initialCount);

    std::vector<engine::Ref<PoolObject>> availableObjStack;
    engine::Ref<engine::SceneObject> rootObj;
    PoolInflationType inflationType;
    std::string poolName;
    int objectsInUse = 0;
};

class ResourceManager : public engine::Component {
public:
    static ResourceManager* Instance();

    void InitPool(const std::string& poolName, int size, PoolInflationType type = PoolInflationType::INCREMENT);
    // If the pool is missing and `autoCreate` is above 0, creates the pool with that many copies to lend. Returns
    // null when there is no pool.
    engine::SceneObject* GetObjectFromPool(const std::string& poolName, bool autoActive = true,
                                           int autoCreate = 0);
    void ReturnObjectToPool(engine::SceneObject* go);
    void ReturnTransformToPool(engine::Node* t);

private:
    std::unordered_map<std::string, Pool> poolDict;
    static inline engine::Ref<ResourceManager> mInstance;
};
