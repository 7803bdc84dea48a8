#include "activities/arena/arena_mgr.h"
#include "client/play.h"
#include "handlers/net_logic_game.h"
#include "messages/dungeons.h"
#include "net/manager.h"
#include "ui/panels/panel_mgr.h"
#include "world/entity_mgr.h"
#include "world/things/portal_object.h"

namespace {

// When an awaited answer is missing for half a minute, the client resumes its login or logs in again. These tests
// check that it doesn't do so in a healthy game.
class Undisturbed : public Play {
protected:
    void SetUp() override {
        Play::SetUp();
        ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
        logins_ = world.server.Count(VRNMsgData_cLogin::kId);
    }
    void ExpectPeace(double seconds = 40) {
        Wait(seconds);
        EXPECT_EQ(world.server.Count(MsgData_cReconnect::kId), resumes_) << Lines();
        EXPECT_EQ(world.server.Count(VRNMsgData_cLogin::kId), logins_) << Lines();
    }
    int resumes_ = 0, logins_ = 0;
};

TEST_F(Undisturbed, ByARevivalAndRepeatedRefusals) {
    Kill();
    ASSERT_TRUE(Until([&] { return !Body().Dead() && !Player()->IsDeath(); }, 60)) << Lines();
    MsgData_sCastMagic cast;
    cast.ResultCode = -1;
    MsgData_sStructDefResult plant;  // as if many players want to gather the same plant
    plant.result = -1;
    for (int i = 0; i < 40; ++i) {
        Tell(cast);
        Tell(plant);
        ExpectPeace(1);
    }
}

// Without an answer, a dead player could never play on.
TEST_F(Undisturbed, UnlessTheAnswerToARevivalIsMissing) {
    world.server.Handle(MsgData_cRevive::kId, [](const sample::GameRequest&) {});
    Kill();
    EXPECT_TRUE(Until([&] { return world.server.Count(MsgData_cReconnect::kId) > resumes_; }, 60)) << Lines();
    EXPECT_GT(world.server.Count(MsgData_cRevive::kId), 0);
}

TEST_F(Undisturbed, ByADungeonOnTheSameMap) {
    Tell(MsgData_sEnterDungeonResult());
    ExpectPeace();
    Send(kRidge);  // the result of the request may also arrive after the map change
    ASSERT_TRUE(Until([] { return MapMgr::Instance()->IsLoading; }, 20)) << Lines();
    Tell(MsgData_sEnterDungeonResult());
    ExpectPeace();
}

// The server accepts the use of a portal, but sends no map change. That is right only if the portal leads to the
// same map; otherwise the client must resume its login.
TEST_F(Undisturbed, ByAPortalToTheSameMap) {
    for (const int target : {kQingyun, kRidge}) {
        SCOPED_TRACE(target);
        const i64 portal = world.With([id = Me().id](sample::GameWorld& w) {
            const auto found = std::ranges::find_if(w.objects, [](const auto& entry) {
                return entry.second.type == GameObject::Portal && entry.second.map == kQingyun;
            });
            w.Send(w.players.at(id), kQingyun, found->second.at - engine::Vec2(8, 0));
            return found->first;
        });
        const auto known = [&] {
            return dynamic_cast<VRN_CPortalObject*>(CoreEntry::gEntityMgr()->GetPortalByServerID(portal));
        };
        ASSERT_TRUE(Until([&] { return MapMgr::Instance()->IsLoading; }, 30)) << Lines();
        ASSERT_TRUE(Until([&] { return IsInMap(kQingyun) && known(); }, 30)) << Lines();
        known()->PortalCfg().Set("targetMap", target);
        MsgData_sStructDefResult answer;
        answer.cID = portal;
        Tell(answer);
        resumes_ += target == kRidge;
        ExpectPeace(35);
    }
}

// A flight is refused, ends at a place on the same map that the server chooses, or leads to another map.
TEST_F(Undisturbed, ByFlights) {
    NetLogicGame& front = *NetLogicGame::Instance();
    front.DoTeleport(0, 999, 1, 1);
    Wait(2);
    world.server.HandleNext(MsgData_cTeleport::kId,
                            [&](const sample::GameRequest&) { Tell(MsgData_sTeleportResult()); });
    front.DoTeleport(0, 0, 1, 1);
    ExpectPeace();
    front.DoTeleport(0, kRidge, 1, 1);
    ASSERT_TRUE(Until([&] { return IsInMap(kRidge); }, 60)) << Lines();
    ExpectPeace();
}

TEST_F(Undisturbed, ByAnArenaWithoutAnOpponent) {
    world.server.Handle(MsgData_cReqArenaChallenge::kId, [](const sample::GameRequest&) {});
    ArenaMgr::Instance()->SendReqChallenge(1);
    Wait(5);
    Send(kArena);  // there is no opponent in the arena
    ExpectPeace();
}

TEST_F(Undisturbed, ByLeavingTheArenaTwice) {
    ArenaMgr::Instance()->SendReqChallenge(1);
    ASSERT_TRUE(Until([&] { return IsInMap(kArena) && ArenaMgr::Instance()->IsArenaFight(); }, 60)) << Lines();
    ASSERT_TRUE(Until([&] { return MapMgr::Instance()->EnterMapId != kArena; }, 120)) << Lines();
    ArenaMgr::Instance()->SendReqExitArena();
    ExpectPeace();
}

TEST_F(Undisturbed, ByLeavingTheArenaBeforeItHasLoaded) {
    ArenaMgr::Instance()->SendReqChallenge(1);
    ASSERT_TRUE(Until([&] { return Body().map == kArena && MapMgr::Instance()->IsLoading; }, 60)) << Lines();
    ArenaMgr::Instance()->SendReqExitArena();
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    ExpectPeace();
}

TEST_F(Undisturbed, ByASlowAnswerToAReconnect) {
    world.server.Disturb([](i16 cmd) {
        return cmd == MsgData_sReconnect::kId ? sample::GameServer::Fate::ComesLate
                                              : sample::GameServer::Fate::Arrives;
    });
    world.server.Cut();
    ASSERT_TRUE(Until([&] { return world.server.Count(MsgData_cReconnect::kId) == 1; }, 60)) << Lines();
    resumes_ = 1;
    ExpectPeace(20);
    world.server.Disturb({});
    world.server.SendLate();
    ExpectPeace();
    ExpectErrorsOfLostLinks();
}

// If the server doesn't answer the attempt to resume the login, the client must not resume again, but log in from
// the start.
TEST_F(Undisturbed, ByASecondAttemptToResumeTheLogin) {
    world.server.Handle(MsgData_cTeleport::kId, [&](const sample::GameRequest&) {
        Tell(MsgData_sTeleportResult());  // the map change never arrives
    });
    world.server.Handle(MsgData_cReconnect::kId, [](const sample::GameRequest&) {});
    NetLogicGame::Instance()->DoTeleport(0, kRidge, 1, 1);
    ASSERT_TRUE(Until([&] { return world.server.Count(VRNMsgData_cLogin::kId) > logins_; }, 120)) << Lines();
    EXPECT_EQ(world.server.Count(MsgData_cReconnect::kId), 1);
    ExpectErrors(1);
}

// If the server sends the player to several maps during a load, the last one counts. The client reports the
// player's arrival only there.
TEST_F(Undisturbed, ByAnotherMapChangeDuringALoad) {
    for (const double seconds : {0.1, 2.0, 4.0, 6.0}) {
        SCOPED_TRACE(seconds);
        Send(kRidge);
        ASSERT_TRUE(Until([] { return MapMgr::Instance()->IsLoading; }, 20)) << Lines();
        Until([] { return !MapMgr::Instance()->IsLoading; }, seconds);
        const int before = world.server.Count(MsgData_cMainPlayerEnterScene::kId);
        Send(kCamp);
        Send(kQingyun);
        ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
        EXPECT_EQ(world.server.Count(MsgData_cMainPlayerEnterScene::kId), before + 1);
        EXPECT_TRUE(Until([] { return CoreEntry::gActorMgr()->GetActorByConfigID(3001); }, 20)) << Lines();
    }
    // The last map may be the one that is already loading.
    Send(kRidge);
    ASSERT_TRUE(Until([] { return MapMgr::Instance()->IsLoading; }, 20)) << Lines();
    Send(kQingyun);
    Send(kRidge);
    ASSERT_TRUE(Until([&] { return IsInMap(kRidge); }, 60)) << Lines();
    ExpectPeace();
}

}  // namespace
