#include "assets/pools/scene_object_pool_mgr.h"

#include "assets/resource_loader.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/render_queue_util.h"
#include "engine/interface/canvas.h"
#include "engine/interface/pointer_events.h"

using engine::SceneObject;

void VRN_SceneObjectPoolMgr::OnWake() {
    gameObjPool = engine::NewObject("GameObjPool");
    engine::Persist(gameObjPool.Get());
    spawnPool = gameObjPool->Add<SpawnPool>();
    events_.On(GE_FuBen_exit, this, &VRN_SceneObjectPoolMgr::OnExitFuBen);
}

SceneObject* VRN_SceneObjectPoolMgr::Instantiate(const std::string& templateName) {
    if (!spawnPool->Holds(templateName)) {
        auto source = CoreEntry::gResLoader()->LoadResource(templateName);
        if (!source) return nullptr;
        spawnPool->Add(templateName, std::move(source));
    }
    return spawnPool->Spawn(templateName);
}

SceneObject* VRN_SceneObjectPoolMgr::InstantiateEffect(const std::string& templateName) {
    SceneObject* effect = nullptr;
    if (CoreEntry::flags.m_bUseExEff && !templateName.empty()) effect = Instantiate(templateName + "_test");
    if (!effect) effect = Instantiate(templateName);
    if (effect) VRN_RenderQueueUtil::ChangeAllChild(-1, effect->node());
    return effect;
}

bool VRN_SceneObjectPoolMgr::Destroy(SceneObject* instance) {
    const engine::Ref<SceneObject> alive = instance;
    if (alive) engine::LetGo(*instance);
    if (!alive || !spawnPool || !spawnPool->IsSpawned(instance)) return false;
    const engine::Node* parent = instance->node()->Parent();
    if (!parent || parent->Name() != "UIMain") instance->node()->SetParent(gameObjPool->node());
    spawnPool->Despawn(instance);
    return true;
}

void VRN_SceneObjectPoolMgr::Release() {
    if (!gameObjPool) return;
    for (auto& child : gameObjPool->node()->Children())
        if (child) engine::Destroy(child->Owner());
    ReplaceSpawnPool();
}

void VRN_SceneObjectPoolMgr::LeaveMap() {
    for (const auto& instance : spawnPool->Spawned())
        if (instance && !engine::CanvasTree::Above(*instance->node())) engine::DestroyNow(instance.Get());
}

void VRN_SceneObjectPoolMgr::OnExitFuBen() { ReplaceSpawnPool(); }

void VRN_SceneObjectPoolMgr::ReplaceSpawnPool() {
    engine::DestroyNow(spawnPool.Get());
    spawnPool = gameObjPool->Add<SpawnPool>();
}
