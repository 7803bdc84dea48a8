#pragma once
#include <atomic>
#include <fstream>

#include "core/common_setting.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "engine/objects/class.h"
#include "engine/services/assets.h"
#include "kit/client.h"
#include "kit/wait.h"
#include "net/manager.h"
#include "sample_servers/game_server.h"
#include "script/lua_mgr.h"

// A client with the network manager, small scripts, and a game server that it can connect to.
class NetWorld : public Client {
protected:
    void SetUp() override {
        Client::SetUp();
        // `wallTicks` is atomic, because the receiving thread reads this clock, too.
        engine::Clock::SetSources([this] { return realTime; }, [this] { return wallTicks.load(); });
        // Frames run faster than the network: without a slow game clock, connections would time out.
        engine::Clock::SetScale(0.02f);
        ShipScript(R"(
            tips, dialogs, got, registered = '', '', {}, 0
            Net = {
                OnRegisterMsgType = function(self) registered = registered + (self == Net and 1 or 0) end,
                OnDispatchMsg = function(self, cmd, buffer) got[#got + 1] = {cmd, buffer:ReadInt32()} end,
            }
            Common = {
                ShowTips = function(text) tips = tips .. text .. '|' end,
                ShowTipDlg = function(title, text, ok, cancel) dialogs = dialogs .. text .. '|' onOk = ok end,
                ShowTipSinginDlg = function(title, text, ok) dialogs = dialogs .. text .. '|' onOk = ok end,
            })");
        Settings("");
    }
    void TearDown() override {
        Client::TearDown();
        engine::Clock::SetScale(1);
    }

    void Settings(std::string text) {
        Ship(text);
        CommonSetting::Instance()->ReLoadClientSettingData();
    }

    NetMgr& Net() { return *CoreEntry::netMgr(); }
    // Runs frames until the condition holds. Returns false when it still doesn't after a minute.
    template <class F>
    bool Until(F&& done) {
        return kit::WaitFor([&] {
            if (done()) return true;
            Step(0.1, 0.1);
            return false;
        });
    }
    void Connect(NetMgr::Page page = NetMgr::game) {
        const int before = server.Connections();
        Net().connect(page, "127.0.0.1", server.Port());
        WaitForLink(before);
    }
    void WaitForLink(int connectionsBefore) {
        ASSERT_TRUE(Until([&] { return Net().IsNetConnectted(); }));
        // The test's clock stands still until the server has accepted the connection, too.
        ASSERT_TRUE(kit::WaitFor([&] { return server.Connections() > connectionsBefore; }));
        Step(0.1, 0.1);  // lets the connection's threads start
    }
    std::string Tips() { return ScriptGlobals().GetOr<std::string>("tips"); }

    std::atomic<i64> wallTicks = 638000000000000000;
    sample::GameServer server;
};
