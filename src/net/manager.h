#pragma once
#include <memory>

#include "engine/log.h"
#include "engine/object.h"

// Brings a lost connection back.
class VRN_NetReconnect : public engine::Object {
public:
    void ForceToReconnect() { NOT_BUILT(); }
    void onBtnGotoLogin() { NOT_BUILT(); }
};

// The connection to the game server, `CoreEntry::netMgr()`.
class NetMgr : public engine::Component {
public:
    bool IsLogin() const { return false; }  // on the game page
    bool IsNetConnectted() const { return false; }
    VRN_NetReconnect* Reconnect() const { return nullptr; }
    // The table's own "Pack" writes the message's body; null sends the id alone.
    void send(int /*cmd*/, const std::shared_ptr<engine::ScriptTable>& /*table*/) { NOT_BUILT(); }
};
