#pragma once
#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/objects/object.h"

// A component on the root of a pooled object that must forget what its last user told it.
class PooledPart {
public:
    virtual ~PooledPart() = default;
    virtual void OnGivenBack() = 0;
};

// Makes instances of templates, hands them out and takes them back. All of them go with it. Its templates are told
// apart by their path: two may have the same name.
class SpawnPool : public engine::Component {
public:
    static constexpr std::size_t kMaxInstances = 1500;  // of one template

    bool Holds(const std::string& path) const { return pools_.contains(path); }
    void Add(const std::string& path, std::shared_ptr<engine::Template> source);  // makes one instance ahead
    engine::SceneObject* Spawn(const std::string& path);  // active, placed as the template is
    bool IsSpawned(engine::SceneObject* instance) const { return spawned_.contains(instance); }
    void Despawn(engine::SceneObject* instance);

    void OnRemove() override;

private:
    using Instance = engine::Ref<engine::SceneObject>;
    struct Pool {
        std::shared_ptr<engine::Template> source;
        std::vector<Instance> all;
        std::vector<Instance> idle;
        std::uint64_t fullSince = 0;  // `Object::Ended()` when no instance was found destroyed
    };
    engine::SceneObject* Make(Pool& pool);
    bool HasRoom(Pool& pool);

    std::map<std::string, Pool> pools_;
    std::unordered_map<Instance, Pool*> spawned_;
};
