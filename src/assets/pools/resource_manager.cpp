#include "assets/pools/resource_manager.h"

#include <algorithm>

#include "assets/resource_loader.h"
#include "core/core_entry.h"
#include "core/log_mgr.h"

using engine::SceneObject;

Pool::Pool(std::string name, const engine::Template& source, engine::Node* holder, int initialCount,
           PoolInflationType type)
    : inflationType(type), poolName(std::move(name)) {
    rootObj = engine::NewObject(poolName + "Pool", holder);
    AddObjectToPool(engine::Instantiate(source.Root())->GetOrAdd<PoolObject>());
    populatePool(std::size_t(std::max(initialCount, 1)));
}

void Pool::AddObjectToPool(PoolObject* po) {
    po->object()->SetActive(false);
    po->object()->name = poolName;
    po->poolName = poolName;
    po->isPooled = true;
    availableObjStack.push_back(po);
    po->node()->SetParent(rootObj->node(), false);
}

void Pool::populatePool(std::size_t initialCount) {
    for (; initialCount > 0; --initialCount)
        AddObjectToPool(engine::Instantiate(availableObjStack.back()->object())->GetOrAdd<PoolObject>());
}

SceneObject* Pool::NextAvailableObject(bool autoActive) {
    std::erase_if(availableObjStack, [](const auto& po) { return !po; });
    if (availableObjStack.empty()) return nullptr;
    if (availableObjStack.size() == 1)
        populatePool(inflationType == PoolInflationType::DOUBLE ? 1 + std::size_t(std::max(objectsInUse, 0)) : 1);
    PoolObject* po = availableObjStack.back().Get();
    availableObjStack.pop_back();
    ++objectsInUse;
    po->isPooled = false;
    if (autoActive) po->object()->SetActive(true);
    return po->object();
}

void Pool::ReturnObjectToPool(PoolObject* po) {
    if (po->poolName != poolName) {
        LogMgr::LogError("Trying to add object to incorrect pool {0} {1}", po->poolName, poolName);
        return;
    }
    --objectsInUse;
    if (!po->isPooled) AddObjectToPool(po);
}

ResourceManager* ResourceManager::Instance() {
    if (!mInstance) {
        SceneObject* holder = engine::NewObject("ResourceManager");
        engine::Persist(holder);
        mInstance = holder->Add<ResourceManager>();
    }
    return mInstance.Get();
}

void ResourceManager::InitPool(const std::string& poolName, int size, PoolInflationType type) {
    if (poolDict.contains(poolName)) return;
    if (auto source = CoreEntry::gResLoader()->Load(poolName))
        poolDict.try_emplace(poolName, poolName, *source, node(), size, type);
    else
        LogMgr::LogError("[ResourceManager] Invalid template name for pooling: {0}", poolName);
}

SceneObject* ResourceManager::GetObjectFromPool(const std::string& poolName, bool autoActive, int autoCreate) {
    if (autoCreate > 0) InitPool(poolName, autoCreate);
    auto pool = poolDict.find(poolName);
    return pool != poolDict.end() ? pool->second.NextAvailableObject(autoActive) : nullptr;
}

void ResourceManager::ReturnObjectToPool(SceneObject* go) {
    auto* po = go ? go->Get<PoolObject>() : nullptr;
    if (!po) return;
    if (auto pool = poolDict.find(po->poolName); pool != poolDict.end()) pool->second.ReturnObjectToPool(po);
}

void ResourceManager::ReturnTransformToPool(engine::Node* t) {
    if (!t) return;
    t->Owner()->SetActive(false);
    t->SetParent(nullptr);
    ReturnObjectToPool(t->Owner());
}
