#include "assets/pools/preload_pool.h"

#include <algorithm>

#include "assets/pools/scene_object_pool_mgr.h"
#include "assets/resource_loader.h"
#include "combat/skill_base.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "engine/text.h"
#include "features/tranform_mgr.h"
#include "handlers/player_data.h"
#include "navigation/map_mgr.h"
#include "script/gamedb/game_db_mgr.h"
#include "script/script_fn.h"

using engine::SceneObject;

namespace {

constexpr int kMaxIdle = 20;

// A row of the scripts' tables; a null handle when there is none.
LuaTable Row(const char* getter, int id) {
    return ScriptFn<LuaTable(int)>(getter, Bind::EachCall).Or(LuaTable(), id);
}
constexpr const char* kMonster = "ConfigData.DungeonConfig.GetMonsterCfg";
constexpr const char* kNpc = "ConfigData.NpcConfig.GetNPCCfg";
constexpr const char* kCollection = "ConfigData.TaskConfig.GetCollectCfg";
constexpr const char* kPortal = "ConfigData.CommonConfig.GetPortalCfg";
constexpr const char* kModel = "ConfigData.RoleConfig.GetModel";
constexpr const char* kMap = "ConfigData.LoginConfig.GetMapCfg";
constexpr const char* kMonsterSkill = "ConfigData.SkillConfig.GetMonsterSkillTable";

// The ids of a comma list; none for an empty text.
template <class Add>
void EachId(const std::string& text, Add add) {
    if (text.empty()) return;
    for (const std::string& part : engine::Split(text, ',')) add(engine::ParseInt(part));
}

}  // namespace

SceneObject* VRN_PreloadPoolManager::ObjectPoolRoot() {
    if (!m_ObjectPoolRoot) m_ObjectPoolRoot = engine::NewObject("ObjectPoolRoot");
    return m_ObjectPoolRoot.Get();
}

void VRN_PreloadPoolManager::initObjectPool() {
    m_ObjectPool.clear();
    m_PvpObjectPool.clear();

    PreloadSceneObjects();
    if (int look = PlayerData::Instance()->GetDressModelID()) PushToPool(look, kMaxIdle, false);
    m_skillPoolInit = false;
    initSkillPool();
    for (const char* effect : {"Effect/skill/buff/fx_buff_shengji", "Effect/ui/uf_chibang_vfx", "Effect/ui/uf_zhanli",
                               "Effect/ui/uf_wanchengrenwu", "Effect/zuoqi/Mount_vfx"})
        WarmUp(effect);
    CoreEntry::gMorphMgr()->PreLoad();
    CoreEntry::gMonsterPoolMgr()->InitMonterPool();
}

void VRN_PreloadPoolManager::PreloadSceneObjects() {
    const auto* sets = CoreEntry::gGameDBMgr()->GetEnityConfigInfo(MapMgr::Instance()->EnterMapId);
    if (!sets) return;
    for (const auto& set : *sets)
        for (const auto& entity : set->entityList) {
            const int id = entity->configID;
            switch (set->type) {
                case ECT_PORTAL: PreloadPortal(id); break;
                case ECT_MONSTER: PushToPool(Row(kMonster, id).GetOr<int>("modelId"), kMaxIdle, false); break;
                case ECT_NPC: PushToPool(Row(kNpc, id).GetOr<int>("look"), kMaxIdle, false); break;
                case ECT_COLLECTION: PushToPool(Row(kCollection, id).GetOr<int>("modelId"), kMaxIdle, false); break;
                default: break;
            }
        }
}

void VRN_PreloadPoolManager::PreloadPortal(int configID) {
    LuaTable portal = Row(kPortal, configID);
    if (!portal) return;
    PushPortalToPool(configID);
    WarmUp(portal.GetOr<std::string>("pfx"));
}

// Taken and given back at once, so that the first one in play costs no copying.
void VRN_PreloadPoolManager::WarmUp(const std::string& effect) {
    if (SceneObject* made = CoreEntry::gGameObjPoolMgr()->Instantiate(effect)) CoreEntry::gGameObjPoolMgr()->Destroy(made);
}

SceneObject* VRN_PreloadPoolManager::ObtainObject(int iResid, bool isSimple) {
    PoolMap& pools = PoolsOf(isSimple);
    auto pool = pools.find(iResid);
    return pool != pools.end() ? pool->second.ObtainTemplateInstance() : nullptr;
}

void VRN_PreloadPoolManager::VRN_RecycleObject(int iResid, SceneObject* obj, bool isSimple) {
    PoolMap& pools = PoolsOf(isSimple);
    auto pool = pools.find(iResid);
    if (pool != pools.end())
        pool->second.RecycleTemplateInstance(obj);
    else
        engine::Destroy(obj);
}

void VRN_PreloadPoolManager::PushToPool(int resID, int maxNum, bool isPKShow) {
    PoolMap& pools = PoolsOf(isPKShow);
    if (pools.contains(resID)) return;
    LuaTable model = Row(kModel, resID);
    if (!model) return;
    std::string path = model.GetOr<std::string>("skl");
    if (isPKShow) path = CommonTools::AddPvpPostfix(path);
    if (auto source = CoreEntry::gResLoader()->LoadResource(path))
        pools.try_emplace(resID, source, ObjectPoolRoot(), 1, 1, maxNum);
}

void VRN_PreloadPoolManager::PushPortalToPool(int) {
    if (m_ObjectPool.contains(PortalPoolId)) return;
    SceneObject* portal = engine::NewObject("Portal", ObjectPoolRoot()->node());
    m_ObjectPool.try_emplace(PortalPoolId, portal, ObjectPoolRoot(), 1, 1, 5);
}

void VRN_PreloadPoolManager::initSkillPool() {
    if (m_skillPoolInit) return;
    PlayerData& player = *PlayerData::Instance();
    const std::map<int, int> skills = player.SkillData.Skills;
    m_skillPoolInit = !skills.empty();
    for (const auto& [group, skillID] : skills) PreLoadSkill(skillID, player.BaseAttr.TransferLevel());
}

void VRN_PreloadPoolManager::initMonsterSkillPool(int monsterID) {
    LuaTable monster = Row(kMonster, monsterID);
    if (!monster) return;
    std::vector<int> skills{monster.GetOr<int>("default_skill_id")};
    auto add = [&](int id) {
        if (std::find(skills.begin(), skills.end(), id) == skills.end()) skills.push_back(id);
    };
    EachId(monster.GetOr<std::string>("skill_id"), [&](std::optional<int> id) { add(id.value_or(0)); });
    EachId(monster.GetOr<std::string>("condition_skills"), [&](std::optional<int> condition) {
        LuaTable row = Row(kMonsterSkill, condition.value_or(0));
        EachId(row.GetOr<std::string>("skill_id"), [&](std::optional<int> id) {
            if (id) add(*id);
        });
    });
    for (int skill : skills) PreLoadSkill(skill, 0);
}

void VRN_PreloadPoolManager::PreLoadSkill(int skillID, int transferLv) {
    SceneObject* made = CoreEntry::gGameObjPoolMgr()->InstantiateSkillBase("Skill/SkillBase");
    auto* skill = made ? made->Get<VRN_SkillBase>() : nullptr;
    if (!skill) return CoreEntry::gGameObjPoolMgr()->Destroy(made);
    skill->Preload(nullptr, skillID, transferLv);
    StateParameter death;
    death.state = AS_DEATH;
    death.skillID = skillID;
    skill->BreakSkill(death);
}

void MonsterLoaderMgr::InitMonterPool() {
    LuaTable map = Row(kMap, MapMgr::Instance()->EnterMapId);
    const int id = std::exchange(EnterID, -1);
    const auto kind = SceneMonsterType(map.GetOr<int>("monsterType"));
    if (kind < MONSTER_TYPE_FLOOR_PET || kind > MONSTER_TYPE_HERO_CELL) return;
    mFubenPreloader.Init(kind, id);
    mFubenPreloader.Preload();
}
