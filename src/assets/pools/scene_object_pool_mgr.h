#pragma once
#include <string>

#include "assets/pools/spawn_pool.h"
#include "core/event_mgr.h"
#include "core/event_parameter.h"
#include "engine/objects/object.h"

// Lends copies of templates, by template path, for effects, skill objects and many small things of a scene. This
// saves creating and destroying them: `CoreEntry::gGameObjPoolMgr()`.
class VRN_SceneObjectPoolMgr : public engine::Component {
public:
    void OnWake() override;

    // Returns an active object without a parent. Returns null when the template is missing, or when 1500 copies of
    // it are in use.
    engine::SceneObject* Instantiate(const std::string& templateName);
    engine::SceneObject* InstantiateEffect(const std::string& templateName);
    engine::SceneObject* InstantiateSkillBase(const std::string& templateName) {
        return Instantiate(templateName);
    }
    engine::SceneObject* InstantiateSkillCell(const std::string& templateName) {
        return Instantiate(templateName);
    }
    // Returns the object to its pool. Returns false, and changes nothing, for objects that aren't on loan from
    // this pool.
    bool Destroy(engine::SceneObject* instance);

    void Release();  // destroys all instances, also those in use
    // Destroys the instances in use, except in panels. The pool outlives scenes: traps and effects of the last map
    // would also show behind the choice of a role.
    void LeaveMap();
    void OnExitFuBen();

private:
    void ReplaceSpawnPool();

    engine::Ref<engine::SceneObject> gameObjPool;
    engine::Ref<SpawnPool> spawnPool;
    Listeners events_;
};
