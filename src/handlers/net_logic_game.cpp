/*
 * Connects the client to a game server, moves it to another one and back, and reacts to the
 * results. The ways to connect all end in `connectGameCross`, which starts the connection and
 * binds the callbacks. A successful connection then leads to `onConnectedGame`, which binds the
 * message handlers. `IsCrossLinking` marks a move to another server, and `LeaveCross` clears it
 * when the move fails. Two helpers for other files, one for text fields and one for analytics, are
 * at the end.
 */
#include "handlers/net_logic_game.h"

#include "actor/player_data.h"
#include "core/common_setting.h"
#include "core/game_event.h"
#include "core/ui_tips.h"
#include "handlers/front.h"
#include "net/server_list.h"
#include "platform/event_logger_mgr.h"
#include "world/move_msg_hub.h"

// ---- connecting

void NetLogicGame::connectGame(const std::string& host, i32 port) {
    Fire(GE_CONNECTINFO, NetMgr::connectgame);
    LogMgr::ConsoleLog("connectGame...");
    try {
        connectGameCross(host, port);
    } catch (...) {
        ServerList::Instance()->Distrust();  // the host is unknown: the next list may name the right one
        throw;
    }
}

void NetLogicGame::connectGameCross(const std::string& szHost, i32 port) {
    NetMgr& net = *CoreEntry::netMgr();
    net.connect(NetMgr::game, szHost, port);
    net.bindConnect({this, &NetLogicGame::onConnectedGame});
    // Before `onConnectedCloseGame`, which informs the scripts: it must react first to a lost connection.
    net.Reconnect()->BindConnect();
    net.bindConnectClose({this, &NetLogicGame::onConnectedCloseGame});
    net.bindConnectError({this, &NetLogicGame::onConnectedError});
}

void NetLogicGame::ConnectCross(const std::string& szHost, i32 port) {
    LogMgr::ConsoleLog("//跨服连接...");
    // Set before the attempt, because `LeaveCross` does nothing without it when the connection
    // fails.
    IsCrossLinking = true;
    // Comes before `ChangeServer`, which leaves the old server. `connectGameCross` binds the three
    // callbacks again for the new one.
    RemoveConnectCB();
    ChangeServer(szHost, port);
}

void NetLogicGame::ConnectBackByCrossEnd(const std::string& szHost, i32 port) {
    LogMgr::ConsoleLog("//跨服战结束后, 本服重新连接");
    // `IsCrossLinking` keeps its value here. If it is still true and the way back fails,
    // `LeaveCross` treats that like a failed way there.
    ChangeServer(szHost, port);
}

void NetLogicGame::ChangeServer(const std::string& host, i32 port) {
    // The old server is left first, so after an exception there is no connection to fall back on.
    CoreEntry::netMgr()->LeaveServer();
    try {
        connectGameCross(host, port);
    } catch (...) {
        LeaveCross();
        throw;
    }
}

// The other server can't be reached. Ends the change of servers and treats the old connection as lost, so that the
// player can connect again.
void NetLogicGame::LeaveCross() {
    // `std::exchange` clears the flag and returns its old value, so a second call for the same
    // failure does nothing. For the same reason `onConnectedGame` can call this after an ordinary
    // failed connection as well.
    if (std::exchange(IsCrossLinking, false)) CoreEntry::netMgr()->Reconnect()->onConnectedClose();
}

void NetLogicGame::AddConnectCB() {
    NetMgr& net = *CoreEntry::netMgr();
    net.addConnectCB({this, &NetLogicGame::onConnectedGame});
    net.addConnectCloseCB({this, &NetLogicGame::onConnectedCloseGame});
    net.addConnectErrorCB({this, &NetLogicGame::onConnectedError});
}

// Names the same three pairs of object and method as `AddConnectCB`; a callback added there needs
// its counterpart here.
void NetLogicGame::RemoveConnectCB() {
    NetMgr& net = *CoreEntry::netMgr();
    net.removeConnectCB({this, &NetLogicGame::onConnectedGame});
    net.removeConnectCloseCB({this, &NetLogicGame::onConnectedCloseGame});
    net.removeConnectErrorCB({this, &NetLogicGame::onConnectedError});
}

std::string NetLogicGame::GetNowConnectHost() const { return CoreEntry::netMgr()->getSettedHost(); }
i32 NetLogicGame::GetNowConnectPort() const { return CoreEntry::netMgr()->getSettedPort(); }

// ---- results of connecting

void NetLogicGame::onConnectedGame(bool isSuccessfull, const std::shared_ptr<IPEndPoint>&) {
    // Fired for success and failure alike, and before `BindHandlers`, so a listener can't count on
    // the handlers of the new connection yet.
    if (CommonSetting::Instance()->GetBoolValue("OPEN_NEW_RECONNECT"))
        Fire(GE_ConnectedGame, [&](EventParameter& p) { p.objParameter = isSuccessfull; });
    if (!isSuccessfull) {
        ServerList::Instance()->Distrust();
        LogMgr::ConsoleError("connect game server failed!");
        return LeaveCross();
    }
    NetMgr::HeartTick = true;
    VRN_MoveMsgHub::bFly = false;  // a new connection doesn't bring the answer to an earlier teleport request
    BindHandlers();
}

void NetLogicGame::onConnectedCloseGame() {
    LogMgr::ConsoleWarning("connection close! please reconnect!");
    Fire(GE_CONNECT_CLOSE);
}

void NetLogicGame::onConnectedError(i32 errorCode) {
    UITips::ShowTips(engine::Format("onConnectedError:{0}", errorCode));
    // The same event as for a closed connection, but with the error code, so listeners of one get
    // both.
    Fire(GE_CONNECT_CLOSE, errorCode);
}

// ---- helpers for requests

bool NetLogicGame::str2Bytes(std::string_view strInput, std::span<u8> output) {
    // A text that fills the field exactly is accepted, as no terminator is added: 32 bytes fit a
    // field of 32. A shorter text leaves the remaining bytes unchanged.
    if (strInput.size() > output.size()) {
        LogMgr::LogError("协议参数超过长度");
        return false;
    }
    std::ranges::copy(strInput, output.begin());
    return true;
}

// ---- analytics

void ReportPieces(const std::string& event, std::string_view label, std::initializer_list<std::string> pieces) {
    const PlayerData& player = *PlayerData::Instance();
    // The role's id follows the label directly, so the label must end where a number can stand.
    // "Zhuangbei_Dazao : accountId:" with role 7 at level 30 gives "Zhuangbei_Dazao : accountId:7;
    // level:30".
    std::string text = engine::Format("{0}{1};  level:{2}", label, player.RoleID, player.BaseAttr.Level());
    // Nothing is put between the pieces, so callers include separators such as ";  Result:" in
    // them.
    for (const std::string& piece : pieces) text += piece;
    EventLoggerMgr::Instance()->OnEvent(event, text);
}
