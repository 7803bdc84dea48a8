#include "handlers/net_logic_game.h"

#include "core/common_setting.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/log_mgr.h"
#include "core/ui_tips.h"
#include "net/manager.h"

void NetLogicGame::connectGame(const std::string& host, i32 port) {
    Fire(GE_CONNECTINFO, NetMgr::connectgame);
    LogMgr::ConsoleLog("connectGame...");
    NetMgr& net = *CoreEntry::netMgr();
    net.connect(NetMgr::game, host, port);
    net.bindConnect({this, &NetLogicGame::onConnectedGame});
    net.Reconnect()->BindConnect();  // first: it hears of a lost link before the scripts do
    net.bindConnectClose({this, &NetLogicGame::onConnectedCloseGame});
    net.bindConnectError({this, &NetLogicGame::onConnectedError});
}

void NetLogicGame::onConnectedGame(bool isSuccessfull, const std::shared_ptr<IPEndPoint>&) {
    if (CommonSetting::Instance()->GetBoolValue("OPEN_NEW_RECONNECT"))
        Fire(GE_ConnectedGame, [&](EventParameter& p) { p.objParameter = isSuccessfull; });
    if (!isSuccessfull) return LogMgr::ConsoleError("connect game server failed!");
    NetMgr::HeartTick = true;
    CoreEntry::netMgr()->Reconnect()->RegisterNetMsg();
    NOT_BUILT();
}

void NetLogicGame::onConnectedCloseGame() {
    LogMgr::ConsoleWarning("connection close! please reconnect!");
    Fire(GE_CONNECT_CLOSE);
}

void NetLogicGame::onConnectedError(i32 errorCode) {
    UITips::ShowTips(engine::Format("onConnectedError:{0}", errorCode));
    Fire(GE_CONNECT_CLOSE, errorCode);
}
