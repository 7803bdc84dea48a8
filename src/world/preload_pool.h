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

// Ready models of actors by model id, filled when a map has loaded, before the actors come:
// `CoreEntry::gObjPoolMgr()`. The copies go with the scene; the next map fills new pools.
class VRN_PreloadPoolManager : public engine::Component {
public:
    static constexpr int PortalPoolId = 0;  // among the normal models

    void initObjectPool();  // when a map scene has loaded

    // An active model, or none without a pool. `isSimple`: the variant for fights between players.
    engine::SceneObject* ObtainObject(int iResid, bool isSimple);
    void VRN_RecycleObject(int iResid, engine::SceneObject* obj, bool isSimple);  // destroyed without a pool

    // A model of another pool shows in place of one that isn't there yet: it goes back to its own.
    void Lend(engine::SceneObject* model, int fromPool) { m_Lent.emplace_back(model, fromPool); }
    bool IsLent(const engine::SceneObject* model) const;

    void PushToPool(int resID, int maxNum, bool isPKShow);  // at most `maxNum` lie idle; the first call decides
    void PushPortalToPool(int resID);
    void initSkillPool();  // the player's skills, once for each map; again when the skill list was still empty
    void initMonsterSkillPool(int monsterID);
    void PreLoadSkill(int skillID, int transferLv);

    engine::SceneObject* ObjectPoolRoot();
    // A place for what others keep for the time of one map.
    std::unordered_map<int, engine::Value>& MonsterPool() { return m_MonsterPool; }

private:
    using PoolMap = std::map<int, VRN_SceneObjectPool>;
    PoolMap& PoolsOf(bool isPKShow) { return isPKShow ? m_PvpObjectPool : m_ObjectPool; }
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

// Picks what preloads the monsters of the map that is being entered: `CoreEntry::gMonsterPoolMgr()`.
class MonsterLoaderMgr : public engine::Single<MonsterLoaderMgr> {
public:
    static void Describe(engine::Class<MonsterLoaderMgr>& c);
    void InitMonterPool();

    int EnterID = -1;  // the dungeon about to be entered; set by the scripts for one entry
};
