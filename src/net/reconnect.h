#pragma once
#include <memory>
#include <string>

#include "core/event_mgr.h"
#include "engine/objects/ref.h"
#include "messages/field_codec.h"
#include "net/awaited.h"

class NetClientThread;
class NetMgr;
struct MsgData_sReconnect;

// Notices that the game connection is lost and tells the scripts, which connect again. Once a connection stands it
// asks the server to go on with the old login. Refused, or when the player wants it, it leads back to the login
// screen. What it does to the game stands in handlers/reconnect.cpp.
class VRN_NetReconnect : public engine::Object {
public:
    explicit VRN_NetReconnect(NetMgr& net);  // may still be under construction

    // Why the link was lost: the server's reason, -1 for missing heartbeats, -2 when the login can't go on, or
    // what the server sent was no message.
    static inline i32 CloseReason = 0;
    static constexpr i32 Unreadable = -3;
    NetClientThread* netClientThread = nullptr;
    Awaited awaited{*this};

    void BindConnect();     // after each connect request
    void RegisterNetMsg();  // on each connection
    void Update();          // each network tick

    void onConnectedClose();
    void onConnectedError(i32 errorCode);
    void StartReconnect();
    void ReqReconnect();
    void RespReconnect(const MsgData_sReconnect& answer);
    void SendReconnectEvent();
    bool IsTipsDialogShow() const;

    void RequestToLogin() { onBtnGotoLogin(); }
    void ForceToReconnect() { RequestToLogin(); }
    void onBtnGotoLogin();

private:
    void OnLost();
    void BeginLoadScene() { isLoadScene = true; }
    void EndLoadScene();
    void TellRefusal();

    NetMgr& netMgr;
    bool bReconnect = false;        // under way
    bool lostBehindDialog = false;  // noticed while a dialog was open: starts when that is gone
    bool isLoadScene = false;
    bool disconnectInLoad = false;
    std::string refusal;  // why the old login can't go on: the player is told until he goes back to the login
    Listeners events_;
};
