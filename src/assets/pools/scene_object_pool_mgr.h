#pragma once
#include <string>

#include "assets/pools/spawn_pool.h"
#include "core/event_mgr.h"
#include "core/event_parameter.h"
#include "engine/objects/object.h"

// Effects, skill objects and many small things of a scene are taken from here by template path and given back,
// instead of being made and destroyed: `CoreEntry::gGameObjPoolMgr()`.
class VRN_SceneObjectPoolMgr : public engine::Component {
public:
    void OnWake() override;

    // An active object without a parent; none without a template, or while 1500 objects of it are out.
    engine::SceneObject* Instantiate(const std::string& templateName);
    engine::SceneObject* InstantiateEffect(const std::string& templateName);
    engine::SceneObject* InstantiateSkillBase(const std::string& templateName) {
        return Instantiate(templateName);
    }
    engine::SceneObject* InstantiateSkillCell(const std::string& templateName) {
        return Instantiate(templateName);
    }
    // Gives it back. Objects that came from elsewhere are left alone; false: it was one of them.
    bool Destroy(engine::SceneObject* instance);

    void Release();  // destroys all instances, also those that are out
    void OnExitFuBen();

private:
    void ReplaceSpawnPool();

    engine::Ref<engine::SceneObject> gameObjPool;
    engine::Ref<SpawnPool> spawnPool;
    Listeners events_;
};
