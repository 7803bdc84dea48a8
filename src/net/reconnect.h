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

// Handles the loss of the game connection. It fires an event and waits until the scripts have connected again.
// Then it asks the server to resume the old login. If the server refuses, or the player wants it, the client
// returns to the login screen. The functions are in handlers/reconnect.cpp, because they need classes of higher
// layers.
class VRN_NetReconnect : public engine::Object {
public:
    explicit VRN_NetReconnect(NetMgr& net);  // `net` may still be under construction

    // Why the connection was lost: the reason that the server gave, -1 when sending failed or heartbeats were
    // missing, -2 when the server refused to resume the login (result 2), or `Unreadable` when it sent invalid
    // data.
    static inline i32 CloseReason = 0;
    static constexpr i32 Unreadable = -3;
    NetClientThread* netClientThread = nullptr;
    Awaited awaited{*this};

    void BindConnect();     // call it after each request to connect
    void RegisterNetMsg();  // call it for each connection
    void Update();          // called in each network tick

    // True while the server knows which role plays: not during the login, and after a lost connection not before
    // the login is resumed.
    bool HasRole() const;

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
    bool bReconnect = false;        // a reconnection is under way
    bool lostBehindDialog = false;  // lost while a dialog was open: reconnecting starts when it closes
    bool isLoadScene = false;
    bool disconnectInLoad = false;
    // Why the server doesn't resume the login. Shown until the player returns to the login screen.
    std::string refusal;
    Listeners events_;
};
