#include "assets/pools/spawn_pool.h"

#include <ranges>

#include "engine/objects/reuse.h"
#include "engine/services/text.h"

using engine::SceneObject;

void SpawnPool::Add(const std::string& path, std::shared_ptr<engine::Template> source) {
    Pool& pool = pools_[path];
    pool.source = std::move(source);
    pool.renews = !pool.source->Root()->node()->AsRect() || engine::ToLower(path).starts_with("effect/");
    pool.idle.push_back(Make(pool));
}

// True when another instance may be created. Instances that were destroyed elsewhere free their places. A full
// pool may be called often, so it searches for them only if any object was destroyed since the last search.
bool SpawnPool::HasRoom(Pool& pool) {
    if (pool.all.size() < kMaxInstances) return true;
    if (pool.fullSince == engine::Object::Ended()) return false;
    pool.fullSince = engine::Object::Ended();
    if (!std::erase_if(pool.all, [](const Instance& made) { return !made; })) return false;
    std::erase_if(spawned_, [](const auto& out) { return !out.first; });
    return true;
}

SceneObject* SpawnPool::Make(Pool& pool) {
    if (!HasRoom(pool)) return nullptr;
    SceneObject* made = engine::Instantiate(pool.source->Root(), {.parent = node(), .active = false});
    pool.all.push_back(made);
    return made;
}

SceneObject* SpawnPool::Spawn(const std::string& path) {
    auto found = pools_.find(path);
    if (found == pools_.end()) return nullptr;
    Pool& pool = found->second;
    SceneObject* instance = nullptr;
    while (!instance && !pool.idle.empty()) {
        instance = pool.idle.back().Get();
        pool.idle.pop_back();
    }
    if (!instance) instance = Make(pool);
    if (!instance) return nullptr;

    instance->node()->SetParent(nullptr);
    engine::Renew(*instance, *pool.source->Root());
    spawned_.emplace(instance, &pool);
    Instance alive = instance;
    instance->SetActive(true);
    return alive.Get();
}

void SpawnPool::Despawn(SceneObject* instance) {
    const auto out = spawned_.extract(instance);
    if (!out) return;
    const engine::Ref<SpawnPool> alive = this;
    out.mapped()->renews ? engine::Strip(*instance) : instance->SetActive(false);
    // Only now, because a script that is called meanwhile may take the next object. It may also destroy the pool.
    if (alive) out.mapped()->idle.push_back(out.key());
}

std::vector<engine::Ref<SceneObject>> SpawnPool::Spawned() const {
    const auto instances = std::views::keys(spawned_);
    return {instances.begin(), instances.end()};
}

void SpawnPool::OnRemove() {
    spawned_.clear();
    for (auto& [path, pool] : std::exchange(pools_, {}))
        for (Instance& made : pool.all) engine::DestroyNow(made.Get());
}
