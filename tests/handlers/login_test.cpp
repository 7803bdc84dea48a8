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

struct Login : FrontWorld {
    RoleMgr& roles = *RoleMgr::Instance();

    template <class Request>
    Request Sent() {
        Request request;
        EXPECT_TRUE(Until([&] { return server.Count(Request::kId) > 0; }));
        for (const auto& sent : server.Requests()) {
            if (sent.cmd != Request::kId) continue;
            NetReadBuffer in;
            in.Init(sent.body, 0, i32(sent.body.size()));
            request.unpack(in);
        }
        return request;
    }
    void LogIn(int result, std::string_view account, i64 guid = 77) {
        MsgData_sLogin login;
        login.ResultCode = result;
        login.Account = Text<64>(account);
        login.AccountGUID = guid;
        login.ServerID = 5;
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
    EXPECT_EQ(UiUtil::GetNowTimeStamp(), before + 1000);
    ReceiveRoles();
    EXPECT_EQ(roles.RoleNum(), 2);
    MsgData_sCookieUpdate cookie;
    cookie.ExpiredTime = 9;
    cookie.Cookie = Text<64>("biscuit");
    Receive(cookie);
    EXPECT_EQ(std::pair(roles.ExpiredTime, roles.Cookie), std::pair(i64(9), cookie.Cookie));

    LogIn(3, "ben");
    EXPECT_FALSE(roles.IsLogin);
    EXPECT_EQ(roles.AccountId, "ann");
    EXPECT_EQ(roles.RoleNum(), 0);
    EXPECT_EQ(roles.GetCurrRoleCreateTime(), UiUtil::GetNowTimeStamp());
    UiUtil::CSTimeOffset = 0;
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
    update(6, 7);
    EXPECT_EQ(roles.GetRoleInfo(1)->Level, 7);
    update(46, 500);
    update(4, 3);
    player.BaseAttr.Weapon = 20, player.BaseAttr.FashionDress = 30;
    const auto enter = MapMgr::Instance()->next = std::make_shared<MsgData_sEnterScene>();
    enter->MapID = 1009;  // the server has moved the player, but the client still waits for this map's packages
    Fire(GE_CLEANUP_USER_DATA);
    Fire(GE_PLAYER_INFO);
    EXPECT_EQ(roles.GetRoleInfo(0)->Level, 0);
    const MsgData_sLoginRole& role = *roles.GetRoleInfo(1);
    EXPECT_EQ(std::tuple(role.Level, role.FightPoint, role.Weapon, role.FashionDress), std::tuple(7, 500, 20, 30));
    EXPECT_EQ(std::pair(role.MapID, role.VipLevel), std::pair(1009, 3));
    roles.RoleID = 2;
    LogIn(0, "ann");  // the list of roles comes after the login
    EXPECT_EQ(roles.RoleLevel(), 7);
    LogIn(0, "ben", 78);
    EXPECT_EQ(roles.RoleID, 0);
    UiUtil::CSTimeOffset = 0;
}

TEST_F(Login, ACreatedRoleEntersTheGame) {
    LogIn(0, "ann");
    ReceiveRoles();
    roles.SendReqCreateRole("Cid", 3, 4, "channel",
                            "a text that is longer than the sixty-four bytes which its field holds");
    const auto create = Sent<MsgData_cCreateRole>();
    EXPECT_EQ(create.RoleName, Text<32>("Cid"));
    EXPECT_EQ(std::pair(create.Job, create.Icon), std::pair(3, 4));
    EXPECT_EQ(std::pair(create.Channel, create.Exts), std::pair(Text<32>("channel"), Text<64>("")));
    EXPECT_EQ(create.AccountGUID, 77);

    MsgData_sCreateRole created;
    created.Result = 1;
    Receive(created);
    EXPECT_EQ(roles.RoleNum(), 2);
    created.Result = 0;
    created.ID = 3;
    created.Name = Text<32>("Cid");
    Receive(created);
    EXPECT_EQ(roles.SelectIndex, 2);
    EXPECT_EQ(roles.RoleName, "Cid");
    EXPECT_EQ(roles.GetRoleInfo(2)->Name, created.Name);

    roles.EnterGame();
    const auto enter = Sent<MsgData_cEnterGame>();
    EXPECT_EQ(enter.Account, Text<64>("ann"));
    EXPECT_EQ(enter.SelectedRole, 3);
    EXPECT_EQ(std::pair(enter.LoginType, enter.AccountGUID), std::pair(1, i64(77)));
    EXPECT_EQ(enter.Exts, Text<64>("0;"));
    EXPECT_TRUE(roles.IsOnWayToMap());
    MsgData_sEnterGame refused;
    refused.ResultCode = 1;
    Receive(refused);
    EXPECT_FALSE(roles.IsOnWayToMap());
    UiUtil::CSTimeOffset = 0;
}

TEST_F(Login, AccountRequestsCarryTheirFields) {
    LuaMgr::Instance();
    LuaMgr::DoString(R"(
        local front = NetLogicGame.Instance
        front:SendReqcLogin('ann', 'p', 'g', 5, 6, 1, 'exts', 'sign', 'mac', 'v', 'pf', 'bundle', 'token', 'dev', 'imie', 'pack')
        front:SendReqcLoginGameCenter('ann', 'p', 'g', 5, 6, 1, 'YWI=', '', 'mac', 'v', 'pf', 'bundle', 'YWJj')
        front:SendReqGetRechargeorder(1, 2, -3, 'pid', string.rep('x', 129)))");
    const auto login = Sent<VRNMsgData_cLogin>();
    EXPECT_EQ(login.Account, Text<64>("ann"));
    EXPECT_EQ(login.PacketName, Text<64>("pack"));
    EXPECT_EQ(std::pair(login.Platform, login.GameName), std::pair(Text<32>("p"), Text<32>("g")));
    EXPECT_EQ(std::string(login.Mac.begin(), login.Mac.begin() + 4), std::string("mac\0", 4));
    EXPECT_EQ(login.Token, (std::vector<u8>{'t', 'o', 'k', 'e', 'n'}));
    const auto center = Sent<MsgData_cLogin>();
    EXPECT_EQ(center.Exts, Text<64>("ab"));
    EXPECT_EQ(center.Token, (std::vector<u8>{'a', 'b', 'c'}));
    const auto order = Sent<MsgData_cGetRechargeorder>();
    EXPECT_EQ(order.ServerID, -3);
    EXPECT_EQ(order.PidSize, 3);
    EXPECT_EQ(order.ServerNameSize, 0);  // the name is too long and isn't sent

    LuaMgr::DoString(R"(
        RoleMgr.Instance:SendReqEnterGame('ann', '10.0.0.1', 'mac', 'key', 'channel', 'exts', 5, 6, 7, 8, 9))");
    const auto enter = Sent<MsgData_cEnterGame>();
    EXPECT_EQ(enter.Account, Text<64>("ann"));
    EXPECT_EQ(std::pair(enter.IP, enter.MAC), std::pair(Text<32>("10.0.0.1"), Text<32>("mac")));
    EXPECT_EQ(enter.OpenKey, Text<64>("key"));
    EXPECT_EQ(std::pair(enter.Channel, enter.Exts), std::pair(Text<64>("channel"), Text<64>("exts")));
    EXPECT_EQ(std::tuple(enter.ServerID, enter.ActivityID, enter.PID, enter.SelectedRole), std::tuple(5, 7, 8, 9));

    LuaMgr::DoString(R"(
        local front = NetLogicGame.Instance
        front:SendGetServerList(4, '10.0.0.1', 'data')
        front:SendReqGetQvuRechargeorder('client', 'server', 'extra', 'pid', '10.0.0.1', 'gems', 'pf', 'game', 8, 9))");
    const auto list = Sent<MsgData_cLogin_QvuList>();
    EXPECT_EQ(std::tuple(list.Platform, list.serverid), std::tuple(1, 4));
    EXPECT_EQ(list.ipadd, Text<24>("10.0.0.1"));
    EXPECT_EQ(list.data, Text<65>("data"));
    const auto goods = Sent<MsgData_cGetQvuRechargeorder>();
    EXPECT_EQ(goods.ClientInfo, Text<256>("client"));
    EXPECT_EQ(goods.ServerName, Text<64>("server"));
    EXPECT_EQ(goods.Extension, Text<32>("extra"));
    EXPECT_EQ(goods.Pid, Text<32>("pid"));
    EXPECT_EQ(goods.IP, Text<32>("10.0.0.1"));
    EXPECT_EQ(goods.GoodsName, Text<32>("gems"));
    EXPECT_EQ(goods.pf, Text<64>("pf"));
    EXPECT_EQ(goods.GameName, Text<32>("game"));
    EXPECT_EQ(std::tuple(goods.GoodsId, goods.GoodsPrice), std::tuple(8, 9));

    const auto bad = [&](const std::string& exts) {
        front().SendReqcLoginGameCenter("ann", "", "", 5, 6, 1, exts, "", "", "", "", "", "");
    };
    EXPECT_ANY_THROW(bad("YWI"));
    EXPECT_ANY_THROW(bad("YW!="));
    EXPECT_ANY_THROW(bad(std::string(100, 'A')));
}

}  // namespace
