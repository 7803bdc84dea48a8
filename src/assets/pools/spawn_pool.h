#pragma once
#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/objects/object.h"

// Lends instances of templates. Destroying the pool destroys all of its instances. Templates are identified by
// path, because two of them may have the same name.
//
// Parts of the interface come back as they were: scripts bind their buttons only once, and keep references to
// their texts. All other instances, and the effects in panels, begin each use as new copies of their template.
class SpawnPool : public engine::Component {
public:
    static constexpr std::size_t kMaxInstances = 1500;  // of one template

    bool Holds(const std::string& path) const { return pools_.contains(path); }
    // Also creates one idle instance.
    void Add(const std::string& path, std::shared_ptr<engine::Template> source);
    // Returns an active instance with the template's position, rotation and scale, or null when all
    // `kMaxInstances` are in use.
    engine::SceneObject* Spawn(const std::string& path);
    bool IsSpawned(engine::SceneObject* instance) const { return spawned_.contains(instance); }
    void Despawn(engine::SceneObject* instance);
    std::vector<engine::Ref<engine::SceneObject>> Spawned() const;  // may contain null

    void OnRemove() override;

private:
    using Instance = engine::Ref<engine::SceneObject>;
    struct Pool {
        std::shared_ptr<engine::Template> source;
        bool renews = true;  // false for parts of the interface
        std::vector<Instance> all;
        std::vector<Instance> idle;
        std::uint64_t fullSince = 0;  // value of `Object::Ended()` at the last search for destroyed instances
    };
    engine::SceneObject* Make(Pool& pool);
    bool HasRoom(Pool& pool);

    std::map<std::string, Pool> pools_;
    std::unordered_map<Instance, Pool*> spawned_;
};
