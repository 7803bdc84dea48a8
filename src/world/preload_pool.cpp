#include "world/preload_pool.h"

#include <algorithm>

#include "actor/player_data.h"
#include "assets/pools/scene_object_pool_mgr.h"
#include "assets/resource_loader.h"
#include "combat/effect_components.h"
#include "combat/skill_base.h"
#include "combat/skill_data.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/missing_content.h"
#include "engine/objects/frame.h"
#include "engine/services/text.h"
#include "features/growth/tranform_mgr.h"
#include "navigation/maps/map_files.h"
#include "navigation/maps/map_mgr.h"
#include "navigation/maps/monster_loader.h"
#include "script/config/config_data_mgr.h"

using engine::SceneObject;

namespace {

constexpr int kMaxIdle = 20;

// Calls `add` with each id of a comma-separated list. An empty text has no ids.
template <class Add>
void EachId(const std::string& text, Add add) {
    if (text.empty()) return;
    for (const std::string& part : engine::Split(text, ',')) add(engine::ParseInt(part));
}

// Runs one step of the preloading. An error is only logged: the map works without preloaded objects.
template <class F>
void Ahead(F&& load) {
    engine::Guard("preloading the map", load);
}

}  // namespace

SceneObject* VRN_PreloadPoolManager::ObjectPoolRoot() {
    if (!m_ObjectPoolRoot) {
        // The models were deleted together with the last scene.
        m_ObjectPool.clear();
        m_PvpObjectPool.clear();
        m_Lent.clear();
        m_ObjectPoolRoot = engine::NewObject("ObjectPoolRoot");
    }
    return m_ObjectPoolRoot.Get();
}

VRN_PreloadPoolManager::PoolMap& VRN_PreloadPoolManager::PoolsOf(bool isPKShow) {
    ObjectPoolRoot();  // empties the pools of the last scene
    return isPKShow ? m_PvpObjectPool : m_ObjectPool;
}

void VRN_PreloadPoolManager::initObjectPool() {
    m_MonsterPool.clear();
    PreloadSceneObjects();
    Ahead([&] {
        if (int look = PlayerData::Instance()->GetDressModelID()) PushToPool(look, kMaxIdle, false);
    });
    m_skillPoolInit = false;
    Ahead([&] { initSkillPool(); });
    for (const char* effect : {"Effect/skill/buff/fx_buff_shengji", "Effect/ui/uf_chibang_vfx",
                               "Effect/ui/uf_zhanli", "Effect/ui/uf_wanchengrenwu", "Effect/zuoqi/Mount_vfx"})
        Ahead([&] { WarmUp(effect); });
    Ahead([] { CoreEntry::gMorphMgr()->PreLoad(); });
    Ahead([] { CoreEntry::gMonsterPoolMgr()->InitMonterPool(); });
}

void VRN_PreloadPoolManager::PreloadSceneObjects() {
    const auto* sets = MapEntities(MapMgr::Instance()->EnterMapId);
    if (!sets) return;
    for (const auto& set : *sets)
        for (const auto& entity : set->entityList) Ahead([&] { PreloadEntity(set->type, entity->configID); });
}

void VRN_PreloadPoolManager::PreloadEntity(int type, int id) {
    auto& config = *ConfigDataMgr::Instance();
    auto push = [&](const LuaTable& row, const char* model) {
        PushToPool(row.GetOr<int>(model), kMaxIdle, false);
    };
    if (type == ECT_PORTAL) PreloadPortal(id);
    if (type == ECT_MONSTER) push(config.Actor().GetMonsterConfig(id), "modelId");
    if (type == ECT_NPC) push(config.Actor().GetNPCConfig(id), "look");
    if (type == ECT_COLLECTION) push(config.Map().GetCollectionConfig(id), "modelId");
}

void VRN_PreloadPoolManager::PreloadPortal(int configID) {
    auto& tables = ConfigDataMgr::Instance()->Map();
    LuaTable portal = tables.GetPortalConfig(configID);
    if (!portal) return;
    if (const int target = portal.GetOr<int>("targetMap"); target && !tables.GetMapConfig(target))
        TellMissing(engine::Format("t_map has no row {0}, to which the portal {1} leads", target, configID));
    PushPortalToPool(configID);
    WarmUp(portal.GetOr<std::string>("pfx"));
}

// Creates an effect and returns it to its pool at once, so that its first use during play is fast.
void VRN_PreloadPoolManager::WarmUp(const std::string& effect) {
    if (SceneObject* made = CoreEntry::gGameObjPoolMgr()->Instantiate(effect))
        CoreEntry::gGameObjPoolMgr()->Destroy(made);
}

SceneObject* VRN_PreloadPoolManager::ObtainObject(int iResid, bool isSimple) {
    PoolMap& pools = PoolsOf(isSimple);
    auto pool = pools.find(iResid);
    return pool != pools.end() ? pool->second.ObtainTemplateInstance() : nullptr;
}

void VRN_PreloadPoolManager::VRN_RecycleObject(int iResid, SceneObject* obj, bool isSimple) {
    std::erase_if(m_Lent, [&](const auto& lent) {
        if (lent.first.Get() == obj) iResid = lent.second;
        return !lent.first || lent.first.Get() == obj;
    });
    // Parts that other effects have attached to the model return to these effects, and effects to their own pool.
    LentParts::TakeBackFrom(*obj);
    obj->node()->EachBelow([](engine::Node& part) { CoreEntry::gGameObjPoolMgr()->Destroy(part.Owner()); });
    obj->node()->SetParent(ObjectPoolRoot()->node());  // or it would be destroyed with the actor that wore it
    PoolMap& pools = PoolsOf(isSimple);
    auto pool = pools.find(iResid);
    if (pool == pools.end() || !pool->second.RecycleTemplateInstance(obj)) engine::Destroy(obj);
}

int VRN_PreloadPoolManager::StandInID(const SceneObject* model) const {
    const auto lent = std::ranges::find_if(m_Lent, [&](const auto& entry) { return entry.first.Get() == model; });
    return lent != m_Lent.end() ? lent->second : 0;
}

void VRN_PreloadPoolManager::PushToPool(int resID, int maxNum, bool isPKShow) {
    PoolMap& pools = PoolsOf(isPKShow);
    if (pools.contains(resID)) return;
    LuaTable model = ConfigDataMgr::Instance()->Common().GetModelConfig(resID);
    if (!model) return;
    std::string path = model.GetOr<std::string>("skl");
    if (isPKShow) path = CommonTools::AddPvpPostfix(path);
    if (auto source = CoreEntry::gResLoader()->LoadResource(path))
        pools.try_emplace(resID, source, ObjectPoolRoot(), 1, 1, maxNum);
    else if (ABMgr::Instance()->CheckAssetDownloaded<engine::Template>(path))
        TellMissing(engine::Format("the file {0} isn't downloaded yet", path));
    else
        TellMissing(engine::Format("the file {0}, named in row {1} of t_model, does not exist", path, resID));
}

void VRN_PreloadPoolManager::PushPortalToPool(int) {
    PoolMap& pools = PoolsOf(false);
    if (pools.contains(PortalPoolId)) return;
    SceneObject* portal = engine::NewObject("Portal", ObjectPoolRoot()->node());
    pools.try_emplace(PortalPoolId, portal, ObjectPoolRoot(), 1, 1, 5);
}

void VRN_PreloadPoolManager::initSkillPool() {
    if (m_skillPoolInit) return;
    PlayerData& player = *PlayerData::Instance();
    const auto skills = player.SkillData().Skills;
    m_skillPoolInit = !skills.empty();
    for (const auto& [group, skillID] : skills) PreLoadSkill(skillID, player.BaseAttr.TransferLevel);
}

void VRN_PreloadPoolManager::initMonsterSkillPool(int monsterID) {
    auto& config = *ConfigDataMgr::Instance();
    LuaTable monster = config.Actor().GetMonsterConfig(monsterID);
    if (!monster) return;
    std::vector<int> skills{monster.GetOr<int>("default_skill_id")};
    auto add = [&](int id) {
        if (std::find(skills.begin(), skills.end(), id) == skills.end()) skills.push_back(id);
    };
    EachId(monster.GetOr<std::string>("skill_id"), [&](std::optional<int> id) { add(id.value_or(0)); });
    EachId(monster.GetOr<std::string>("condition_skills"), [&](std::optional<int> condition) {
        LuaTable row = config.Skill().GetMonsterSkillConfig(condition.value_or(0));
        EachId(row.GetOr<std::string>("skill_id"), [&](std::optional<int> id) {
            if (id) add(*id);
        });
    });
    for (int skill : skills) PreLoadSkill(skill, 0);
}

void VRN_PreloadPoolManager::PreLoadSkill(int skillID, int transferLv) {
    SceneObject* made = CoreEntry::gGameObjPoolMgr()->InstantiateSkillBase("Skill/SkillBase");
    auto* skill = made ? made->Get<VRN_SkillBase>() : nullptr;
    if (!skill) return void(CoreEntry::gGameObjPoolMgr()->Destroy(made));
    skill->Preload(nullptr, skillID, transferLv);
    skill->BreakSkill(NewState(AS_DEATH, skillID));
}

void MonsterLoaderMgr::InitMonterPool() {
    LuaTable map = ConfigDataMgr::Instance()->Map().GetMapConfig(MapMgr::Instance()->EnterMapId);
    const int id = std::exchange(EnterID, -1);
    VRN_FubenMonsterLoader::Preload(SceneMonsterType(map.GetOr<int>("monsterType")), id);
}
