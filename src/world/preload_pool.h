#pragma once
#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "assets/pools/template_pool.h"
#include "engine/objects/object.h"
#include "engine/objects/single.h"
#include "engine/objects/value.h"

// Pools of actors' models, by model id: `CoreEntry::gObjPoolMgr()`. They are filled when a map has loaded, before
// its actors arrive, and exist as long as its scene. The next map may have the same scene, and then uses them,
// too.
class VRN_PreloadPoolManager : public engine::Component {
public:
    static constexpr int PortalPoolId = 0;  // the pool of portals without a model

    void initObjectPool();  // called when a map scene has loaded
    // Forgets all models. Call it when another scene replaces the one in which they were created.
    void LeaveScene() { m_ObjectPoolRoot = nullptr; }

    // Returns an active model, or null when there is no pool for it. `isSimple` selects the simple model for maps
    // where players fight.
    engine::SceneObject* ObtainObject(int iResid, bool isSimple);
    // Returns the model to its pool. Destroys it when there is no pool, or when the pool is full.
    void VRN_RecycleObject(int iResid, engine::SceneObject* obj, bool isSimple);

    // Remembers that a model replaces a missing one, and which pool it belongs to. `VRN_RecycleObject` then
    // returns it there.
    void Lend(engine::SceneObject* model, int fromPool) { m_Lent.emplace_back(model, fromPool); }
    // The id of a model that replaces a missing one; 0 for all other models.
    int StandInID(const engine::SceneObject* model) const;

    // Creates the pool of a model, which keeps up to `maxNum` unused ones. Further calls for the model do nothing.
    void PushToPool(int resID, int maxNum, bool isPKShow);
    void PushPortalToPool(int resID);
    void initSkillPool();  // the player's skills, once per map; a call with an empty skill list doesn't count
    void initMonsterSkillPool(int monsterID);
    void PreLoadSkill(int skillID, int transferLv);

    engine::SceneObject* ObjectPoolRoot();
    // Not used yet: meant for values that other code keeps for one map. Emptied when the next map has loaded.
    std::unordered_map<int, engine::Value>& MonsterPool() { return m_MonsterPool; }

private:
    using PoolMap = std::map<int, VRN_SceneObjectPool>;
    PoolMap& PoolsOf(bool isPKShow);
    void PreloadSceneObjects();
    void PreloadEntity(int type, int configID);
    void PreloadPortal(int configID);
    void WarmUp(const std::string& effect);

    bool m_skillPoolInit = false;
    PoolMap m_ObjectPool;
    PoolMap m_PvpObjectPool;
    std::unordered_map<int, engine::Value> m_MonsterPool;
    std::vector<std::pair<engine::Ref<engine::SceneObject>, int>> m_Lent;
    engine::Ref<engine::SceneObject> m_ObjectPoolRoot;
};

// Preloads the monsters of the map that is being entered, as its type demands: `CoreEntry::gMonsterPoolMgr()`.
class MonsterLoaderMgr : public engine::Single<MonsterLoaderMgr> {
public:
    static void Describe(engine::Class<MonsterLoaderMgr>& c);
    void InitMonterPool();

    int EnterID = -1;  // id of the dungeon, layer or level that is entered next; used once
};
