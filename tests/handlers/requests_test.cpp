// The requests to the server, and the connection itself.
#include "activities/dungeons/secret_dupl_data_mgr.h"
#include "actor/player_data.h"
#include "core/game_event.h"
#include "kit/front_world.h"
#include "messages/scene.h"
#include "messages/skills.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "navigation/maps/map_mgr.h"
#include "world/move_msg_hub.h"

namespace {

using kit::Body;

// Adds nothing of its own. Unqualified helpers of the tests, such as front(), Next() and
// Receive(), come from the base and the headers, so a change there reaches all of these tests.
struct Requests : FrontWorld {};

// Sends the requests from a script.
TEST_F(Requests, CarryTheirArguments) {
    // The script function Key wraps an id in an ItemInfo by setting nothing but the record's UID.
    // The decompose case below passes two such items and finds just their two UIDs in the body.
    LuaMgr::Instance();
    LuaMgr::DoString(R"(function Key(id)
        local item, record = ItemInfo(), MsgData_sItemInfo()
        record.UID = id
        item:Init(record)
        return item
    end)");
    // Drops the lines logged during the set-up. Otherwise they would be counted to the first case,
    // whose log must match exactly.
    TakeLines();
    // Each row holds a script call, the command id, the exact body and the exact log. A row
    // without a log expects silence. Some bodies differ from the arguments on purpose: composing
    // (1, 2, 3, 4) sends 1, 2, 4, 3, breaking a skill sends just its id, and a team limit is
    // preceded by 1000. Lists go out as an unsigned count and then their elements, so {5, 6}
    // becomes 2u, 5, 6, and an empty list is a count of 0u.
    const struct {
        const char* call;
        i16 id;
        sample::Bytes body;
        std::vector<std::string> log = {};
    } kCases[] = {
        {"SendReqPersonalBossLoading()", 3568, {}, {"SendReqPersonalBossLoading"}},
        {"SendReqQuitPersonalBoss()", 3562, {}, {"SendReqQuitPersonalBoss"}},
        {"SendReqPersonBossOneKeySweep()", 4021, {}, {"SendReqPersonBossOneKeySweep"}},
        {"SendReqDominateRoute()", 3390, {}, {"SendReqDominateRoute"}},
        {"SendReqDominateRouteQuit()", 3393, {}, {"SendReqDominateRouteQuit"}},
        {"SendReqWaterDungeonEnter()", 3439, {}, {"SendReqWaterDungeonEnter"}},
        {"SendReqWaterDungeonExit()", 3440, {}, {"SendReqWaterDungeonExit"}},
        {"SendReqWaterDungeonInfo()", 3434, {}, {"SendReqWaterDungeonInfo"}},
        {"SendReqSimpleSecrectDuplInfo()", 3627, {}, {"SendReqReqSimpleSecrectDuplInfo"}},
        {"SendReqExitSimpleSecrectDupl()", 3641, {}, {"SendReqReqExitSimpleSecrectDupl"}},
        {"SendReqGetMailList()", 2032, {}, {"SendReqGetMailList"}},
        {"SendReqMainPlayerEnterScene(1)", 3003, Body(1)},
        {"SendReqRevive(1, 2)", 3077, Body(1, 2)},
        {"SendQueryMonsterByPosition(3, 4)", 4939, Body(3, 4), {"SendQueryMonsterByPosition x: 3 y: 4"}},
        {"SendSecretTeamStart(4)", 2907, Body(4), {"SendSecretTeamStart id:4"}},
        {"SendUpdateTeamLimit(5, 6)", 2909, Body(1000, 5, 6), {"SendUpdateTeamLimit"}},
        {"SendReqLeaveGame()", 2906, {}},
        {"SendReqLogout()", 1903, Body(i64(0))},
        {"SendSecretTeamHeadNoticePrepare()", 2289, {}, {"SendSecretTeamHeadNoticePrepare"}},
        {"SendReqRoomStart()", 2163, {}, {"SendReqRoomStart"}},
        {"SendQuitTreasureDupl()", 4941, {}, {"SendQuitTreasureDupl"}},
        {"SendReqFindTreasureCancel()", 3477, {}, {"SendReqFindTreasureCancel"}},
        {"SendReqFindTreasureCollect()", 3478, {}, {"SendReqFindTreasureCollect"}},
        {"SendReqStoneInfo()", 3738, {}},
        {"SendReqDianfengInfo()", 3646, {}},
        {"SendReqExpFubenCourage(2)", 13313, Body(2)},
        {"SendCreateRoom(3)", 2156, Body(3, 0, 0, 1), {"SendCreateRoom"}},
        {"SendReqSecretDungeonSweep(4, 2)", 3967, Body(4, 2), {"SendReqSecretDungeonSweep num:2, id:4"}},
        {"SendReqItemCompose(1, 2, 3, 4)", 3204, Body(1, 2, 4, 3)},
        {"SendReqStoneLvUp(9)", 3157, Body(9, 0)},
        {"SendReqChangeDir(1.5)", 3036, Body(1.5)},
        {"SendReqBreakSkill(7, 8, 1.0, 2.0)", 3056, Body(7), {"SendReqBreakSkill SkillID:7"}},
        {"SendReqDelMail({})", 2035, Body(0u), {"SendReqDelMail"}},
        {"SendReqGetMailItem({5, 6})", 2034, Body(2u, i64(5), i64(6)), {"SendReqGetMailItem count : 2"}},
        {"SendReqPickUpItem({1 << 40})", 3076, Body(1u, i64(1) << 40)},
        {"SendTrainMagicKey(5, 9)", 3626, Body(i64(5), 1u, i64(9), 1)},
        {"SendRequestMagicKeySkillLingWu(1, 2, {3, 4})",
         3879,
         Body(i64(1), i64(2), 2u, 3, 4),
         {"SendRequestMagicKeySkillLingWu magickId: 1 itemID:2  Count:2"}},
        {"SendRequestMagicKeySkillLingWu(1, 2, {})",
         3879,
         Body(i64(1), i64(2), 0u),
         {"SendRequestMagicKeySkillLingWu magickId: 1 itemID:2  Count:0"}},
        {"SendReqDianfengSave({})", 3644, Body(0u)},
        {"SendReqMagicKeyDecompose({})", 3655, Body(0u)},
        {"SendReqMagicKeyDecompose({Key(5), Key(6)})", 3655, Body(2u, i64(5), i64(6))},
        {"SendReqCastSkill(1, 2, 3.0, 4.0, 5.0, 6.0, 7.0)", 3050,
         Body(1, 0, i64(2), 3.0, 4.0, 5.f, 6.f, 7.f, i8(0))},
    };
    // The calls run through the script binding, not directly in C++, so the rows also check how
    // script numbers, tables and 64-bit ids are converted. TakeLines empties the log for the next
    // row.
    for (const auto& c : kCases) {
        LuaMgr::DoString(std::string("NetLogicGame.Instance:") + c.call);
        const sample::GameRequest request = Next();
        EXPECT_EQ(request.cmd, c.id) << c.call;
        EXPECT_EQ(request.body, c.body) << c.call;
        EXPECT_EQ(TakeLines(), c.log) << c.call;
    }
    // The rows compare what is sent and logged. This checks an effect on the client that outlasts
    // the loop: an id of 4 from the rows above is left in the manager.
    EXPECT_EQ(SecretDuplDataMgr::Instance()->EnterTeamID, 4) << "scripts read it";
}

TEST_F(Requests, CastsCarryAtMost127Targets) {
    std::vector<i64> targets(200);
    std::iota(targets.begin(), targets.end(), 1);
    // The number of targets travels in a signed byte, as the i8(0) at the end of the cast row
    // above shows, so 127 is the largest count it can hold. Of the targets 1 to 200 the first 127
    // must remain.
    front().SendReqCastSkill(1, 2, 0, 0, 0, 0, 0, targets);
    const sample::Bytes body = Next().body;
    MsgData_cCastMagic cast;
    NetReadBuffer in;
    in.Init(body, 0, i32(body.size()));
    // Decoding the body, instead of comparing bytes, shows that the count and the list that
    // follows it agree.
    cast.unpack(in);
    EXPECT_EQ(cast.TargetCount, 127);
    ASSERT_EQ(cast.TargetList.size(), 127u);
    EXPECT_EQ(cast.TargetList.back(), 127);
}

TEST_F(Requests, TakeTheGiftsOfAnyNumberOfMails) {
    // 700 ids are too many for one request and are split over two. Where the split falls is left
    // open: the sum covers two counts of 4 bytes and 700 ids of 8 bytes, 5608 in all, so no id is
    // lost or sent twice unnoticed.
    front().SendReqGetMailItem(std::vector<i64>(700, 5));
    const auto first = Next().body, second = Next().body;
    EXPECT_EQ(first.size() + second.size(), 2 * 4 + 700 * 8);
}

TEST_F(Requests, TextsThatDontFitTheirFieldAreRefused) {
    LogMgr::EnableLog = true;
    std::array<u8, 6> field{};
    // Fills the field to its last byte, which leaves no room for a terminating zero. That is still
    // accepted.
    const std::string full = "角色";  // two characters, six bytes
    EXPECT_TRUE(NetLogicGame::str2Bytes(full, field));
    EXPECT_TRUE(std::ranges::equal(field, full, {}, {}, [](char c) { return u8(c); }));
    // Cleared so that the comparison below can show that a refused text of seven bytes writes
    // nothing, not even the part that would fit.
    field = {};
    ExpectErrors(1);
    EXPECT_FALSE(NetLogicGame::str2Bytes("角色x", field));
    EXPECT_EQ(field, (std::array<u8, 6>{}));

    LuaMgr::Instance();
    // Index 1 holds the second letter, so scripts count the bytes of such a field from zero,
    // unlike their own tables.
    EXPECT_EQ(LuaMgr::DoString("local r = MsgData_cCreateRole() NetLogicGame.str2Bytes('AB', r.RoleName) "
                               "return r.RoleName[1]")
                  .at(0)
                  .As<int>(),
              'B');
}

// ---- teleports

TEST_F(Requests, TeleportsToNearPointsAreRefused) {
    LuaMgr::Instance();
    AddPlayer({10, 0, 20});
    MapMgr::Instance()->EnterMapId = 5;
    // The player stands at x 10, z 20 on map 5. The point (13, 20) is 3 units away and refused
    // with a tip, while (14, 20), 4 units away, is accepted below.
    front().SendTeleportRequest(1, 5, 13, 20);
    EXPECT_TRUE(NothingWasSent());
    EXPECT_FALSE(VRN_MoveMsgHub::bFly);
    EXPECT_NE(Tips(), "");
    // Switched on so that the next request can show that an accepted teleport ends automatic
    // fighting.
    CoreEntry::gAutoAIMgr()->SetAutoFight(true);
    front().SendTeleportRequest(1, 5, 14, 20);
    EXPECT_EQ(Next().body, Body(1, 5, 14, 20));
    EXPECT_TRUE(VRN_MoveMsgHub::bFly);
    EXPECT_FALSE(CoreEntry::gAutoAIMgr()->AutoFight());
    // The target equals the player's own position, a distance of 0, but on map 6. Nearness counts
    // just within the current map.
    front().SendTeleportRequest(1, 6, 10, 20);  // another map
    EXPECT_EQ(Next().body, Body(1, 6, 10, 20));
}

TEST_F(Requests, TeleportsNeedAPlayerWhoIsNotChangingMaps) {
    // There is no player yet, so both ways of asking for a teleport must give up quietly. The
    // single check at the end covers all four attempts.
    front().SendTeleportRequest(1, 6, 0, 0);
    front().DoTeleport(1, 6, 0, 0);
    AddPlayer({0, 0, 0});
    MapMgr::Instance()->IsLoading = true;
    front().DoTeleport(1, 6, 0, 0);
    // Reset before the portal flag is set, so that the last attempt is refused for the portal
    // alone.
    MapMgr::Instance()->IsLoading = false;
    PlayerData::Instance()->SetIsInPortal(true);
    front().DoTeleport(1, 6, 0, 0);
    EXPECT_TRUE(NothingWasSent());
    EXPECT_FALSE(VRN_MoveMsgHub::bFly);
}

TEST_F(Requests, AfterATeleportThePositionIsSent) {
    VRN_MoveMsgHub::bFly = true;
    MsgData_sTeleportResult result;
    result.Type = 2;
    result.Result = 1;
    // Without a player the result still ends the flight and fires its event, with Type and Result
    // in the two integer parameters, but there is no position to send.
    Receive(result);
    EXPECT_TRUE(NothingWasSent());
    EXPECT_FALSE(VRN_MoveMsgHub::bFly);
    ASSERT_EQ(events.size(), 1u);
    EXPECT_EQ(events[0].parameter.intParameter, 2);
    EXPECT_EQ(events[0].parameter.intParameter1, 1);

    CPlayerObject* player = AddPlayer({10.5f, 0, 20.25f});
    player->SetAutoPathFind(true);
    Receive(result);
    EXPECT_FALSE(player->AutoPathFind());
    // Positions are sent in thousandths: 10.5 and 20.25 become 10500 and 20250. The pair in front
    // is the same point moved back by one unit on both axes, 9500 and 19250.
    EXPECT_EQ(Next().body, Body(9500, 19250, 10500, 20250));
}

// ---- the connection

TEST_F(Requests, ANewConnectionKeepsTheHandlersAndForgetsTheTeleport) {
    VRN_MoveMsgHub::bFly = true;
    front().onConnectedGame(true, nullptr);
    EXPECT_FALSE(VRN_MoveMsgHub::bFly);
    // Events fired by connecting are dropped. Exactly one revive event must follow, so the
    // handlers were neither lost nor registered a second time.
    events.clear();
    Receive(MsgData_sRevive());
    EXPECT_EQ(TakeEvents(), std::vector<GameEvent>{GE_SC_REVIVE});
}

TEST_F(Requests, TheClientConnectsToAnotherServerAndBack) {
    sample::GameServer other;
    front().ConnectCross("localhost", other.Port());
    EXPECT_TRUE(front().IsCrossLinking);
    EXPECT_FALSE(NetMgr::HeartTick);
    // Linking is flagged at once, but the heartbeat rests until the new connection stands. Both
    // are awaited, as connecting takes time.
    ASSERT_TRUE(Until([&] { return other.Connections() == 1 && NetMgr::HeartTick; }));
    EXPECT_EQ(front().GetNowConnectHost(), "127.0.0.1");
    EXPECT_EQ(front().GetNowConnectPort(), other.Port());
    front().ConnectBackByCrossEnd("127.0.0.1", server.Port());
    // The second connection this server has seen: the first is the one the test started with, the
    // second is the return.
    ASSERT_TRUE(Until([&] { return server.Connections() == 2 && NetMgr::HeartTick; }));
    EXPECT_TRUE(front().IsCrossLinking);  // after a successful return, the scripts reset it
}

TEST_F(Requests, AFailedConnectionFiresAnEvent) {
    events.clear();
    // One error for each of the two failed attempts below. Without the setting a failure is just
    // logged; with it an event carrying false follows too.
    ExpectErrors(2);
    front().onConnectedGame(false, nullptr);
    EXPECT_TRUE(events.empty());
    Settings("OPEN_NEW_RECONNECT = 1");
    events.clear();
    front().onConnectedGame(false, nullptr);
    ASSERT_EQ(events.size(), 1u);
    EXPECT_EQ(events[0].ge, GE_ConnectedGame);
    EXPECT_FALSE(events[0].parameter.objParameter.As<bool>());
}

TEST_F(Requests, ALostConnectionFiresAnEvent) {
    using Codes = std::vector<int>;
    // Feeds a close and then an error into the network thread's callbacks and gathers the codes of
    // the resulting events. A close is reported as 0, an error with its own code.
    const auto lose = [&] {
        events.clear();
        Net().Reconnect()->netClientThread->onClose();
        Net().Reconnect()->netClientThread->onError(5);
        Codes codes;
        for (const Heard& heard : events)
            if (heard.ge == GE_CONNECT_CLOSE) codes.push_back(heard.parameter.intParameter);
        return codes;
    };
    EXPECT_EQ(lose(), (Codes{0, 5}));
    EXPECT_EQ(Tips(), "onConnectedError:5|");
    Settings("OPEN_NEW_RECONNECT = 1");
    const auto isConnectHeard = [&] {
        events.clear();
        Net().Reconnect()->netClientThread->onConnect(true, std::make_shared<IPEndPoint>("", 0));
        return std::ranges::find(events, GE_ConnectedGame, &Heard::ge) != events.end();
    };
    // Once the callbacks are removed, neither losing nor gaining a connection may be heard. Adding
    // them again must restore both, once each, as the codes {0, 5} show.
    front().RemoveConnectCB();
    EXPECT_EQ(lose(), Codes());
    EXPECT_FALSE(isConnectHeard());
    front().AddConnectCB();
    EXPECT_EQ(lose(), (Codes{0, 5}));
    EXPECT_TRUE(isConnectHeard());
}

}  // namespace
