// The account, its roles, and the requests from the login to the game.
#include "core/game_event.h"
#include "core/ui_util.h"
#include "engine/services/host_bridge.h"
#include "handlers/role_mgr.h"
#include "kit/front_world.h"
#include "messages/account.h"
#include "messages/scene.h"
#include "navigation/maps/map_mgr.h"
#include "platform/tracking.h"

namespace {

template <std::size_t N>
std::array<u8, N> Text(std::string_view text) {
    std::array<u8, N> field{};
    std::ranges::copy(text, field.begin());
    return field;
}

// Lists the fields of a record: "Job:3 RoleName:Cid ". Leaves out those that are 0 or empty.
struct FieldList {
    std::string text;

    void operator()(const char* name, std::integral auto value) {
        if (value != 0) text += engine::Format("{0}:{1} ", name, std::int64_t(value));
    }
    template <class Bytes>
    requires std::same_as<typename Bytes::value_type, u8>
    void operator()(const char* name, const Bytes& bytes) {
        const std::string value(bytes.begin(), std::find(bytes.begin(), bytes.end(), 0));
        if (!value.empty()) text += engine::Format("{0}:{1} ", name, value);
    }
};

template <class Record>
std::string Fields(Record& record) {
    FieldList fields;
    Record::fields(record, fields);
    return fields.text;
}

struct Login : FrontWorld {
    RoleMgr& roles = *RoleMgr::Instance();

    template <class Request>
    std::string Sent() {
        Request request;
        EXPECT_TRUE(Until([&] { return server.Count(Request::kId) > 0; }));
        for (const auto& sent : server.Requests()) {
            if (sent.cmd != Request::kId) continue;
            NetReadBuffer in;
            in.Init(sent.body, 0, i32(sent.body.size()));
            request.unpack(in);
        }
        return Fields(request);
    }
    void LogIn(int result, std::string_view account, i64 guid = 77) {
        MsgData_sLogin login;
        login.ResultCode = result;
        login.Account = Text<64>(account);
        login.AccountGUID = guid;
        login.ServerID = 5;
        login.GUID = 6;
        login.ForbbidenTime = 7;
        login.Exts = Text<64>("exts");
        login.ServerTime = UiUtil::GetNowTimeStamp() - UiUtil::CSTimeOffset + 1000;
        Receive(login);
    }
    void ReceiveRoles() {
        MsgData_sRoleInfo info;
        info.SelectIndex = 1;
        info.RoleCount = 2;
        for (const int id : {1, 2}) {
            info.Roles.push_back(std::make_shared<MsgData_sLoginRole>());
            info.Roles.back()->ID = id;
            info.Roles.back()->MapID = id * 10;
            info.Roles.back()->Name = Text<32>(id == 1 ? "Ann" : "Ben");
        }
        Receive(info);
    }
};

TEST_F(Login, TheAnswerOfTheServerSetsTheAccount) {
    const i64 before = UiUtil::GetNowTimeStamp();
    VRN_Tracking::Instance()->isTrack = true;
    auto& calls = static_cast<engine::RecordingHost&>(engine::Host()).requests;
    calls.clear();
    LogIn(-1, "ann");  // a new account
    ASSERT_EQ(calls.size(), 2u);
    EXPECT_EQ(calls[0].Text(), "setRegisterWithAccountID(ann)");
    EXPECT_EQ(calls[1].Text(), "setLoginSuccessBusiness(ann)");
    VRN_Tracking::Instance()->isTrack = false;
    EXPECT_TRUE(roles.IsLogin);
    EXPECT_EQ(roles.AccountId, "ann");
    EXPECT_EQ(roles.AccountIDBytes, Text<64>("ann"));
    EXPECT_EQ(std::tuple(roles.ServerId, roles.GUID, roles.ForBiddenTime, roles.Exts),
              std::tuple(5, 6, 7, "exts"));
    EXPECT_EQ(UiUtil::GetNowTimeStamp(), before + 1000);
    ReceiveRoles();
    EXPECT_EQ(std::pair(roles.RoleNum(), roles.SelectIndex), std::pair(2, 1));
    MsgData_sCookieUpdate cookie;
    cookie.ExpiredTime = 9;
    cookie.Cookie = Text<64>("biscuit");
    Receive(cookie);
    EXPECT_EQ(std::pair(roles.ExpiredTime, roles.Cookie), std::pair(i64(9), cookie.Cookie));

    LogIn(0, "ann");
    EXPECT_EQ(UiUtil::GetNowTimeStamp(), before + 1000) << "also after the second login";
    LogIn(3, "ben");
    EXPECT_FALSE(roles.IsLogin);
    EXPECT_EQ(roles.AccountId, "ann");
    EXPECT_EQ(roles.RoleNum(), 0);
    EXPECT_EQ(roles.GetCurrRoleCreateTime(), UiUtil::GetNowTimeStamp());
    UiUtil::CSTimeOffset = 0;
}

TEST_F(Login, ScriptsReadTheVerifiedAccountAsText) {
    MsgData_sVerifyAccount account;
    account.data = {'a', 'n', 'n', 0, 'x'};
    account.dataSize = i32(account.data.size());
    Receive(account);
    ASSERT_FALSE(events.empty());
    EXPECT_EQ(events[0].ge, GE_Qvu_VerifyAccount);
    EXPECT_EQ(events[0].parameter.stringParameter, "ann");
}

TEST_F(Login, TheRoleSelectionShowsWhatThePlayerHasAchieved) {
    LogIn(0, "ann");
    ReceiveRoles();
    PlayerData& player = *PlayerData::Instance();
    player.RegisterNetMsg();
    player.RoleID = 2;
    const auto update = [&](int type, double value) {
        auto attr = std::make_shared<MsgData_sClientAttr>();
        attr->AttrType = i8(type);
        attr->AttrValue = value;
        player.OnUpdateAttr({attr});
    };
    for (const int level : {1, 7}) {
        update(6, level);
        EXPECT_EQ(roles.GetRoleInfo(1)->Level, level);
    }
    update(46, 500);
    update(4, 3);
    BaseAttr& own = player.BaseAttr;
    own.Weapon = 20, own.FashionDress = 30, own.FashionWeapon = 40, own.Dress = 50, own.Wing = 60;
    own.EquipStarMin = 70, player.ShenBingId = 80;
    const auto enter = MapMgr::Instance()->next = std::make_shared<MsgData_sEnterScene>();
    enter->MapID = 1009;  // the server has moved the player, but the client still waits for this map's packages
    Fire(GE_CLEANUP_USER_DATA);
    Fire(GE_PLAYER_INFO);
    EXPECT_EQ(roles.GetRoleInfo(0)->Level, 0);
    EXPECT_EQ(Fields(*roles.GetRoleInfo(1)),
              "ID:2 Name:Ben MapID:1009 Level:7 FightPoint:500 VipLevel:3 Weapon:20 MagicWeapon:80 Dress:50 "
              "FashionWeapon:40 FashionDress:30 Wing:60 EquipStarMin:70 ");
    roles.RoleID = 2;
    LogIn(0, "ann");  // the list of roles comes after the login
    EXPECT_EQ(roles.RoleLevel(), 7);
    LogIn(0, "ben", 78);
    EXPECT_EQ(roles.RoleID, 0);
    EXPECT_EQ(roles.RoleLevel(), 0) << "of no role";
    UiUtil::CSTimeOffset = 0;
}

TEST_F(Login, ACreatedRoleEntersTheGame) {
    server.Handle(MsgData_cCreateRole::kId, [](const auto&) {});  // the answers follow below
    LogIn(0, "ann");
    ReceiveRoles();
    roles.SendReqCreateRole("Cid", 3, 4, "channel",
                            "a text that is longer than the sixty-four bytes which its field holds");
    EXPECT_EQ(Sent<MsgData_cCreateRole>(), "RoleName:Cid Job:3 Icon:4 Channel:channel AccountGUID:77 ");

    EXPECT_TRUE(roles.IsOnWayToMap());
    MsgData_sCreateRole created;
    created.Result = 1;
    Receive(created);
    EXPECT_FALSE(roles.IsOnWayToMap());
    EXPECT_EQ(roles.RoleNum(), 2);
    created.Result = 0;
    created.ID = 3;
    created.Name = Text<32>("Cid");
    created.Job = 4, created.createtime = 9;
    Receive(created);
    EXPECT_EQ(roles.SelectIndex, 2);
    EXPECT_EQ(roles.RoleName, "Cid");
    EXPECT_EQ(Fields(*roles.GetRoleInfo(2)), "ID:3 Name:Cid Job:4 Level:1 CreateTime:9 ");

    EXPECT_FALSE(roles.IsReqEnter);
    roles.EnterGame();
    EXPECT_TRUE(roles.IsReqEnter) << "scripts read it, and the time";
    EXPECT_FLOAT_EQ(roles.EnterTime, engine::Clock::Now());
    EXPECT_EQ(Sent<MsgData_cEnterGame>(),
              "Account:ann Exts:0; ServerID:5 LoginType:1 SelectedRole:3 AccountGUID:77 ");
    EXPECT_TRUE(roles.IsOnWayToMap());
    MsgData_sEnterGame refused;
    refused.ResultCode = 1;
    Receive(refused);
    EXPECT_FALSE(roles.IsOnWayToMap());
    roles.RoleID = 1;
    roles.EnterGame();
    EXPECT_EQ(roles.RoleName, "Ann");
    UiUtil::CSTimeOffset = 0;
}

TEST_F(Login, AccountRequestsCarryTheirFields) {
    LuaMgr::Instance();
    LuaMgr::DoString(R"(
        local front = NetLogicGame.Instance
        front:SendReqcLogin('ann', 'p', 'g', 5, 6, 1, 'exts', 'sign', 'mac', 'v', 'pf', 'bundle', 'token', 'dev', 'imie', 'pack')
        front:SendReqcLoginGameCenter('ann', 'p', 'g', 5, 6, 1, 'YWI=', 'YmE=', 'mac', 'v', 'pf', 'bundle', 'YWJj')
        front:SendReqGetRechargeorder(1, 2, -3, 'pid', string.rep('x', 129))
        front:SendGetServerList(4, '10.0.0.1', 'data')
        front:SendReqGetQvuRechargeorder('client', 'server', 'extra', 'pid', '10.0.0.1', 'gems', 'pf', 'game', 8, 9)
        RoleMgr.Instance:SendReqCreateRole('Cid', 3, 4, 'channel', 'exts')
        RoleMgr.Instance:SendReqEnterGame('ann', '10.0.0.1', 'mac', 'key', 'channel', 'exts', 5, 6, 7, 8, 9))");
    EXPECT_EQ(
        Sent<VRNMsgData_cLogin>(),
        "Account:ann Platform:p GameName:g ServerID:5 ClientTime:6 IsAdult:1 Exts:exts Sign:sign Mac:mac "
        "Version:v Channel:pf BundelID:bundle DeviceID:dev IMIE:imie PacketName:pack TokenSize:5 Token:token ");
    EXPECT_EQ(Sent<MsgData_cLogin>(),
              "Account:ann Platform:p GameName:g ServerID:5 ClientTime:6 IsAdult:1 Exts:ab Sign:ba Mac:mac "
              "Version:v Channel:pf BundelID:bundle TokenSize:3 Token:abc ");
    // The server's name is too long and isn't sent.
    EXPECT_EQ(Sent<MsgData_cGetRechargeorder>(), "ItemID:1 ItemNum:2 ServerID:-3 PidSize:3 Pid:pid ");
    EXPECT_EQ(Sent<MsgData_cLogin_QvuList>(), "Platform:1 serverid:4 ipadd:10.0.0.1 data:data ");
    EXPECT_EQ(Sent<MsgData_cGetQvuRechargeorder>(),
              "ClientInfo:client ServerName:server Extension:extra Pid:pid IP:10.0.0.1 GoodsName:gems pf:pf "
              "GameName:game GoodsId:8 GoodsPrice:9 ");
    EXPECT_EQ(Sent<MsgData_cCreateRole>(), "RoleName:Cid Job:3 Icon:4 Channel:channel Exts:exts ");
    EXPECT_EQ(Sent<MsgData_cEnterGame>(),
              "Account:ann IP:10.0.0.1 MAC:mac OpenKey:key Channel:channel Exts:exts ServerID:5 LoginType:1 "
              "ActivityID:7 PID:8 SelectedRole:9 ");

    const auto logIn = [&](const std::string& exts) {
        front().SendReqcLoginGameCenter("ann", "", "", 5, 6, 1, exts, "", "", "", "", "", "");
    };
    EXPECT_ANY_THROW(logIn("YWI"));
    EXPECT_ANY_THROW(logIn("YW!="));
    EXPECT_ANY_THROW(logIn(std::string(88, 'A'))) << "66 bytes for a field of 64";
    EXPECT_NO_THROW(logIn(std::string(86, 'A') + "==")) << "64 bytes";
}

}  // namespace
