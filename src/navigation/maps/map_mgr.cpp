#include "navigation/maps/map_mgr.h"

#include <cmath>
#include <functional>
#include <optional>

#include "actor/base_tool.h"
#include "actor/kinds/main_player.h"
#include "actor/player_data.h"
#include "assets/package_cache.h"
#include "assets/pools/scene_object_pool_mgr.h"
#include "assets/resource_loader.h"
#include "assets/update_driver.h"
#include "assets/update_settings.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/game_time_mgr.h"
#include "core/log_mgr.h"
#include "core/missing_content.h"
#include "engine/objects/post.h"
#include "engine/services/log.h"
#include "engine/services/text.h"
#include "handlers/role_mgr.h"
#include "messages/scene.h"
#include "navigation/maps/map_types.h"
#include "navigation/maps/scen_load_mgr.h"
#include "navigation/maps/scene_mgr.h"
#include "net/manager.h"
#include "script/config/config_data_mgr.h"
#include "start/game_function.h"
#include "ui/panels/panel_mgr.h"
#include "view/camera/boss_cameras.h"
#include "view/camera/camera_follow.h"

namespace {

LuaTable MapRow(int id) { return ConfigDataMgr::Instance()->Map().GetMapConfig(id); }

// Reads nine numbers: a faction and four corners. Empty when the text isn't a zone.
std::optional<std::vector<int>> ReadZone(const std::string& text) {
    const auto parts = engine::Split(text, ',');
    if (parts.size() != 9 || !engine::ParseInt(parts.front())) return {};
    std::vector<int> numbers;
    for (const auto& part : parts) numbers.push_back(engine::ParseInt(part).value_or(0));
    return numbers;
}

}  // namespace

void MapMgr::Init() {
    m_curMapType = m_lastMapType = Map_None;
    m_curMapConfigType = 0;
    if (std::exchange(listens_, true)) return;
    events_.On(GE_SC_ENTER_SCENE, this, &MapMgr::OnEnterScene);
    events_.On(GE_LOADSCENE_FINISH, this, &MapMgr::OnLoadFinished);
    events_.On(GE_CLEANUP_USER_DATA, this, &MapMgr::OnCleanUp);
    events_.On(GE_SWITCH_STATE_END, this, &MapMgr::OnSwitchStateEnd);
    for (GameEvent ge : {GE_ASSET_DOWNLOAD_COMPLETE, GE_ASSET_DOWNLOAD_ERROR})
        events_.On(ge, this, &MapMgr::OnPacket);
    ABUpdateMgr::contentLost = [] { engine::Post([] { Instance()->UpdateContent(); }); };
}

// Ends the change that is under way, and its routines. A routine may call this itself: it then ends at its next
// wait.
void MapMgr::Begin(MapChange change) {
    entry.Stop();
    jumpEnd.Stop();
    static_cast<MapChange&>(*this) = std::move(change);
}

void MapMgr::ChangeMapType(MapType type) {
    m_lastMapType = m_curMapType;
    m_curMapType = type;
}

int MapMgr::GetMapType(int type) { return map_types::IsCrossServer(type) ? Map_CrossServer : Map_Common; }

// ---- entering a map

void MapMgr::OnEnterScene(const std::shared_ptr<MsgData_sEnterScene>& message) {
    if (IsLoading) return OnNextScene(message);
    next.reset();
    const MsgData_sEnterScene& enter = *message;
    if (!MapRow(enter.MapID))
        return OnMissingMap(
            engine::Format("the server sends the player to map {0}, but t_map has no such row", enter.MapID));
    if (!CheckMap(enter.MapID)) return void(next = message);
    TakePlace(enter);
    EnterMapId = enter.MapID;
    EnterMapUId = enter.MapUID;
    enterType = enter.EnterType;
    crossType = enter.crossType;
    PlayerData::Instance()->SetIsInPortal(false);
    DoEnterScene();
}

void MapMgr::TakePlace(const MsgData_sEnterScene& enter) {
    Line = enter.LineID;
    PlayerInitPos = {float(enter.PosX), float(enter.PosY)};
    PlayerInitDir = {0, float(enter.Dir), 0};
}

// While a map loads, the server may send the player on to another one. Only its last message counts.
void MapMgr::OnNextScene(const std::shared_ptr<MsgData_sEnterScene>& message) {
    if (!IsInMap()) return LogMgr::Log("ignored a message to enter a map: no map is being loaded");
    const bool isOnWayThere = !hasArrived && message->MapUID == EnterMapUId && message->MapID == EnterMapId;
    if (!isOnWayThere) return void(next = message);
    next.reset();
    TakePlace(*message);
}

void MapMgr::OnPlace(std::int64_t id, engine::Vec2 place) {
    if (id != PlayerData::Instance()->RoleID || !std::isfinite(place.x) || !std::isfinite(place.y)) return;
    if (next)
        next->PosX = place.x, next->PosY = place.y;
    else if (!hasArrived)
        PlayerInitPos = place;
}

bool MapMgr::Arrive() {
    hasArrived = true;
    return !next;
}

void MapMgr::OnMissingMap(const std::string& why) {
    engine::LogError(why);
    engine::Guard("version record", [] { ABCommon::Instance()->WriteForceVersion(""); });
    UpdateContent();
}

void MapMgr::OnPacket() {
    if (!next || IsLoading) return;
    const std::string scene = MapRow(next->MapID).GetOr<std::string>("res");
    const auto missing = ABMgr::Instance()->GetSceneUnfinishAssetBundles(scene);
    // Packages that were here before may have been deleted while the player waited.
    for (const std::string& file : missing) ABUpdateMgr::Instance()->TellLost(file);
    MainPanelMgr& panels = *CoreEntry::gMainPanelMgr();
    if (!missing.empty()) {
        // A cutscene or another panel may have hidden the dialog that tells the player what the game waits for.
        if (!panels.IsShow("UIResDownload")) panels.ShowDialog("UIResDownload");
        return;
    }
    panels.HideDialog("UIResDownload");
    OnEnterScene(std::exchange(next, {}));
}

bool MapMgr::CheckMap(int mapID) {
    const LuaTable map = MapRow(mapID);
    if (!map) return true;
    const std::string scene = map.GetOr<std::string>("res");
    if (scene.empty()) {
        TellMissing(engine::Format("t_map names no scene in row {0}", mapID));
        return false;
    }
    if (!ABMgr::Instance()->CheckAssetDownloaded(scene, engine::AssetKind::Scene, true)) return true;
    CoreEntry::gMainPanelMgr()->ShowDialog("UIResDownload");
    return false;
}

void MapMgr::DoEnterScene(int id) {
    if (IsLoading) return;
    EnterMapId = id;
    DoEnterScene();
}

void MapMgr::DoEnterScene() {
    const LuaTable map = MapRow(EnterMapId);
    const std::string scene = map.GetOr<std::string>("res");
    if (map && IsLoading && scene == CurMapRes) return;  // this scene is already being loaded
    BeautyLock = false;
    if (!map) return TellMissingRow("t_map", EnterMapId);
    BeautyLock = !map.GetOr<bool>("can_change");
    EnterMapType = map.GetOr<int>("monsterType");
    m_curMapConfigType = map.GetOr<int>("type");
    ChangeMapType(MapType(GetMapType(m_curMapConfigType)));
    InitPKMode(map);
    CoreEntry::flags.g_CurrentSceneMusic = nullptr;
    VRN_TimeScaleTool::ResetValue();  // the player leaves at normal speed

    const bool isSame = !CurMapRes.empty() && scene == CurMapRes;
    // `next` is kept: a script may enter a map while the server's next one still waits for its packages.
    Begin({.IsLoading = !isSame,
           .IsSwtichMap = !isSame,
           .IsSameMap = isSame,
           .CurMapRes = scene,
           .next = std::move(next)});
    if (isSame) return void(entry = CoreEntry::gBaseTool()->Run(LoadSameScene()));
    if (m_lastMapType == Map_Common || m_lastMapType == Map_CrossServer) {
        CPlayerObject* player = MainPlayer();
        const StateRequest leave = NewState(AS_SWITCH_SCENE);
        leave->bParam = true;
        waitsForLeave = true;
        if (player && static_cast<CActorObject*>(player)->RequestChangeState(leave)) return;
        waitsForLeave = IsSwtichMap = false;
    }
    OnLoadScene();
}

void MapMgr::OnSwitchStateEnd(EventArg event) {
    if (event->intParameter != 1) {
        IsSwtichMap = false;
        return;
    }
    if (std::exchange(waitsForLeave, false)) OnLoadScene();
}

void MapMgr::OnBodyChanged() {
    if (IsSwtichMap && jumpEnd.Done()) jumpEnd = CoreEntry::gBaseTool()->Run(EndJump());
}

engine::Routine MapMgr::EndJump() {
    co_await engine::NextFrame();
    const MapMgr& map = *Instance();
    if (map.IsSwtichMap) Fire(GE_SWITCH_STATE_END, map.waitsForLeave ? 1 : 0);
}

void MapMgr::OnLoadFinished() {
    IsLoading = false;
    if (next && !IsSameMap) entry = CoreEntry::gBaseTool()->Run(EnterNext());
}

// Waits a frame, so that all listeners have handled the end of the last load.
engine::Routine MapMgr::EnterNext() {
    co_await engine::NextFrame();
    MapMgr& map = *Instance();
    if (map.next) map.OnEnterScene(std::exchange(map.next, {}));
}

void MapMgr::OnLoadScene() {
    ABMgr::Instance()->ReleaseAllAssetBundle(false);
    Fire(GE_BEGIN_LOADSCENE);
    VRN_ScenLoadMgr::LoadScene(CurMapRes);
}

// Enters a map that uses the current scene: keeps the scene and creates its objects again, one step in each frame.
engine::Routine MapMgr::LoadSameScene() {
    MapMgr& map = *Instance();
    engine::Camera* camera = CoreEntry::GetMainCamera();
    if (auto* follow = camera ? camera->Get<CameraFollow>() : nullptr) follow->SetTarget(nullptr);
    if (PanelBase* fade = CoreEntry::gMainPanelMgr()->Open("UIWeiManEffect")) {
        fade->object()->SetActive(false);  // restarts its effect
        fade->object()->SetActive(true);
    }
    co_await engine::Seconds(1.5);

    const int id = map.GetCurSceneID();
    const std::function<void()> steps[] = {
        [&] { map.IsLoading = true, VRN_CameraBossProcess::EndFight(), Fire(GE_OBJ_CLEAR); },
        [] { Fire(GE_BEGIN_LOADSCENE), CoreEntry::gMainPanelMgr()->Release(); },
        [] { Fire(GE_OBJ_CLEAR_ALL); },
        [] { CoreEntry::gGameObjPoolMgr()->Release(); },
        [&] { CoreEntry::gSceneMgr()->LoadSceneObjects(id); },
        [&] { Fire(GE_AFTER_LOADSCENE, id); },
        [] { Fire(GE_INIT_DATA_LOAD, EventParameter::Get()); },
        [] { CoreEntry::gMainPanelMgr()->Init(); },
        [&] { Fire(GE_FRIST_UI_LOADED), map.IsLoading = false; },
    };
    for (const auto& step : steps) {
        step();
        co_await engine::NextFrame();
    }
    if (map.next) map.OnEnterScene(std::exchange(map.next, {}));
}

void MapMgr::OnLoadFailed() {
    Begin({});
    CoreEntry::netMgr()->Reconnect()->RequestToLogin();
}

void MapMgr::UpdateContent() {
    if (ABMgr::IsTestMode()) return OnLoadFailed();  // in test mode there is nothing to download
    if (std::exchange(updates_, true)) return;
    Begin({});
    if (m_curMapType == Map_Login || m_curMapType == Map_None)
        CoreEntry::gGameMgr()->GoToLogin();
    else
        CoreEntry::netMgr()->Reconnect()->RequestToLogin();
}

void MapMgr::LeaveGame() { updates_ ? EnterUpdateScene() : EnterLoginScene(); }

void MapMgr::OnCleanUp() { Begin({}); }

// ---- who may be attacked, and where

void MapMgr::InitPKMode(const LuaTable& map) {
    m_IsPKShow = map.GetOr<bool>("show_pvp");
    if (const auto modes = map.GetOr<std::string>("can_changePK"); !modes.empty()) {
        m_PKModes.clear();
        for (const auto& mode : engine::Split(modes, ',')) m_PKModes.push_back(engine::ParseInt(mode).value_or(0));
    }
    m_IsPKMode = std::any_of(m_PKModes.begin(), m_PKModes.end(), [](int mode) { return mode != 0; });
}

bool MapMgr::IsInSafeArea(int faction, engine::Vec3 position) const {
    const std::string areas = MapRow(EnterMapId).GetOr<std::string>("safearea");
    if (areas.empty()) return false;
    for (const auto& text : engine::Split(areas, '#')) {
        const auto zone = ReadZone(text);
        if (!zone || ((*zone)[0] != 0 && (*zone)[0] != faction)) continue;
        const auto corner = [&](int i) { return engine::Vec2((*zone)[2 * i - 1], (*zone)[2 * i]); };
        const engine::Vec2 a = corner(1) - corner(2), b = corner(3) - corner(2);
        const engine::Vec2 p = engine::Vec2{position.x, position.z} - corner(2);
        const float alongA = glm::dot(p, a), alongB = glm::dot(p, b);
        if (0 < alongA && alongA < glm::dot(a, a) && 0 < alongB && alongB < glm::dot(b, b)) return true;
    }
    return false;
}

// ---- scenes without a map

// Closes the connection, because a message from the server could lead out of the update. Removes all panels, such
// as that of the login: they outlive their scene and would cover the progress of the update.
void MapMgr::EnterUpdateScene() {
    updates_ = true;
    if (CoreEntry::gMainPanelMgr()) CoreEntry::gMainPanelMgr()->Release();
    LeaveMaps(Map_None);
    if (const auto net = CoreEntry::netMgr(); net && net->IsNetConnectted()) net->forceClose();
    CoreEntry::gResLoader()->LoadLevel("VRN_SceneAssets", 8);
}

void MapMgr::EnterInitScene() {
    Begin({});
    updates_ = false;
    CoreEntry::flags.g_CurrentSceneMusic = nullptr;
    RoleMgr::Instance()->RecordLevel(1);
    CoreEntry::gResLoader()->LoadLevel("Scene/allMap/ui/VRN_SceneLua", 8);
}

// Cancels any change of maps that is under way.
void MapMgr::LeaveMaps(MapType to) {
    if (auto* field = engine::InputField::Edited()) field->EndEdit();  // the chat keeps its entry on maps
    Begin({.IsLoading = true});
    if (CoreEntry::gSceneMgr()) CoreEntry::gSceneMgr()->StopLoading();
    CoreEntry::flags.g_CurrentSceneMusic = nullptr;
    m_curMapConfigType = 0;
    ChangeMapType(to);
}

void MapMgr::EnterLoginScene() {
    CoreEntry::CoreInit();
    RoleMgr::Instance()->IsLogin = false;
    LeaveMaps(Map_Login);
    Fire(GE_BEGIN_LOADSCENE_LOGIN);
    MainPanelMgr::gotoPanel("LoginPanel");
    CoreEntry::gResLoader()->LoadLevel("Scene/allMap/ui/VRN_SceneLogin", 8);
    EnterType = 0;
    FirstLoad = true;
}

void MapMgr::EnterRoleSelectScene() {
    // On a slow network players ask twice to leave the game, and the second answer finds them choosing a role.
    if (IsLoading || m_curMapType == Map_SelectRole) return;
    LeaveMaps(Map_SelectRole);
    Fire(GE_BEGIN_LOADSCENE_CREATE_ROLE);
    MainPanelMgr::gotoPanel("UIRoleSelect");
    CoreEntry::gResLoader()->LoadLevel("Scene/allMap/ui/VRN_SceneRole", 8);
    EnterType = 0;
    FirstLoad = true;
}
