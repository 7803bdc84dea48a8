#include "net/reconnect.h"

#include "core/common_setting.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/log_mgr.h"
#include "core/ui_tips.h"
#include "features/growth/tranform_mgr.h"
#include "handlers/net_logic_game.h"
#include "handlers/role_mgr.h"
#include "lua/script_fn.h"
#include "messages/account.h"
#include "navigation/maps/map_mgr.h"
#include "net/manager.h"
#include "net/server_list.h"
#include "script/localize_document.h"
#include "start/game_function.h"
#include "ui/panels/panel_mgr.h"
#include "world/actor_msg_mgr.h"
#include "world/move_msg_hub.h"

namespace {

constexpr const char* kTipDialog = "UICommonTk";
enum Doc { Title = 1, Ok = 2, CannotResume = 1101, Disconnected = 1102, MustLogIn = 1103 };

std::string Text(Doc doc) { return LocalizeDocument::GetDoc(doc); }
std::string DisconnectedText() { return Text(Disconnected) + engine::ToText(VRN_NetReconnect::CloseReason); }
// True when the scripts deal with lost connections. Then no dialog is shown here.
bool NewReconnect() { return CommonSetting::Instance()->GetBoolValue("OPEN_NEW_RECONNECT"); }
MapMgr::MapType CurMapType() { return MapMgr::Instance()->CurMapType(); }

}  // namespace

VRN_NetReconnect::VRN_NetReconnect(NetMgr& net) : netMgr(net) { CloseReason = 0; }

void VRN_NetReconnect::BindConnect() {
    netMgr.bindConnectClose({this, &VRN_NetReconnect::onConnectedClose});
    netMgr.bindConnectError({this, &VRN_NetReconnect::onConnectedError});
}

void VRN_NetReconnect::RegisterNetMsg() {
    netMgr.bind(this, &VRN_NetReconnect::RespReconnect);
    events_.On(GE_BEGIN_LOADSCENE, this, &VRN_NetReconnect::BeginLoadScene);
    events_.On(GE_LOADSCENE_FINISH, this, &VRN_NetReconnect::EndLoadScene);
    awaited.Listen();
    awaited.OnLink();
}

bool VRN_NetReconnect::HasRole() const {
    const bool isChoosing = CurMapType() == MapMgr::Map_Login || CurMapType() == MapMgr::Map_SelectRole;
    return netMgr.IsNetConnectted() && !isChoosing && !awaited.ExpectsLogin() && refusal.empty();
}

// ---- losing the connection

void VRN_NetReconnect::onConnectedClose() {
    ServerList::Instance()->Distrust();  // the server may have moved
    OnLost();
}

void VRN_NetReconnect::onConnectedError(i32 errorCode) {
    if (errorCode == engine::SocketError::kNetworkUnreachable) OnLost();
}

void VRN_NetReconnect::OnLost() {
    if (bReconnect || CurMapType() == MapMgr::Map_Login || CurMapType() == MapMgr::Map_None) return;
    LogMgr::LogError("onConnectedError : StartReconnect");
    StartReconnect();
}

void VRN_NetReconnect::StartReconnect() {
    if (bReconnect) return;
    lostBehindDialog = IsTipsDialogShow();
    if (lostBehindDialog) return;
    bReconnect = true;
    if (NewReconnect())
        SendReconnectEvent();
    else
        Fire(GE_EVENT_NET_RECONNECT_START, EventParameter::Get());
}

void VRN_NetReconnect::Update() {
    awaited.Update();
    const bool connected = netClientThread && netClientThread->IsConnectted();
    if (lostBehindDialog && (connected || !IsTipsDialogShow())) {
        lostBehindDialog = false;
        connected ? ReqReconnect() : OnLost();
    }
    // Shows the refusal again if another panel has hidden the dialog, or if its button did nothing because a map
    // was loading.
    const bool isAsked = refusal.empty() || IsTipsDialogShow() || MapMgr::Instance()->IsLoading;
    if (!isAsked && CurMapType() >= MapMgr::Map_SelectRole) TellRefusal();
    if (!bReconnect) return;
    if (connected) {
        bReconnect = disconnectInLoad = false;
        if (!NewReconnect()) MainPanelMgr::Instance()->HideDialog(kTipDialog);  // it told of the lost connection
        ReqReconnect();
    } else if (isLoadScene) {
        disconnectInLoad = true;
    } else if (!IsTipsDialogShow() && !NetLogicGame::Instance()->IsCrossLinking && !NewReconnect()) {
        UITips::ShowTipSinginDlg(Text(Title), DisconnectedText(), [this] { RequestToLogin(); });
    }
}

void VRN_NetReconnect::EndLoadScene() {
    isLoadScene = false;
    if (!std::exchange(disconnectInLoad, false)) return;
    auto toLogin = [this] { RequestToLogin(); };
    if (NewReconnect())
        SendReconnectEvent();
    else if (!NetLogicGame::Instance()->IsCrossLinking)
        UITips::ShowTipsDialog(Text(Title), DisconnectedText(), Text(Ok), toLogin, "", toLogin);
}

void VRN_NetReconnect::SendReconnectEvent() { Fire(GE_ReconnectEvent, CloseReason); }

bool VRN_NetReconnect::IsTipsDialogShow() const {
    PanelBase* dialog = MainPanelMgr::Instance()->GetDialog(kTipDialog);
    return dialog && dialog->IsShown();
}

// ---- resuming the old login

void VRN_NetReconnect::ReqReconnect() {
    const int mapType = static_cast<u8>(CurMapType());
    if (mapType > MapMgr::Map_CrossServer) return LogMgr::LogError("filtered map state:{0}", mapType);
    Fire(GE_OBJ_CLEAR);
    const RoleMgr& role = *RoleMgr::Instance();
    MsgData_cReconnect request;
    request.Account = role.AccountIDBytes;
    request.Cookie = role.Cookie;
    request.Status = static_cast<i8>(mapType);
    request.ServerID = role.ServerId;
    netMgr.send(request);
    awaited.ExpectResume();
}

void VRN_NetReconnect::RespReconnect(const MsgData_sReconnect& answer) {
    MainPanelMgr::Instance()->HideDialog("UIWaitDialog");
    refusal.clear();
    if (answer.Result <= 3) awaited.Clear();  // any other result isn't an answer
    switch (answer.Result) {
        case 0:
            CoreEntry::gMorphMgr()->OnLoginResumed();
            CoreEntry::gSceneObjMgr()->OnLoginResumed();
            VRN_MoveMsgHub::Instance()->OnLoginResumed();
            if (RoleMgr::Instance()->IsOnWayToMap())
                MapMgr::Instance()->OnLoadFailed();
            else
                UITips::ReconnectSwitchLine();  // does nothing unless the player is on a map of the game
            break;
        case 1:
            refusal = Text(CannotResume);
            break;
        case 2:
            CloseReason = -2;
            refusal = DisconnectedText();
            break;
        case 3:
            refusal = Text(MustLogIn);
            break;
    }
    if (!refusal.empty()) TellRefusal();
}

void VRN_NetReconnect::TellRefusal() {
    UITips::ShowTipsDialog(Text(Title), refusal, Text(Ok), [this] { RequestToLogin(); }, "", {});
}

// ---- back to the login screen

void VRN_NetReconnect::onBtnGotoLogin() {
    // Before the role selection an update may be running. It leads to the login screen by itself.
    if (MapMgr::Instance()->IsLoading || CurMapType() < MapMgr::Map_SelectRole) return;
    if (CoreEntry::gGameMgr()->IsOnWayToLogin()) return;  // the channel reports a logout twice
    RoleMgr::Instance()->IsLogin = false;
    MainPanelMgr& panels = *MainPanelMgr::Instance();
    panels.DestroyPanel("UIVip");
    panels.HideAllDialog();
    panels.HideAllPanel(true);
    panels.Release();
    netMgr.ResetLoginStaus();
    Fire(GE_CLEANUP_USER_DATA);
    CoreEntry::gGameMgr()->GoToLogin();
    bReconnect = lostBehindDialog = isLoadScene = disconnectInLoad = false;
    refusal.clear();
}

void UITips::ReconnectSwitchLine() {
    if (MapMgr::Instance()->CurMapType() <= MapMgr::Map_SelectRole) return;
    ScriptFn<void()>("Common.ReconnectSwitchLine").Try();
}
