#include "start/lua_stages.h"

#include <utility>

#include "actor/player_data.h"
#include "actor/role_data.h"
#include "core/main_handler.h"
#include "engine/objects/frame.h"
#include "engine/services/log.h"
#include "handlers/role_mgr.h"
#include "navigation/maps/map_mgr.h"
#include "script/config/config_data_mgr.h"
#include "script/lua_mgr.h"
#include "ui/panels/panel_mgr.h"
#include "view/effects/setting_mgr.h"

void ScriptStage::Bind() {
    m_LuaInitCall.Forget();
    m_LuaGetInitProCall.Forget();
    ScriptGlobals();  // the first call starts the Lua environment
    engine::Guard("Lua/main", [] { LuaMgr::Begin(); });
    ShowProgress(0);
}

engine::Routine ScriptStage::InitProcess() {
    constexpr double kGap = 0.05;  // seconds of work per frame
    double time = 0;
    double lastTime = engine::Clock::RealTime();
    for (;;) {
        bool isReady = false;
        if (!engine::Guard("starting the scripts", [&] { isReady = m_LuaInitCall(); })) co_return InitFailed();
        if (isReady) break;
        double now = engine::Clock::RealTime();
        time += now - lastTime;
        lastTime = now;
        if (time <= kGap) continue;
        time = 0;
        engine::Guard("the progress bar", [&] { ShowProgress(m_LuaGetInitProCall()); });
        co_await engine::NextFrame();
    }
    m_LuaInitCall.Forget();
    m_LuaGetInitProCall.Forget();
    co_await engine::NextFrame();
    ShowProgress(1);
    co_await engine::NextFrame();
    InitEnd();
}

void VRN_UILuaInit::SetProgress(float v) {
    float x = ProgresXStart + (ProgresXEnd - ProgresXStart) * engine::Clamp01(v);
    if (Progress) Progress->SetSize({x, 14});
    if (Thumber) Thumber->SetAnchoredPosition({x, 20});
}

void VRN_UILuaEnter::SetProgress(float v) {
    float width = m_MaxProgress * v;
    if (m_Fill) m_Fill->SetSize({width, m_Fill->size().y});
    if (m_Thumb) m_Thumb->SetAnchoredPosition({width, m_Thumb->anchoredPosition().y});
}

void LuaInit::ShowProgress(float progress) {
    if (InitUI) InitUI->SetProgress(progress);
}
void LuaInit::InitStart() { Bind(); }
void LuaInit::InitFailed() { Run(LookAgain()); }
void LuaInit::OnBegin() {
    InitStart();
    Run(InitProcess());
}

// Restarts the update when there are no scripts, or when they can't start. A corrected version may be published by
// then.
engine::Routine LuaInit::LookAgain() {
    engine::LogError("The game can't start without its scripts. The update starts again in 5 seconds");
    co_await engine::Seconds(5);
    MapMgr::Instance()->EnterUpdateScene();
}

void LuaInit::InitEnd() {
    ConfigDataMgr::Instance()->Forget();
    // The scripts take over from here if they show an opening video.
    const bool showsVideo = m_PlayVideoAtBeginningGameCall &&
                            engine::Guard("the opening video", [this] { m_PlayVideoAtBeginningGameCall(); });
    if (!showsVideo) {
        MainPanelMgr::Instance()->Release();
        SettingMgr::Instance()->SetScreenResolution();
        MapMgr::Instance()->EnterLoginScene();
    }
    VRN_FrameHelper::Instance()->LuaInit = true;  // from now on the scripts are updated in each frame
}

void LuaEnter::ShowProgress(float progress) {
    if (EnterUI) EnterUI->SetProgress(progress * m_Param);
}

void LuaEnter::DoLoad() {
    m_Running.Stop();
    if (m_RoleID != RoleMgr::Instance()->RoleID) m_RoleID = m_RoleID ? -1 : RoleMgr::Instance()->RoleID;
    PlayerData::Instance()->ForgetLastRole();  // first: the scripts may fill the models for the new role
    Bind();
    m_Running = Run(InitProcess());
}

void LuaEnter::InitEnd() {
    // While the bar grows, the player may choose another role.
    const std::int64_t prepared = std::exchange(m_RoleID, 0);
    if (prepared && prepared != RoleMgr::Instance()->RoleID) return DoLoad();
    LuaMgr::SetIsLuaInit(true);
    RoleData::Instance()->RegisterNetMsg();
    PlayerData::Instance()->RegisterNetMsg();
    RoleMgr::Instance()->EnterGame();
}
