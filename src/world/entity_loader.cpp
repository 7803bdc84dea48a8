// Creates objects in a map that aren't actors: things to gather, portals, traps and camps.
#include "actor/actor_on.h"
#include "actor/kinds/main_player.h"
#include "assets/pools/scene_object_pool_mgr.h"
#include "assets/resource_loader.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/missing_content.h"
#include "engine/services/text.h"
#include "messages/scene.h"
#include "script/config/config_data_mgr.h"
#include "world/actor_loader.h"
#include "world/entity_mgr.h"
#include "world/preload_pool.h"
#include "world/things/collection_object.h"
#include "world/things/portal_object.h"
#include "world/things/trap_camp.h"

using engine::SceneObject;
using engine::Vec3;

namespace {

// Fallback ids: the first goes to `ModelOrDefault` for collections, the second to
// `GetDefaultModelPath` when a trap's own model can't be had.
constexpr int kDefaultCollection = 6, kDefaultTrap = 9;
constexpr int kEnemiesOnly = 4;  // value of "faction_limit": the trap is meant for enemies only

// A template because the messages are separate types that share `PosX`, `PosY` and `Dir`. They
// give no height here, so x and z are converted first and the terrain is then asked for y at that
// point.
template <class Record>
void Place(SceneObject& object, const Record& es) {
    Vec3 position = CommonTools::ServerPosToClient(es.PosX, es.PosY);
    position.y = CommonTools::GetTerrainHeight(position);
    object.node()->SetPosition(position);
    object.node()->SetEulerAngles(CommonTools::ServerDirToClient(es.Dir));
}

// Asks the effect pool first and makes a new object from the path if the pool gives none. The
// result can be null, so `LoadTrap` checks it after each try.
SceneObject* NewTrap(const std::string& path) {
    SceneObject* pooled = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(path);
    return pooled ? pooled : ResLoader::Make(path);
}

}  // namespace

// Returns null, with nothing registered, when the row or a model is missing. The owner is set
// before `AddCollection`, `Change` and `TriggerCreate`, so these already run with complete data.
SceneObject* ActorLoader::LoadCollection(const MsgData_sSceneObjectEnterCollection& es) {
    const LuaTable row = ConfigDataMgr::Instance()->Map().GetCollectionConfig(es.ConfigID);
    if (!row) {
        TellMissingRow("t_collect", es.ConfigID);
        return nullptr;
    }
    const int modelID = row.GetOr<int>("modelId");
    SceneObject* model = ModelOrDefault(modelID, kDefaultCollection, modelID);
    if (!model) return nullptr;
    Place(*model, es);
    model->name = std::to_string(es.Guid);
    ScaleTo(*model, row.GetOr<float>("scale"));

    auto* collection = ActorOn<VRN_CCollectionObject>(*model);
    collection->Init(modelID, es.ConfigID, es.Guid, "");
    collection->m_OwnType = es.OwnType;
    collection->m_OwnID = es.OwnId;
    CoreEntry::gEntityMgr()->AddCollection(collection);
    collection->Change();
    collection->TriggerCreate();
    return model;
}

// A repeated message for a known Guid creates nothing. So null can mean that the portal exists
// already, not just that its row is missing.
SceneObject* ActorLoader::LoadStaticObj(const MsgData_sSceneObjectEnterStaticObj& es) {
    if (CoreEntry::gEntityMgr()->GetPortalByServerID(es.Guid)) return nullptr;
    const LuaTable row = ConfigDataMgr::Instance()->Map().GetPortalConfig(es.ConfigID);
    if (!row) {
        TellMissingRow("t_portal", es.ConfigID);
        return nullptr;
    }
    const int modelID = row.GetOr<int>("modelId");
    SceneObject* model = CreateSceneObject(modelID);
    // Recorded before the fallbacks below overwrite `model`. The portal gets it ahead of `Init`.
    const bool hasModel = model;
    if (!model) model = CoreEntry::gObjPoolMgr()->ObtainObject(VRN_PreloadPoolManager::PortalPoolId, false);
    if (!model) model = engine::NewObject("Portal");
    Place(*model, es);
    model->node()->SetLocalScale({1, 1, 1});

    auto* portal = ActorOn<VRN_CPortalObject>(*model);
    portal->m_IsFromModelPool = hasModel;
    portal->Init(modelID, es.ConfigID, es.Guid, "");
    CoreEntry::gEntityMgr()->AddPortal(portal);
    return model;
}

SceneObject* ActorLoader::LoadTrap(const MsgData_sSceneObjectEnterTrap& es) {
    const LuaTable row = ConfigDataMgr::Instance()->Map().GetTrapConfig(es.ConfigID);
    if (!row) {
        TellMissingRow("t_trap", es.ConfigID);
        return nullptr;
    }
    const CPlayerObject* player = MainPlayer();
    // Without a local player the trap counts as someone else's and uses the "model" column.
    const bool own = player && player->serverID == es.Owner;
    SceneObject* model = NewTrap(row.GetOr<std::string>(own ? "caster" : "model"));
    if (!model) {
        // A missing default path becomes an empty string, which skips the second try and leaves
        // `model` null.
        const std::string other = CommonTools::GetDefaultModelPath(kDefaultTrap).value_or("");
        model = other.empty() ? nullptr : NewTrap(other);
    }
    if (!model) return nullptr;
    Place(*model, es);
    model->node()->SetLocalScale({1, 1, 1});

    // The column is text: "4" hides the trap, while text that isn't a number counts as 0 and
    // leaves it visible.
    const bool hidden = engine::ParseInt(row.GetOr<std::string>("faction_limit")).value_or(0) == kEnemiesOnly;
    if (hidden) CommonTools::SetActiveEx(model, false);
    auto* trap = ActorOn<VRN_CTrapObject>(*model);
    trap->Init(0, es.ConfigID, es.Guid, "");
    // Must follow `Place`, because it passes on the node's final position.
    if (hidden) trap->InitTrap(model, model->node()->position());
    CoreEntry::gEntityMgr()->AddTrap(trap);
    return model;
}

// A camp has no config row, so `Init` gets 0 for both the model and the config id. The y passed in
// is replaced by the terrain height, and `scale` is stored as the effect size rather than applied
// to the node.
SceneObject* ActorLoader::LoadCamp(std::int64_t serverID, Vec3 position, Vec3 scale) {
    SceneObject* object = engine::NewObject("Camp", CoreEntry::gObjPoolMgr()->ObjectPoolRoot()->node());
    position.y = CommonTools::GetTerrainHeight(position);
    object->node()->SetPosition(position);
    auto* camp = object->Add<VRN_CCampObject>();
    camp->Init(0, 0, serverID, "");
    camp->m_EffectSize = scale;
    CoreEntry::gEntityMgr()->AddCamp(camp);
    return object;
}
