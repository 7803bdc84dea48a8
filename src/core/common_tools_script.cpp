#include "actor/player_object.h"
#include "assets/package_cache.h"
#include "assets/update_driver.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/main_handler.h"
#include "engine/device.h"
#include "engine/input.h"
#include "engine/pointer_hits.h"
#include "engine/text.h"
#include "engine/web.h"
#include "lua/script_fn.h"
#include "net/manager.h"
#include "world/actor_object_mgr.h"
#include "world/entity_mgr.h"
#include "world/status_object.h"

// ---- what the scripts decide

void CommonTools::ShowAssetLoadInfo(const std::string& res, bool isScene) {
    static ScriptFn<void(std::string, bool)> show{"Common.ShowAssetLoadInfo"};
    show.Try(res, isScene);
}
int CommonTools::GetDefaultModelId(int actorType, int iParam) {
    static ScriptFn<int(int, int)> get{"Common.GetDefaultModelId"};
    return get.Or(0, actorType, iParam);
}
std::string CommonTools::GetDefaultModelPath(int actorType) {
    static ScriptFn<std::string(int)> get{"Common.GetDefaultModelPath"};
    return get.Or("", actorType);
}
bool CommonTools::CanCollectByNumLimit(std::int64_t collectionServerId) {
    static ScriptFn<bool(std::int64_t)> can{"Common.CanCollectByNumLimit"};
    return can.Or(false, collectionServerId);
}
std::string CommonTools::GetDebugTraceback() {
    static ScriptFn<std::string()> get{"Common.GetDebugTraceback"};
    return get.Or("");
}
std::string CommonTools::GetLuaGameEventName(int eventId) {
    static ScriptFn<std::string(int)> get{"Common.GetLuaGameEventName"};
    return get.Or("", eventId);
}
std::string CommonTools::GetMateName() {
    static ScriptFn<std::string()> get{"Common.GetMateName"};
    return get.Or("");
}

// ---- packages and downloads

bool CommonTools::TemplateIsReady(const std::string& resPath) {
    return ABMgr::Instance()->TemplateIsReady(resPath);
}
std::vector<std::string> CommonTools::GetTemplateUnfinishAssetBundles(const std::string& resPath) {
    return ABMgr::Instance()->GetTemplateUnfinishAssetBundles(resPath);
}
bool CommonTools::SceneIsReady(const std::string& resPath) { return ABMgr::Instance()->SceneIsReady(resPath); }
std::vector<std::string> CommonTools::GetSceneUnfinishAssetBundles(const std::string& resPath) {
    return ABMgr::Instance()->GetSceneUnfinishAssetBundles(resPath);
}
int CommonTools::GetABReadyNum(const std::vector<std::string>& abNames) {
    return ABMgr::Instance()->GetReadyNum(abNames);
}
void CommonTools::TopDownloadAsset(const std::vector<std::string>& abNames) {
    for (const std::string& name : abNames) ABUpdateMgr::Instance()->TopDownloadAsset(name);
}

namespace {
engine::Routine WebText(std::string url, CommonTools::WebTextCallback callback) {
    auto request = engine::WebRequest::Get(url);
    co_await request;
    if (!callback) co_return;
    callback(request->Error().empty() ? std::optional(request->Text()) : std::nullopt);
}
}  // namespace

void CommonTools::ReqWebText(const std::string& url, const WebTextCallback& callback) {
    VRN_FrameHelper::Instance()->Run(WebText(url, callback));
}

// ---- actions of the game

std::vector<std::int64_t> CommonTools::GetCollectID() {
    std::vector<std::int64_t> ids;
    for (const auto& collection : CoreEntry::gEntityMgr()->GetAllCollections())
        if (collection) ids.push_back(collection->serverID);
    return ids;
}

bool CommonTools::RunToCollect(std::int64_t serverId) {
    CEntity* collection = CoreEntry::gEntityMgr()->GetCollectionByServerID(serverId);
    CPlayerObject* player = CoreEntry::gActorMgr()->MainPlayer.Get();
    if (!collection || !player) return false;
    const StateRequest request = NewState(AS_RUN_TO_COLLECT);
    request->EntityObj = collection;
    player->RequestChangeState(request);
    return true;
}

StatusObject* CommonTools::LoadStatus(int configId) {
    auto* status = engine::NewObject("Status" + engine::ToText(configId))->Add<StatusObject>();
    status->Init(configId);
    return status;
}

void CommonTools::SendLuaRequest(int cmd, const LuaTable& table) { CoreEntry::netMgr()->send(cmd, table.Held()); }

bool CommonTools::CheckGuiRaycastObjects() {
    engine::Platform platform = engine::Device().platform;
    if (platform != engine::Platform::Android && platform != engine::Platform::IOS) return engine::OverUi();
    const auto& touches = engine::Input::Touches();
    return !touches.empty() && engine::OverUi(touches.front().finger);
}
