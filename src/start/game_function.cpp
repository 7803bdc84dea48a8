#include "start/game_function.h"

#include "assets/packet_downloads.h"
#include "assets/update_settings.h"
#include "core/core_entry.h"
#include "core/game_event.h"
#include "core/main_handler.h"
#include "core/ui_tips.h"
#include "engine/interface/shortcut.h"
#include "engine/objects/frame.h"
#include "engine/services/device.h"
#include "navigation/maps/map_mgr.h"
#include "net/manager.h"
#include "platform/sdk_mgr.h"
#include "script/localize_document.h"
#include "ui/panels/panel_mgr.h"

void VRN_GameFunction::OnBegin() {
    events_.On(GE_MSG_END_PAUSE_GAME, this, &VRN_GameFunction::OnMsgEndPauseGame);
    events_.On(GE_THIRDPARTY_LOGOUT, this, &VRN_GameFunction::ConfirmLogout);
    events_.On(GE_THIRDPARTY_EXIT, this, &VRN_GameFunction::OnThirdPartyExit);
    events_.On(GE_SC_LEAVE_GAME, this, &VRN_GameFunction::OnLeaveGame);
    needLoginFromThirdParty = UpSetting::Instance()->GetBoolValue("useThirdPartyLogin");
}

// ---- pause and resume

void VRN_GameFunction::OnPause(bool pause) {
    if (!pause) OnEndPause();
    Fire(GE_GAME_PAUSE, pause ? 1 : 0);
}

void VRN_GameFunction::OnEndPause() {
    if (netMgr && netMgr->IsLogin() && netMgr->Reconnect() && !netMgr->IsNetConnectted())
        netMgr->Reconnect()->ForceToReconnect();
}

void VRN_GameFunction::OnMsgEndPauseGame() { OnEndPause(); }

// ---- logout and exit

void VRN_GameFunction::ConfirmLogout() {
    // Before the scripts start there is no login yet, and the update must not be interrupted.
    if (VRN_FrameHelper::LuaInit) leavesAccount_ = true;
}

// Returns to the login screen after the platform's logout, but not while a map is loading.
void VRN_GameFunction::LeaveAccount() {
    if (!leavesAccount_ || MapMgr::Instance()->IsLoading) return;
    leavesAccount_ = false;
    if (auto* reconnect = CoreEntry::netMgr()->Reconnect()) reconnect->onBtnGotoLogin();
}

void VRN_GameFunction::OnLeaveGame() {
    Fire(GE_CLEANUP_USER_DATA);
    MapMgr::Instance()->EnterRoleSelectScene();
}

void VRN_GameFunction::OnTick() {
    LeaveAccount();
    if (!needLoginFromThirdParty || engine::Device().platform != engine::Platform::Android ||
        !engine::Input::WentDown(engine::Key::Escape) || engine::Presses(engine::Key::Escape))
        return;
    if (SDKMgr::Instance()->ShowExitConfirm())
        AskForExit([] { SDKMgr::Instance()->Exit(); });
    else
        SDKMgr::Instance()->Exit();
}

void VRN_GameFunction::OnThirdPartyExit(EventArg event) {
    auto exit = [] {
        // An error in the platform's code must not prevent the exit.
        engine::Guard("the exit of the phone's channel", [] { SDKMgr::Instance()->Exit(); });
        engine::Quit();
    };
    if (!event) return;
    if (event->intParameter == 1) exit();
    if (event->intParameter == 0) AskForExit(exit);
}

void VRN_GameFunction::AskForExit(void (*exit)()) {
    // The dialog and its texts belong to the scripts. Showing it before they are ready would start them too early.
    if (!VRN_FrameHelper::LuaInit) return exit();
    using Doc = LocalizeDocument;
    UITips::ShowTipsDialog(Doc::GetDoc(1), Doc::GetDoc(1104), Doc::GetDoc(2), exit, Doc::GetDoc(3),
                           [] { MainPanelMgr::Instance()->HideDialog("UICommonTk", true); });
}

void VRN_GameFunction::OnQuit() { VRN_ABHttpMgr::Instance()->SetExit(); }

// ---- VRN_GameActionMgr

void VRN_GameActionMgr::OnTick() {
    if (engine::Input::WentDown(engine::Key::Keypad0)) Fire(GE_INIT_DATA_LOAD, EventParameter::Get());
}

engine::Routine VRN_GameActionMgr::DelayExit() {
    co_await engine::Seconds(0.01);
    MapMgr::Instance()->LeaveGame();
}
