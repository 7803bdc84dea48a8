/*
 * Drives the client's reconnection against the sample server: how it notices a lost connection,
 * who tells the player, and whether the login is resumed or ends on the login screen. A typical
 * test enters a map, connects, loses the link and connects again. It then compares the counted
 * events, the requests that reached the server and the text that the scripts keep in dialogs. With
 * OPEN_NEW_RECONNECT = 1 a loss is announced by GE_ReconnectEvent, and without it the client shows
 * a dialog itself. Step() advances the game's time, while Until() waits for effects of the
 * network.
 */
#include "actor/player_data.h"
#include "core/game_event.h"
#include "engine/objects/scene.h"
#include "handlers/net_logic_game.h"
#include "handlers/role_mgr.h"
#include "kit/net_world.h"
#include "kit/panel_world.h"
#include "messages/account.h"
#include "messages/scene.h"
#include "navigation/maps/map_mgr.h"
#include "script/localize_document.h"
#include "ui/panels/panel_mgr.h"
#include "world/move_msg_hub.h"

namespace {

struct Reconnect : WithPanels<NetWorld> {
    // Counts add up over a whole test, so a test with several rounds must clear them or expect
    // totals.
    std::map<int, int> events;

    void SetUp() override {
        WithPanels<NetWorld>::SetUp();
        for (const char* scene : {"VRN_SceneRole", "VRN_SceneLogin"}) engine::RegisterScene(scene, [] {});
        auto config = std::make_shared<UIPanelConfig>();
        config->templatePath = "ui/plain";
        Panels().RegPanel(config, "UICommonTk");
        // The qualified name calls PanelManager's own version, not an override.
        Panels().PanelManager::Init();
        for (GameEvent ge :
             {GE_ReconnectEvent, GE_EVENT_NET_RECONNECT_START, GE_CONNECT_CLOSE, GE_CLEANUP_USER_DATA})
            CoreEntry::gEventMgr()->AddListener(ge, [this](GameEvent e, EventArg) { ++events[e]; });
    }
    void ShowDialog(bool shown) {
        if (shown)
            Panels().ShowDialog("UICommonTk");
        else
            Panels().HideDialog("UICommonTk");
    }
    // Reconnection starts only once the player is on a map, so most tests need this before they
    // lose the link. The loading flag is cleared by hand, because it would hold back dialogs and
    // the return to the login screen.
    void EnterRoleSelect() {
        MapMgr::Instance()->EnterRoleSelectScene();
        Step(1, 0.1);
        MapMgr::Instance()->IsLoading = false;
    }
    void ConnectGame() {
        // The count has to be taken before connecting. Otherwise a quick connection would already
        // be in it, and WaitForLink() would wait for another.
        const int before = server.Connections();
        NetLogicGame::Instance()->connectGame("127.0.0.1", server.Port());
        WaitForLink(before);
    }
    // Lets the server end the connection with a message, unlike server.Cut(). The reason 9 turns
    // up again in the dialog's text. A failed ASSERT leaves only this helper, and the test itself
    // goes on.
    void LoseLink() {
        MsgData_sCloseLink close;
        close.m_i4reason = 9;
        server.Send(MsgData_sCloseLink::kId, close);
        ASSERT_TRUE(Until([&] { return !Net().IsNetConnectted(); }));
    }
    // Reads as an empty string until a dialog has been shown.
    std::string Dialogs() { return ScriptGlobals().GetOr<std::string>("dialogs"); }
};

TEST_F(Reconnect, AsksTheServerToResumeTheLogin) {
    Settings("OPEN_NEW_RECONNECT = 1");
    EnterRoleSelect();
    ConnectGame();
    RoleMgr::Instance()->AccountIDBytes[0] = 'a';
    RoleMgr::Instance()->ServerId = 12;
    LoseLink();
    EXPECT_EQ(events[GE_ReconnectEvent], 1);
    EXPECT_EQ(events[GE_CONNECT_CLOSE], 1);
    Step(1, 0.1);
    EXPECT_EQ(Dialogs(), "");
    ConnectGame();
    ASSERT_TRUE(Until([&] { return server.Count(MsgData_cReconnect::kId) == 1; }));
    NetReadBuffer in;
    // The reference request points into this copy, which must outlive it. The wait above makes
    // sure that find() has a match to dereference.
    const auto requests = server.Requests();
    const auto& request = *std::ranges::find(requests, MsgData_cReconnect::kId, &sample::GameRequest::cmd);
    in.Init(request.body, 0, i32(request.body.size()));
    MsgData_cReconnect record;
    record.unpack(in);
    EXPECT_EQ(record.Account[0], 'a');
    EXPECT_EQ(record.Status, 0);
    EXPECT_EQ(record.ServerID, 12);
    // The sample server doesn't know the cookie and refuses.
    EXPECT_TRUE(Until([&] { return !Dialogs().empty(); }));
    EXPECT_EQ(VRN_NetReconnect::CloseReason, -2);
    // Still 1, as a refusal must not start another round of reconnecting.
    EXPECT_EQ(events[GE_ReconnectEvent], 1);

    for (const MapMgr::MapType map : {MapMgr::Map_Common, MapMgr::Map_CrossServer}) {
        MapMgr::Instance()->m_curMapType = map;
        Net().Reconnect()->ReqReconnect();
        // Each round adds one request to the first. The expected totals come from the enumerators'
        // numbers, so renumbering MapType would break this line.
        ASSERT_TRUE(Until([&] { return server.Count(MsgData_cReconnect::kId) == 1 + map; }));
    }
}

TEST_F(Reconnect, StartsWhenTheConnectionBreaks) {
    EnterRoleSelect();
    ConnectGame();
    server.Cut();
    // With TCP, a send right after the break may still succeed, so the client keeps sending until
    // the failure is noticed.
    EXPECT_TRUE(Until([&] {
        Net().send(1234);
        return events[GE_EVENT_NET_RECONNECT_START] == 1;
    }));
    // How many errors are logged depends on timing, so the number is taken from the log instead of
    // being tested.
    ExpectErrors(int(std::ranges::count(log, engine::LogKind::Error, &engine::LogEntry::kind)));
}

// Opening a panel hides the dialog, and during a load the player can't return to the login screen.
TEST_F(Reconnect, ShowsARefusalUntilThePlayerReturnsToTheLogin) {
    Settings("OPEN_NEW_RECONNECT = 1");
    EnterRoleSelect();
    ConnectGame();
    LoseLink();
    ConnectGame();
    ASSERT_TRUE(Until([&] { return !Dialogs().empty(); }));
    // Looks for a change of the text within half a second, so it notices a repeated dialog only if
    // that changes the text.
    const auto isToldAgain = [&] {
        const std::string before = Dialogs();
        Step(0.5, 0.1);
        return Dialogs() != before;
    };
    ShowDialog(true);
    EXPECT_FALSE(isToldAgain());
    // During a load, onOk() causes no cleanup. The refusal therefore stays in force and is shown
    // again as soon as the load is over.
    MapMgr::Instance()->IsLoading = true;
    LuaMgr::DoString("onOk()");
    ShowDialog(false);
    EXPECT_FALSE(isToldAgain());
    EXPECT_EQ(events[GE_CLEANUP_USER_DATA], 0);
    MapMgr::Instance()->IsLoading = false;
    EXPECT_TRUE(isToldAgain());
    LuaMgr::DoString("onOk()");
    EXPECT_EQ(events[GE_CLEANUP_USER_DATA], 1);
    EXPECT_FALSE(isToldAgain());
}

// Messages with the role's data were lost with the connection, so the login can't be resumed.
TEST_F(Reconnect, ReturnsToTheLoginIfThePlayerHadNotReachedAMap) {
    // The server grants the resumption here, so the return to the login screen is the client's own
    // decision.
    server.Handle(MsgData_cReconnect::kId, [&](const sample::GameRequest& request) {
        server.SendTo(request.connection, MsgData_sReconnect::kId, MsgData_sReconnect());
    });
    RoleMgr::Instance()->Init();
    for (const bool isLoading : {false, true}) {
        EnterRoleSelect();
        ConnectGame();
        RoleMgr::Instance()->SendReqEnterGame("ann", "", "", "", "", "", 1, 1, 0, 0, 7);
        LoseLink();
        MapMgr::Instance()->IsLoading = isLoading;
        // Drops the events of the loss, so that the cleanup counted below belongs to the new
        // connection.
        events.clear();
        ConnectGame();
        EXPECT_TRUE(Until([&] { return events[GE_CLEANUP_USER_DATA] == 1; }));
        engine::Clock::SetScale(1);
        Step(0.2, 0.1);
        engine::Clock::SetScale(0.02f);
        EXPECT_EQ(MapMgr::Instance()->CurMapType(), MapMgr::Map_Login);
        MapMgr::Instance()->IsLoading = false;
    }
}

// The server answers heartbeats, but no other message.
TEST_F(Reconnect, ResumesTheLoginAndThenLogsInAgainWhenAnswersAreMissing) {
    Settings("OPEN_NEW_RECONNECT = 1");
    server.Handle(MsgData_cReconnect::kId, [](const sample::GameRequest&) {});
    RoleMgr::Instance()->IsLogin = true;
    EnterRoleSelect();
    ConnectGame();
    // The client tolerates about 30 seconds of silence: there is no request after 29, but one
    // after 31. The wait for its answer is as long. After 31 + 28 = 59 seconds in all it still
    // runs, and after 62 it has ended.
    Step(29, 0.1);
    EXPECT_EQ(server.Count(MsgData_cReconnect::kId), 0);
    Step(2, 0.1);
    // Gives the request time to arrive while the test's clock stands still.
    EXPECT_TRUE(kit::WaitFor([&] { return server.Count(MsgData_cReconnect::kId) == 1; }));
    Step(28, 0.1);
    EXPECT_EQ(events[GE_CLEANUP_USER_DATA], 0);
    Step(3, 0.1);
    EXPECT_EQ(events[GE_CLEANUP_USER_DATA], 1);
    // An unanswered request isn't repeated. The client gives up and logs in again.
    EXPECT_EQ(server.Count(MsgData_cReconnect::kId), 1);
    EXPECT_TRUE(Tips().starts_with(LocalizeDocument::GetDoc(1101))) << Tips();
    ExpectErrors(1);
}

// A dead player can't go on until the server has answered his request.
TEST_F(Reconnect, ResumesTheLoginWhenTheAnswerToARevivalIsMissing) {
    constexpr i64 kOwn = 7, kOther = 8;
    const auto revive = [](i64 role, int result) {
        MsgData_sRevive answer;
        answer.RoleID = role;
        answer.Result = result;
        return answer;
    };
    server.Handle(MsgData_cReconnect::kId, [&](const sample::GameRequest& request) {
        server.SendTo(request.connection, MsgData_sReconnect::kId, MsgData_sReconnect());
    });
    EnterRoleSelect();
    ConnectGame();
    PlayerData::Instance()->RoleID = kOwn;
    VRN_NetReconnect& reconnect = *Net().Reconnect();
    const struct {
        const char* name;
        std::optional<MsgData_sRevive> answer;
        bool resumes;
    } kCases[] = {
        {"no answer", {}, true},
        {"the player's revival", revive(kOwn, 0), false},
        {"another player's revival", revive(kOther, 0), true},
        {"a refusal, which names no player", revive(0, 1), false},
    };
    int cases = 0;
    for (const auto& c : kCases) {
        const int before = server.Count(MsgData_cReconnect::kId);
        // Starts the wait, which ends after about 30 seconds. The case is judged 20 + 11 = 31
        // seconds after this call, but only 11 after the second one. If the second call restarted
        // the wait, the cases that should resume would send no request in time.
        reconnect.awaited.ExpectRevival();
        Step(20, 0.1);
        reconnect.awaited.ExpectRevival();  // the player presses the button again, which doesn't prolong the wait
        if (c.answer) reconnect.netClientThread->Handle(MsgData_sRevive::kId, sample::Pack(*c.answer));
        Step(11, 0.1);
        Net().send(1234);  // arrives after all other requests
        // Requests with 1234 add up over the cases, so their number must equal that of the cases
        // so far. Once the latest has arrived, an earlier request to resume has been counted too.
        ++cases;
        ASSERT_TRUE(Until([&] { return server.Count(1234) == cases; }));
        // The flag compares as a number: true demands exactly one new request, false none.
        EXPECT_EQ(server.Count(MsgData_cReconnect::kId) - before, c.resumes) << c.name;
        // The next case must not begin while the answer to this resumption is pending.
        EXPECT_TRUE(Until([&] { return !reconnect.awaited.ExpectsLogin(); }));
    }
}

// Until then, the client refuses to walk or teleport the player anywhere.
TEST_F(Reconnect, ATeleportWithoutAnAnswerIsForgotten) {
    EnterRoleSelect();
    ConnectGame();
    VRN_MoveMsgHub::bFly = true;
    // The flag has to survive 25 seconds and be gone after 35, so the limit lies between them.
    Step(25, 0.5);
    EXPECT_TRUE(VRN_MoveMsgHub::bFly);
    Step(10, 0.5);
    EXPECT_FALSE(VRN_MoveMsgHub::bFly);
}

TEST_F(Reconnect, StartsWhenTheNextServerHasAnUnknownHost) {
    Settings("OPEN_NEW_RECONNECT = 1");
    EnterRoleSelect();
    NetLogicGame& front = *NetLogicGame::Instance();
    // Both ways to change servers must fail alike. The name contains a space and has the reserved
    // ending .invalid, so the lookup fails on any network.
    for (const auto change : {&NetLogicGame::ConnectCross, &NetLogicGame::ConnectBackByCrossEnd}) {
        ConnectGame();
        Step(1, 0.1);
        events.clear();
        front.IsCrossLinking = true;
        EXPECT_THROW((front.*change)("no such host.invalid", 1), engine::SocketError);
        EXPECT_FALSE(front.IsCrossLinking);
        EXPECT_EQ(events[GE_ReconnectEvent], 1);
    }
}

TEST_F(Reconnect, BeginsAgainAfterALoad) {
    Settings("OPEN_NEW_RECONNECT = 1");
    EnterRoleSelect();
    ConnectGame();
    // The loads without a loss come first, because events isn't cleared between rounds. With a
    // loss, the event is fired during the load and once more when the load ends, which makes 2.
    for (const bool isLost : {false, false, true}) {
        CoreEntry::gEventMgr()->TriggerEvent(GE_BEGIN_LOADSCENE);
        if (isLost) LoseLink();
        Step(0.2, 0.1);
        EXPECT_EQ(events[GE_ReconnectEvent], isLost ? 1 : 0);
        CoreEntry::gEventMgr()->TriggerEvent(GE_LOADSCENE_FINISH);
        EXPECT_EQ(events[GE_ReconnectEvent], isLost ? 2 : 0);
    }
}

// The load fails because the connection stays lost, and the player returns to the login screen.
TEST_F(Reconnect, ForgetsALossDuringALoadWithTheOldLogin) {
    // The round without a second loss has to come first, since nothing empties dialogs in between.
    for (const bool isLostAgain : {false, true}) {
        EnterRoleSelect();
        ConnectGame();
        Fire(GE_BEGIN_LOADSCENE);
        LoseLink();
        Step(0.2, 0.1);
        // Gives up the login in the middle of a load that never reports its end. If the loss were
        // remembered, the end of the next load would show a dialog although the new connection is
        // fine.
        Net().Reconnect()->RequestToLogin();
        engine::Clock::SetScale(1);
        Step(0.2, 0.1);
        engine::Clock::SetScale(0.02f);
        MapMgr::Instance()->IsLoading = false;

        EnterRoleSelect();
        ConnectGame();
        if (isLostAgain) {
            LoseLink();
            Step(0.2, 0.1);
        } else {
            Fire(GE_BEGIN_LOADSCENE);
            Fire(GE_LOADSCENE_FINISH);
        }
        EXPECT_EQ(Dialogs().empty(), !isLostAgain) << Dialogs();
    }
}

TEST_F(Reconnect, TellsWhyTheLoginCantBeResumed) {
    EnterRoleSelect();
    ConnectGame();
    // A call of this function would overwrite the text and so fail the comparisons below.
    LuaMgr::DoString("Common.ReconnectSwitchLine = function() dialogs = 'not on a map' end");
    auto wait = std::make_shared<UIPanelConfig>();
    wait->templatePath = "ui/plain";
    Panels().RegPanel(wait, "UIWaitDialog");
    // After the refusals, a further attempt succeeds.
    for (const auto& [result, doc] : {std::pair(1, 1101), {2, 1102}, {3, 1103}, {0, 0}}) {
        Panels().ShowDialog("UIWaitDialog");  // as scripts may do until the answer arrives
        LuaMgr::DoString("dialogs = ''");
        MsgData_sReconnect answer;
        answer.Result = result;
        // The answer is handed straight to the client without a request, so the wait for it has to
        // be started by hand.
        Net().Reconnect()->awaited.ExpectResume();
        Net().Reconnect()->netClientThread->Handle(MsgData_sReconnect::kId, sample::Pack(answer));
        Step(0.2, 0.1);
        EXPECT_FALSE(Net().Reconnect()->awaited.ExpectsLogin());
        EXPECT_FALSE(Panels().IsShow("UIWaitDialog"));
        // A doc of 0 marks the success, after which no dialog may appear.
        EXPECT_TRUE(doc ? Dialogs().starts_with(LocalizeDocument::GetDoc(doc)) : Dialogs().empty()) << Dialogs();
    }
}

TEST_F(Reconnect, StartsWhenACrossServerRefusesTheConnection) {
    Settings("OPEN_NEW_RECONNECT = 1");
    EnterRoleSelect();
    ConnectGame();
    int closed = 0;
    {
        // The server exists only to find a free port. Once the block ends nobody listens there, so
        // the connection is refused at once.
        const sample::GameServer gone;
        closed = gone.Port();
    }
    NetLogicGame::Instance()->ConnectCross("127.0.0.1", closed);
    EXPECT_TRUE(Until([&] { return events[GE_ReconnectEvent] == 1; }));
    EXPECT_FALSE(NetLogicGame::Instance()->IsCrossLinking);
    ExpectErrors(int(std::ranges::count(log, engine::LogKind::Error, &engine::LogEntry::kind)));
}

TEST_F(Reconnect, ShowsItsDialogAtOnceAfterALoad) {
    EnterRoleSelect();
    ConnectGame();
    Fire(GE_BEGIN_LOADSCENE);
    Fire(GE_LOADSCENE_FINISH);
    LoseLink();
    Step(0.2, 0.1);
    // The load has ended, so nothing may hold the dialog back any longer and two frames are enough
    // for it. The 9 is the reason sent by LoseLink().
    EXPECT_TRUE(Dialogs().starts_with(LocalizeDocument::GetDoc(1102) + "9|")) << Dialogs();
}

TEST_F(Reconnect, ShowsADialogUnlessTheScriptsDoSo) {
    EnterRoleSelect();
    ConnectGame();
    CoreEntry::gEventMgr()->TriggerEvent(GE_BEGIN_LOADSCENE);
    CoreEntry::gEventMgr()->OnLoadSceneRecycle();  // a change of scene must not remove the client's listeners
    LoseLink();
    const std::string lost = LocalizeDocument::GetDoc(1102) + "9|";
    EXPECT_EQ(events[GE_EVENT_NET_RECONNECT_START], 1);
    Step(1, 0.1);
    EXPECT_EQ(Dialogs(), "");
    // The end of the load shows the postponed dialog at once, without a further frame.
    CoreEntry::gEventMgr()->TriggerEvent(GE_LOADSCENE_FINISH);
    EXPECT_EQ(Dialogs(), lost);
    ShowDialog(true);
    // Equality with lost also proves that the dialog was shown only once. A repetition would
    // change the text.
    Step(1, 0.1);
    EXPECT_EQ(Dialogs(), lost);

    LuaMgr::DoString("onOk()");  // back to the login screen
    EXPECT_EQ(events[GE_CLEANUP_USER_DATA], 1);
    EXPECT_FALSE(Net().IsLogin());
    engine::Clock::SetScale(1);
    Step(0.2, 0.1);
    EXPECT_EQ(MapMgr::Instance()->CurMapType(), MapMgr::Map_Login);
    ShowDialog(false);
    Step(1, 0.1);
    EXPECT_EQ(Dialogs(), lost);
}

// If the connection was lost while the application was in the background, the client returns to the login screen.
// It does so before it fires GE_GAME_PAUSE for the return.
TEST_F(Reconnect, ReturnsToTheLoginIfTheConnectionWasLostInTheBackground) {
    CoreEntry::Instance();
    EnterRoleSelect();
    ConnectGame();
    std::string heard;
    CoreEntry::gEventMgr()->AddListener(GE_GAME_PAUSE, EventMgr::EventFunction([&](GameEvent, EventArg p) {
                                            // Notes the event's parameter and the number of
                                            // cleanups so far. The first absence gives "1:0 0:0".
                                            // On the return after the loss the cleanup has already
                                            // happened when the event arrives, which gives "0:1".
                                            heard += engine::Format("{0}:{1} ", p->intParameter,
                                                                    events[GE_CLEANUP_USER_DATA]);
                                        }));
    const auto leaveAndComeBack = [] { engine::SetPaused(true), engine::SetPaused(false); };
    leaveAndComeBack();
    LoseLink();
    leaveAndComeBack();
    EXPECT_EQ(heard, "1:0 0:0 1:0 0:1 ");
}

TEST_F(Reconnect, ReturnsToTheLoginWhenScriptsEndAPauseWithoutAConnection) {
    CoreEntry::Instance();
    EnterRoleSelect();
    ConnectGame();
    // With a working connection, the end of a pause must not end the login.
    Fire(GE_MSG_END_PAUSE_GAME);
    EXPECT_EQ(events[GE_CLEANUP_USER_DATA], 0);
    LoseLink();
    Fire(GE_MSG_END_PAUSE_GAME);
    EXPECT_EQ(events[GE_CLEANUP_USER_DATA], 1);
}

TEST_F(Reconnect, WaitsUntilAnOpenDialogCloses) {
    EnterRoleSelect();
    ConnectGame();
    ShowDialog(true);
    LoseLink();
    Step(1, 0.1);
    // The open dialog postpones the start of the reconnection but doesn't cancel it.
    EXPECT_EQ(events[GE_EVENT_NET_RECONNECT_START], 0);
    ShowDialog(false);
    Step(0.2, 0.1);
    EXPECT_EQ(events[GE_EVENT_NET_RECONNECT_START], 1);
    ShowDialog(true);  // tells the player of the lost connection
    ConnectGame();
    // Once the client is connected again, the message about the loss is out of date and must
    // disappear by itself.
    EXPECT_TRUE(Until([&] { return !Net().Reconnect()->IsTipsDialogShow(); }));
}

TEST_F(Reconnect, ResumesTheLoginIfTheScriptsConnectBehindADialog) {
    EnterRoleSelect();
    ConnectGame();
    ShowDialog(true);
    LoseLink();
    ConnectGame();
    // The dialog has stayed open since before the loss, so the client couldn't start on its own.
    // The new connection alone must lead to the request.
    EXPECT_TRUE(Until([&] { return server.Count(MsgData_cReconnect::kId) == 1; }));
}

TEST_F(Reconnect, StartsOnlyInTheGameAndWhenTheNetworkIsUnreachable) {
    ConnectGame();
    LoseLink();  // the player isn't on a map yet
    // In Winsock, 10051 means an unreachable network and 10060 a timeout. The first has no effect
    // before the player is on a map, and the second has none even there.
    Net().Reconnect()->onConnectedError(10051);
    EXPECT_EQ(events[GE_EVENT_NET_RECONNECT_START], 0);
    EnterRoleSelect();
    Net().Reconnect()->onConnectedError(10060);
    EXPECT_EQ(events[GE_EVENT_NET_RECONNECT_START], 0);
    // The same error reported twice must start the reconnection only once.
    for (int i = 0; i < 2; ++i) Net().Reconnect()->netClientThread->onError(10051);
    EXPECT_EQ(events[GE_EVENT_NET_RECONNECT_START], 1);
}

TEST_F(Reconnect, ConnectingIsCancelledWhenTheScriptsFail) {
    LuaMgr::Instance();
    // Without the scripts' Net table connectGame() throws, and the attempt must be dropped along
    // with it. Otherwise the callback would be called during the 30 seconds below.
    LuaMgr::DoString("Net = nil");
    EXPECT_THROW(NetLogicGame::Instance()->connectGame("127.0.0.1", server.Port()), engine::NullReference);
    int ends = 0;
    Net().addConnectCB([&](bool, const std::shared_ptr<IPEndPoint>&) { ++ends; });
    engine::Clock::SetScale(1);
    Step(30, 0.5);  // any attempt to connect would have succeeded or timed out
    EXPECT_EQ(ends, 0);
    EXPECT_FALSE(Net().IsNetConnectted());
}

}  // namespace
