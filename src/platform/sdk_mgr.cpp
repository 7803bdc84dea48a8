/*
 * Passes logout, payment and exit requests to the SDK of the phone's channel and turns game events
 * into progress reports for it. The constructor subscribes to the events, and `Init` later reads
 * the settings that decide whether there is a channel. Until `Init` sets `IsSDK`, `Submit` drops
 * the reports. Calls to the channel go through `Sdk()`, which returns a usable object even without
 * an SDK.
 */
#include "platform/sdk_mgr.h"

#include "assets/update_settings.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/objects/frame.h"
#include "messages/account.h"
#include "platform/event_logger_mgr.h"
#include "platform/qvel_sdk.h"
#include "platform/tracking.h"

SDKMgr::SDKMgr() {
    events_.On(GE_PLAYER_LV, this, &SDKMgr::OnPlayerLevel);
    events_.On(GE_LOGIN_MSG, this, &SDKMgr::OnLogin);
    events_.On(GE_SC_CREATE_ROLE, this, &SDKMgr::OnCreateRole);
    events_.On(GE_PLAYER_DATA_INIT, this, &SDKMgr::OnPlayerData);
    events_.On(GE_AFTER_LOADSCENE, this, &SDKMgr::OnSceneLoaded);
    events_.On(GE_CLEANUP_USER_DATA, this, &SDKMgr::OnCleanup);
}

void SDKMgr::Init(engine::SceneObject* obj) {
    constexpr int kQvel = 15;
    const UpSetting& settings = *UpSetting::Instance();
    IsSDK = settings.GetBoolValue("useThirdPartyLogin");
    mSDKType = IsSDK ? settings.GetIntValue("thirdPartyComponent") : -1;
    // Id 15 is the one case that creates an SDK here. With another id the default functions of
    // `IThirdPartySDK` answer, even while `IsSDK` is true.
    if (mSDKType == kQvel) thirdPartySDK = obj->GetOrAdd<VRN_QvelSDK>();
    if (IsSDK) Sdk().Init(obj->name);
    EventLoggerMgr::Instance()->Init();
    // The game goes on if tracking can't start.
    engine::Guard("VRN_Tracking.init", [] { VRN_Tracking::Instance()->init(); });
}

IThirdPartySDK& SDKMgr::Sdk() {
    static IThirdPartySDK none;
    return thirdPartySDK ? *thirdPartySDK : none;
}

void SDKMgr::Logout() {
    Sdk().Logout();
    EventLoggerMgr::Instance()->Logout();
}

void SDKMgr::Pay(int configID) {
    constexpr float kPause = 1;
    const auto now = static_cast<float>(engine::Clock::Now());
    // With `clickTime` at 10, a request at 10.5 is dropped and leaves `clickTime` alone, while one
    // at 11 passes because the difference is no longer below 1.
    if (now - clickTime < kPause) return;
    clickTime = now;
    Sdk().Pay(configID);
}

void SDKMgr::Exit() {
    // A failed report must not prevent the exit.
    engine::Guard("SDKMgr.Exit", [this] { SetExtData(Submit_Type::ST_EXIT); });
    Sdk().Exit();
}

// ---- reports of the player's progress

// Reports a step to the channel, if there is one. A failure is only logged.
void SDKMgr::Submit(Submit_Type type) {
    if (IsSDK) engine::Guard("SDKMgr.SetExtData", [&] { SetExtData(type); });
}

void SDKMgr::OnLogin(const MsgData_sLogin& login) {
    constexpr int kOk = 0, kRegistered = -1, kTokenExpired = -9;
    if (login.ResultCode == kTokenExpired) Sdk().TokenExpire();
    if (login.ResultCode == kRegistered) Submit(Submit_Type::ST_REGISTER);
    if (login.ResultCode == kOk) Submit(Submit_Type::ST_LOGIN);
}

void SDKMgr::OnCreateRole(const MsgData_sCreateRole& role) {
    if (role.Result == 0) Submit(Submit_Type::ST_CREATE);
}

void SDKMgr::OnSceneLoaded() {
    // Reading and clearing the flag in one step lets only the first scene report, until
    // `OnCleanup` sets it again. A report that fails isn't repeated with the next scene.
    if (std::exchange(bFirstEnter, false)) Submit(Submit_Type::ST_ENTER_SCENE);
}
