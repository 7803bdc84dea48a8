#include "core/game_event.h"
#include "core/platform_tool.h"
#include "engine/services/device.h"
#include "messages/account.h"
#include "platform/bugly_mgr.h"
#include "platform/event_logger_mgr.h"
#include "platform/platform_world.h"
#include "platform/tracking.h"

namespace {

class Services : public PlatformWorld {
protected:
    Services() { server.answersHeartBeats = false; }  // each answer would change the delay of the connection
};

TEST_F(Services, TrackingNeedsItsKey) {
    VRN_Tracking& tracking = *VRN_Tracking::Instance();
    const auto tellAll = [&] {
        tracking.Register("lin"), tracking.login("lin"), tracking.setDD("A", "CNY", 6.5f);
        tracking.setryzfStart("B", "card", "CNY", 1), tracking.setryzf("B", "card", "CNY", 1);
        tracking.setEvent("jump"), tracking.setPrintLog(true);
        return tracking.getDeviceId();
    };
    tracking.init();
    EXPECT_EQ(tellAll(), "unknown");
    EXPECT_EQ(tracking.orderID, "");
    EXPECT_EQ(Asked(), "GetMetaData(activity, ReYunKey)");

    host->answers["GetMetaData"] = [](const engine::HostValues&) { return engine::HostValue("key"); };
    host->answers["getDeviceId"] = [](const engine::HostValues&) { return engine::HostValue("phone 1"); };
    tracking.init();
    EXPECT_EQ(tellAll(), "phone 1");
    EXPECT_EQ(
        Asked(),
        "GetMetaData(activity, ReYunKey) getApplicationContext() initWithKeyAndChannelId(none, key, _default_) "
        "setRegisterWithAccountID(lin) setLoginSuccessBusiness(lin) setOrder(A, CNY, 6.5) "
        "setPaymentStart(B, card, CNY, 1) setPayment(A, card, CNY, 1) setEvent(jump, none) DebugMode(True) "
        "getDeviceId()");
}

TEST_F(Services, CrashReportsNeedAnApplicationId) {
    phone->Add<VRN_BuglyMgr>();
    EXPECT_EQ(Asked(), "");
    Settings("CrashReportId = 0123456789");
    phone->Add<VRN_BuglyMgr>();
    EXPECT_EQ(Asked(), "getApplicationContext() initCrashReport(none, 0123456789, False)");
}

TEST_F(Services, GiveScriptsDataAboutThePhone) {
    for (const auto& [delays, mean] :
         std::vector<std::pair<std::vector<int>, int>>{{{}, 0}, {{10, 15, 10, 15, 14}, 12}}) {
        for (int delay : delays) Net().AddHearBeatDelay(delay);
        EXPECT_EQ(PlatformTool::GetNetDelay(), mean);
    }
    engine::Device().network = engine::NetworkKind::Carrier;
    engine::Device().batteryPercent = 40;
    EXPECT_EQ(LuaMgr::DoString("return PlatformTool.GetNetState() .. PlatformTool.GetBatteryLevel() .. "
                               "PlatformAgent.GetBrand() .. PlatformAgent.GetConfig('x')")
                  .at(0)
                  .As<std::string>(),
              "240headless");
    Asked();
    engine::Prefs::SetInt("volume", 7);
    host->answers["restartApplication"] = [](const engine::HostValues&) {
        engine::Prefs::Forget();  // as when this process is killed at once
        return engine::HostValue();
    };
    PlatformTool::Restart();
    EXPECT_EQ(Asked(), "init(activity) restartApplication()");
    EXPECT_EQ(engine::Prefs::GetInt("volume"), 7);
    host->answers["GetMetaData"] = [](const engine::HostValues&) -> engine::HostValue {
        throw std::runtime_error("!");
    };
    EXPECT_EQ(PlatformTool::GetConfig("PacketTag"), "");
}

// ---- analytics

struct Sink : IEventLogger {
    std::string told;
    void Tell(std::string_view name, std::initializer_list<std::string> values) {
        told += name;
        for (const std::string& value : values) told += " " + value;
        told += "; ";
    }
    template <class... T>
    void Add(const char* name, const T&... values) {
        Tell(name, {engine::ToText(values)...});
    }
    void Init() override { Add("Init"); }
    void CreateAccount(Text id, Text type, Text name) override { Add("CreateAccount", id, type, name); }
    void Login(Text id) override { Add("Login", id); }
    void Logout() override { Add("Logout"); }
    void Pay(int id, int money) override { Add("Pay", id, money); }
    void Buy(Text item, int amount, double price) override { Add("Buy", item, amount, price); }
    void Buy(Text item, int amount, Text shop, double price) override { Add("Buy", item, amount, shop, price); }
    void Use(Text item, int amount, Text reason) override { Add("Use", item, amount, reason); }
    void Use(Text item, int amount) override { Add("Use", item, amount); }
    void Bonus(Text item, int amount) override { Add("Bonus", item, amount); }
    void Item_Get(Attributes values) override { Add("Item_Get", values.at("itemId"), values.at("count")); }
    void SetUserLevel(int level, Text id) override { Add("SetUserLevel", level, id); }
    void Event(Text event, Text label) override { Add("Event", event, label); }
    void Level_Begin(Text level) override { Add("Level_Begin", level); }
    void Level_Over(Text level) override { Add("Level_Over", level); }
};
struct BadSink : IEventLogger {
    void Event(Text, Text) override { throw std::runtime_error("full"); }
    using IEventLogger::Event;
};

TEST_F(Services, AnalyticsGetReportsFromScripts) {
    auto sink = std::make_shared<Sink>();
    EventLoggerMgr& all = *EventLoggerMgr::Instance();
    all.loggerList = {nullptr, sink};
    const auto told = [&](const char* script) {
        LuaMgr::DoString(std::string("local all = EventLoggerMgr.Instance ") + script);
        return std::exchange(sink->told, {});
    };
    EXPECT_EQ(told("all:Init() all:Logout() all:LogPaySuccess(1, 6) all:Level_Begin('a') all:Level_Complete('a')"),
              "Init; Logout; Pay 1 6; Level_Begin a; Level_Over a; ");
    EXPECT_EQ(told("all:OnEvent('e', 'l') all:OnEvent('e') all:OnEvent('e', {a = 'b'}) all:OnEvent(7, 8)"),
              "Event e l; Event 7 8; ");
    EXPECT_EQ(told("all:Item_Buy(1, 2, 3, 4.5) all:Item_Buy(1, 2, 3)"), "Buy 3 2 1 4.5; Buy 3 2 4.5; ");
    EXPECT_EQ(told("all:LogPaySuccess(1.5, 2, 'x', 3, 4) all:Task_Begin('t', 1) all:Agent_GetUID()"), "");
    EXPECT_EQ(told(R"(
        local p = EventParameter.Get("sword")
        all:Item_Get(0, p) p.intParameter1 = 7 p.intParameter2 = 1 all:Item_Get(0, p) all:Item_Use(0, p))"),
              "Bonus sword 1; Item_Get sword 1; Use 7 1; Use 7 1 ItemUse; ");
}

TEST_F(Services, AnalyticsGetLoginsNewRolesAndLevels) {
    auto sink = std::make_shared<Sink>();
    EventLoggerMgr::Instance()->loggerList = {sink};
    PlayerData::Instance()->RoleID = 9;
    for (int result : {0, -1, 3}) {
        MsgData_sLogin login;
        login.ResultCode = result;
        login.Account[0] = 'a';
        Receive(login);
        MsgData_sCreateRole role;
        role.Result = result;
        role.ID = 12, role.Job = 3, role.Name[0] = 'L';
        Receive(role);
    }
    Fire(GE_PLAYER_LV);
    SDKMgr::Instance()->Logout();
    EXPECT_EQ(sink->told, "Login a; CreateAccount 12 3 L; Login a; SetUserLevel 0 9; Logout; ");
}

TEST_F(Services, ABrokenAnalyticsServiceDoesntAffectOthers) {
    auto sink = std::make_shared<Sink>();
    EventLoggerMgr::Instance()->loggerList = {std::make_shared<BadSink>(), sink};
    ExpectErrors(1);
    EventLoggerMgr::Instance()->OnEvent("e", "l");
    EXPECT_EQ(sink->told, "Event e l; ");
}

}  // namespace
