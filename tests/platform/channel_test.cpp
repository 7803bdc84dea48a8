#include "core/game_event.h"
#include "core/platform_tool.h"
#include "engine/services/base64.h"
#include "handlers/role_mgr.h"
#include "messages/account.h"
#include "navigation/maps/map_mgr.h"
#include "platform/event_logger_mgr.h"
#include "platform/host_settings.h"
#include "platform/iap_mgr.h"
#include "platform/platform_world.h"
#include "platform/qvel_sdk.h"
#include "platform/tracking.h"

namespace {

constexpr const char* kLogin =
    R"({"re":1,"uid":"lin","token":"secret","deviceId":"d","packageName":"p","uuid":"u","isShowCF":"1"})";

class Channel : public PlatformWorld {
protected:
    void SetUp() override {
        PlatformWorld::SetUp();
        kit::Row("GetDiamondCfg", 3,
                 "buy_android = 6, commodity_name = 'Pouch', description = 'Many', code = 'd60'");
        RoleMgr& account = *RoleMgr::Instance();
        account.RoleID = 5000000001, account.RoleName = "Lin", account.ServerId = 7, account.ServerName = "East";
        PlayerData::Instance()->RoleID = 5000000001;
        PlayerData::Instance()->BaseAttr.SetBasicAttrValue(BaseAttrType::VIPLevel, -1);
    }
    // Receives the server's answer to the request for an order.
    void Order(int id, int result = 0, int goods = 3) {
        MsgData_sGetQvelRechargeorder order;
        order.result = result, order.OrderID = id, order.GoodSID = goods;
        Receive(order);
    }
    void LogIn(int result) {
        MsgData_sLogin login;
        login.ResultCode = result;
        Receive(login);
    }
    SDKMgr& front() { return *SDKMgr::Instance(); }
    NetLogicGame& net() { return *NetLogicGame::Instance(); }
};

TEST_F(Channel, AnUnknownTypeDoesNothing) {
    StartChannel("8");
    EXPECT_EQ(front().SDKType(), 8);
    front().Login(), front().Logout(), front().SetExtData(Submit_Type::ST_LV), front().Pay(3), front().Exit();
    front().ShowCFPanel(), front().ShowCFFloat(), front().HideCFFloat(), front().EnterUserCenter();
    EXPECT_FALSE(front().IsSDKLogin() || front().ShowExit() || front().IsShowCF());
    EXPECT_TRUE(front().ShowExitConfirm());
    EXPECT_EQ(front().GetExtName(ThirdParty_ParamType::TP_CHANNEL), "");
    EXPECT_EQ(Asked(), "GetMetaData(activity, ReYunKey)");
    EXPECT_EQ(Heard(), "");
}

TEST_F(Channel, PlayersLogInAndOut) {
    StartChannel();
    EXPECT_EQ(Asked(), "doInit(ThirdPartyObj) GetMetaData(activity, ReYunKey)");
    EXPECT_EQ(Heard(), "281:1,0 ");
    front().Logout();
    front().Login();
    EXPECT_EQ(Asked(), "doLogin()");

    // Incomplete or unreadable answers change nothing.
    ExpectErrors(4);
    for (const char* bad :
         {R"({"re":1,"uid":"eve","token":"t"})", R"({"re":4294967297})", R"({"re":1.5})", "{\"re\":1"})
        Answer("LoginCallback", bad);
    EXPECT_FALSE(front().IsSDKLogin());
    EXPECT_EQ(front().GetExtName(ThirdParty_ParamType::TP_UID), "");
    EXPECT_EQ(Heard(), "");

    Answer("LoginCallback", kLogin);
    EXPECT_EQ(Heard(), "282:1,0 ");
    front().Login();
    EXPECT_EQ(Asked(), "");
    EXPECT_TRUE(front().IsShowCF() && front().IsSDKLogin());
    std::string values;
    for (int type = 0; type <= 12; ++type) values += front().GetExtName(ThirdParty_ParamType(type)) + "|";
    EXPECT_EQ(values, "lin|secret|Android|Qvel|||||0|d|p|u||");

    Answer("LogoutCallback", R"({"re":0})");  // the player has changed his mind in the channel's own menu
    EXPECT_EQ(Heard(), "");
    EXPECT_TRUE(front().IsSDKLogin());
    Answer("LogoutCallback", R"({"re":1})");
    EXPECT_EQ(Heard(), "283:0,0 ");
    EXPECT_FALSE(front().IsSDKLogin());
    Answer("LoginCallback", kLogin);
    Heard();
    front().Logout();
    EXPECT_EQ(Heard(), "283:0,0 ");
    Answer("LoginCallback", kLogin);
    Answer("LoginCallback", R"({"re":0})");
    EXPECT_EQ(Heard(), "282:1,0 282:0,0 ");
    EXPECT_FALSE(front().IsSDKLogin());
    EXPECT_EQ(front().GetExtName(ThirdParty_ParamType::TP_UID), "lin");
    // After the token has expired, the next login asks the channel again.
    Answer("LoginCallback", kLogin);
    LogIn(-9);
    Asked();
    front().Login();
    EXPECT_EQ(Asked(), "doLogin()");
}

TEST_F(Channel, CanBeSimulatedByAFileOfSettings) {
    ShipFile("host.txt", "ChannelUser = lin\nChannelToken = secret");
    UseHostSettings(Folder() / "host.txt");
    StartChannel();
    Step();
    EXPECT_EQ(Heard(), "281:1,0 ");
    front().Login();
    Step();
    EXPECT_EQ(Heard(), "282:1,0 ");
    EXPECT_EQ(front().GetExtName(ThirdParty_ParamType::TP_UID), "lin");
    EXPECT_EQ(PlatformTool::GetConfig("ChannelToken"), "secret");
    Order(1);
    Step();
    EXPECT_EQ(Heard(), "284:1,3 ");
    const auto asks = [&] { return !events.empty() && events.back().ge == GE_THIRDPARTY_EXIT; };
    front().Exit();
    EXPECT_FALSE(asks()) << "not inside the call";
    Step();
    EXPECT_TRUE(asks());
    EXPECT_THROW(UseHostSettings(Folder() / "none.txt"), std::runtime_error);
}

TEST_F(Channel, SettingsDescribeThePhone) {
    ShipFile("host.txt",
             "Platform = Android\nMemory = 1500\nNetwork = Mobile\nBattery = 40\nNotch = 0 200  60 520");
    UseHostSettings(Folder() / "host.txt");
    EXPECT_EQ(engine::Device().platform, engine::Platform::Android);
    EXPECT_EQ(engine::Device().memoryMegabytes, 1500);
    EXPECT_EQ(PlatformTool::GetNetState(), 2);
    EXPECT_EQ(PlatformTool::GetBatteryLevel(), 40);
    EXPECT_EQ(engine::Device().notch.bottom, 520);
    engine::Device() = {};
    for (const char* line :
         {"Platform = Andriod", "Memory = 2 GB", "Network = 1", "Battery = full", "Notch = 1 2 3"}) {
        ShipFile("host.txt", line);
        ClearLog();
        UseHostSettings(Folder() / "host.txt");
        ASSERT_EQ(log.size(), 1u) << line;
        EXPECT_NE(log[0].text.find(line), std::string::npos);
    }
    EXPECT_EQ(engine::Device().platform, engine::Platform::Desktop);
    EXPECT_EQ(engine::Device().memoryMegabytes, 4096);
}

TEST_F(Channel, GetsReportsOfThePlayersProgress) {
    StartChannel();
    RoleMgr::Instance()->RoleInfoList = {std::make_shared<MsgData_sLoginRole>()};
    RoleMgr::Instance()->RoleInfoList[0]->CreateTime = 99;
    // The player's attributes aren't there yet, but the list of roles has the level.
    RoleMgr::Instance()->RoleInfoList[0]->ID = 5000000001;
    RoleMgr::Instance()->RoleInfoList[0]->Level = 7;
    Asked();
    const auto after = [&](const std::function<void()>& step) {
        step();
        return Asked();
    };
    const auto told = [](int type) {
        return engine::Format("doCommit({0}, 0, 99, 5000000001, Lin, 7, 7, East)", type);
    };
    EXPECT_EQ(after([&] { front().ShowCFPanel(), front().ShowCFFloat(), front().HideCFFloat(); }),
              "showCF(5000000001, Lin, 7, 7, East, 0) showCFFloat(5000000001, Lin, 7, 7, East, 0) hideCFFloat()");
    EXPECT_EQ(after([] { Fire(GE_PLAYER_LV); }), told(4));
    EXPECT_EQ(after([] { Fire(GE_PLAYER_DATA_INIT); }), told(3));
    EXPECT_EQ(after([] { Fire(GE_AFTER_LOADSCENE), Fire(GE_AFTER_LOADSCENE); }), told(0));
    EXPECT_EQ(after([] { Fire(GE_CLEANUP_USER_DATA), Fire(GE_AFTER_LOADSCENE); }), told(0));
    for (const auto& [result, type] : {std::pair(0, 1), {-1, 0}, {5, -1}, {-9, -1}})
        EXPECT_EQ(after([&] { LogIn(result); }).empty(), type < 0) << result;
    EXPECT_EQ(after([&] { Receive(MsgData_sCreateRole()); }).find("doCommit(2, "), 0u);
    EXPECT_EQ(after([&] { front().Exit(); }).find("doCommit(5, "), 0u);
    MsgData_sLogin other;
    other.AccountGUID = 2, other.ServerID = 7;
    const std::string login = after([&] { Receive(other); });
    EXPECT_EQ(login.find("doCommit(1, "), 0u);
    EXPECT_NE(login.find(", 0, , 1, 7, East)"), login.npos) << login;  // the first account's role isn't reported

    // When the host fails, later listeners still get the event.
    host->answers["doCommit"] = [](const engine::HostValues&) -> engine::HostValue {
        throw std::runtime_error("no");
    };
    bool heard = false;
    CoreEntry::gEventMgr()->AddListener(GE_PLAYER_LV,
                                        EventMgr::EventFunction([&](GameEvent, EventArg) { heard = true; }));
    ExpectErrors(1);
    Fire(GE_PLAYER_LV);
    EXPECT_TRUE(heard);
}

TEST_F(Channel, APaymentBeginsWithAnOrder) {
    StartChannel();
    const auto secondsAgo = [&](float seconds) { front().clickTime = float(engine::Clock::Now()) - seconds; };
    secondsAgo(0.5f);
    front().Pay(3);
    EXPECT_TRUE(NothingWasSent());
    ExpectErrors(1);
    secondsAgo(2);
    front().Pay(4);  // no such row
    EXPECT_TRUE(NothingWasSent());
    secondsAgo(2);
    front().Pay(3);
    const auto request = SentRecord<MsgData_cGetQvuRechargeorder>();
    EXPECT_EQ(CommonTools::BytesToString(request.Extension), "5000000001;3;1");
    EXPECT_EQ(CommonTools::BytesToString(request.GoodsName), "Pouch");
    EXPECT_EQ(CommonTools::BytesToString(request.pf), "Qvel");
    EXPECT_EQ(CommonTools::BytesToString(request.ServerName), "East");
    EXPECT_EQ(request.GoodsId, 3);
    EXPECT_EQ(request.GoodsPrice, 6);

    VRN_Tracking::Instance()->isTrack = true;
    Asked(), Heard();
    Order(77);
    const std::string order = VRN_Tracking::Instance()->orderID;
    EXPECT_EQ(Asked(),
              "doPay(6, 0, 5000000001, Lin, 1, 7, East, Pouch, Many, d60, 0, 77) setOrder(" + order + ", CNY, 6)");
    EXPECT_EQ(order.find("Qvel_1_5000000001_"), 0u);
    EXPECT_EQ(order.size(), 30u);
    Answer("PayCallback", R"({"re":1})");
    EXPECT_EQ(Heard(), "284:1,3 ");
}

TEST_F(Channel, AnOrderIsNeverPaidTwiceOrAfterARefusal) {
    StartChannel();
    Asked(), Heard();
    const auto pays = [&](int order) {
        Order(order);
        return Asked().find("doPay") == 0;
    };
    ExpectErrors(1);
    Order(1, 2);
    EXPECT_EQ(Asked(), "");
    EXPECT_EQ(Heard(), "284:0,3 ");
    Order(1, 0, 4);  // no such row
    EXPECT_EQ(Asked() + Heard(), "");

    EXPECT_TRUE(pays(1));
    EXPECT_FALSE(pays(1));
    // This answer may belong to any order, so order 1 must not be paid again.
    Answer("PayCallback", R"({"re":0})");
    EXPECT_FALSE(pays(1));
    EXPECT_TRUE(pays(2));
    RoleMgr::Instance()->ServerId = 8;
    EXPECT_TRUE(pays(1));  // another server's order
}

// A script may show a waiting screen until the event comes.
TEST_F(Channel, EachPurchaseEndsOnce) {
    StartChannel();
    const auto buy = [&] {
        front().clickTime = 0;
        Asked(), Heard();
        front().Pay(3);
    };
    engine::Clock::SetScale(1);
    Step(2, 1);
    buy();
    Step(29, 1);
    EXPECT_EQ(Heard(), "");
    Step(2, 1);
    EXPECT_EQ(Heard(), "284:0,3 ");
    Order(1);  // too late: the player may have bought it again
    EXPECT_EQ(Asked() + Heard(), "");
    Order(9);  // bought elsewhere, for example on a web page
    EXPECT_EQ(Asked().find("doPay"), 0u);

    // The player cancels a payment and buys again. The server offers the same order again.
    buy();
    Order(2);
    EXPECT_EQ(Asked().find("doPay"), 0u);
    Answer("PayCallback", R"({"re":0})");
    EXPECT_EQ(Heard(), "284:0,3 ");
    SkipRequests();
    front().Pay(3);
    EXPECT_EQ(Next().cmd, MsgData_cGetQvuRechargeorder::kId);
    Order(2);
    EXPECT_EQ(Asked(), "");
    EXPECT_EQ(Heard(), "284:0,3 ");

    buy();
    Net().disconnect();
    Step(), Step();
    EXPECT_EQ(Heard(), "284:0,3 ");

    ExpectErrors(1);
    front().Pay(4);  // no such row
    EXPECT_EQ(Heard(), "284:0,4 ");
}

// On a slow network or store, players press again.
TEST_F(Channel, OnePurchaseAnswersAllPresses) {
    StartChannel();
    kit::Row("GetDiamondCfg", 5, "buy_android = 9");
    engine::Clock::SetScale(1);
    Step(2, 1);
    const auto orders = [&](int goods) {
        Step(1, 1);  // `SDKMgr` ignores presses within a second
        const int before = server.Count(MsgData_cGetQvuRechargeorder::kId);
        front().Pay(goods);
        SkipRequests();
        return server.Count(MsgData_cGetQvuRechargeorder::kId) > before;
    };
    const auto paid = [&](int result) { Answer("PayCallback", engine::Format("{\"re\":{0}}", result)); };
    EXPECT_TRUE(orders(3));
    EXPECT_FALSE(orders(3));
    Order(1);
    EXPECT_FALSE(orders(3));

    EXPECT_TRUE(orders(5));
    Order(2, 0, 5);
    paid(0);
    EXPECT_TRUE(orders(5));  // refused, and bought again
    EXPECT_FALSE(orders(3));
    Order(3, 0, 5);
    paid(1);
    EXPECT_TRUE(orders(5));  // bought twice in a row

    realTime += 5;  // the payment screen covers the client, and never answers
    EXPECT_TRUE(orders(3));
    ExpectErrors(2);
    Order(4, 2);
    EXPECT_TRUE(orders(3));
    Order(5, 2, 0);  // the server refuses without naming the goods, and both are awaited
    EXPECT_TRUE(orders(3));
    EXPECT_TRUE(orders(5));

    const auto pays = [&](int order) {
        Asked();
        Order(order);
        return !Asked().empty();
    };
    EXPECT_TRUE(pays(6));
    EXPECT_FALSE(pays(7)) << "the order of the refused purchase";
    realTime += 5;
    EXPECT_TRUE(orders(3));  // nothing opens, so the player presses again
    paid(0);
    EXPECT_TRUE(orders(3));
    EXPECT_TRUE(pays(8));
    EXPECT_FALSE(pays(9));
}

// A failure causes the same event as a refusal.
TEST_F(Channel, AFailingChannelCountsAsARefusal) {
    StartChannel();
    Heard();
    for (const char* method : {"doInit", "doLogin", "doLogout", "doPay"})
        host->answers[method] = [](const engine::HostValues&) -> engine::HostValue {
            throw std::runtime_error("busy");
        };
    ExpectErrors(4);
    SDKMgr::Instance()->InitChannel(phone.Get());
    EXPECT_EQ(Heard(), "281:0,0 ");
    front().Login();
    EXPECT_EQ(Heard(), "282:0,0 ");
    Answer("LoginCallback", kLogin);
    Heard();
    front().Logout();
    EXPECT_EQ(Heard(), "283:0,0 ");
    EXPECT_FALSE(front().IsSDKLogin());
    Order(5);
    EXPECT_EQ(Heard(), "284:0,3 ");
}

// ---- the phone's own store

class Store : public Channel {
protected:
    void SetUp() override {
        Channel::SetUp();
        phone = VRN_IAPMgr::Instance()->object();
    }
    static std::string Bought(std::size_t bytes) {
        return R"({"re":1,"msg":")" + engine::ToBase64(std::vector<u8>(bytes, 9)) + "\"}";
    }
};

TEST_F(Store, ReceiptsGoToTheGameServer) {
    EXPECT_EQ(VRN_IAPMgr::Instance()->object(), engine::Find("IAP"));
    Answer("IAPPayCallback", Bought(3000));
    EXPECT_EQ(Heard(), "284:1,0 ");
    const auto request = Next();
    EXPECT_EQ(request.cmd, 2956);
    EXPECT_EQ(request.body.size(), 3004u);
    Answer("IAPPayCallback", R"({"re":0})");
    EXPECT_EQ(Heard(), "284:0,0 ");
    ExpectErrors(3);
    for (const char* bad : {R"({"re":1,"msg":"AB*="})", R"({"re":1})", "x"}) Answer("IAPPayCallback", bad);
    EXPECT_EQ(Heard(), "");
    ExpectErrors(1);
    Answer("IAPPayCallback", Bought(5117));  // too large for a message
    EXPECT_EQ(Heard(), "284:1,0 ");
    EXPECT_TRUE(NothingWasSent());
    Answer("IAPPayCallback", Bought(5116));
    EXPECT_EQ(Next().body.size(), 5120u);
}

// The server may credit each receipt that it gets.
TEST_F(Store, EachReceiptArrivesOnce) {
    auto arrived = [&, before = 0]() mutable {  // the number of receipts since the last call
        Step();
        SkipRequests();
        const int now = server.Count(MsgData_cIAPVerify::kId);
        return now - std::exchange(before, now);
    };
    const auto connect = [&](auto how) {
        const int before = server.Connections();
        (net().*how)("127.0.0.1", server.Port());
        WaitForLink(before);
    };
    const auto isConfirmed = [&] { return Until([] { return VRN_IAPMgr::Instance()->kept_.empty(); }); };
    RoleMgr::Instance()->IsLogin = true;
    Answer("IAPPayCallback", Bought(30));
    EXPECT_EQ(arrived(), 1);
    EXPECT_TRUE(isConfirmed());

    // The connection dies, and nobody notices.
    server.answersHeartBeats = false;
    Answer("IAPPayCallback", Bought(31));
    EXPECT_EQ(arrived(), 1);
    Net().Reconnect()->netClientThread->GiveUp();
    Answer("IAPPayCallback", Bought(32));
    server.answersHeartBeats = true;
    connect(&NetLogicGame::connectGame);
    EXPECT_EQ(arrived(), 0);  // the server doesn't know the player yet
    for (const int expected : {2, 0}) {
        Receive(MsgData_sReconnect());
        EXPECT_EQ(arrived(), expected);
    }

    // The client changes servers on purpose, or the player logs out and in again.
    for (const auto change :
         {&NetLogicGame::ConnectCross, &NetLogicGame::ConnectBackByCrossEnd, &NetLogicGame::connectGame}) {
        Answer("IAPPayCallback", Bought(33));
        EXPECT_EQ(arrived(), 1);
        EXPECT_TRUE(change != &NetLogicGame::connectGame || isConfirmed());
        Answer("IAPPayCallback", Bought(34));  // in the frame of the change, so it goes to the next server
        connect(change);
        Receive(MsgData_sReconnect());
        EXPECT_EQ(arrived(), 1);
    }
}

TEST_F(Store, ReceiptsGoToTheRoleThatPaid) {
    const auto play = [](int server, std::int64_t role) {
        RoleMgr::Instance()->ServerId = server;
        PlayerData::Instance()->RoleID = role;
    };
    Net().disconnect();
    Answer("IAPPayCallback", Bought(30));
    play(7, 0);
    Answer("IAPPayCallback", Bought(20));
    EXPECT_EQ(Heard(), "284:1,0 284:1,0 ");
    const int before = server.Connections();
    net().connectGame("127.0.0.1", server.Port());
    WaitForLink(before);
    SkipRequests();
    play(8, 5000000001);  // another role, although it has the same id
    EXPECT_TRUE(NothingWasSent());
    play(7, 4);
    const auto map = std::exchange(MapMgr::Instance()->m_curMapType, MapMgr::Map_SelectRole);
    Step();
    EXPECT_TRUE(NothingWasSent()) << "the server doesn't know yet which role plays";
    MapMgr::Instance()->m_curMapType = map;
    EXPECT_EQ(SentRecord<MsgData_cIAPVerify>().Size, 20);
    play(7, 5000000001);
    EXPECT_EQ(SentRecord<MsgData_cIAPVerify>().Size, 30);
    EXPECT_TRUE(NothingWasSent());
}

}  // namespace
