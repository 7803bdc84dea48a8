/*
 * Follows the client from its entry component through the channel, the update and the scripts to
 * the choice of a role, and on to logout and quitting. Begin registers empty scenes, so the active
 * scene tells how far the start has come. The tests play the platform's part by giving the host
 * answers and by firing the events that the platform would cause. Where the work of the scripts is
 * spread over frames, they replace the clock too. Other tests check that the models have their
 * data before the scripts read it, and lose it when another role enters.
 */
#include <chrono>

#include "activities/quests/task_mgr.h"
#include "activities/quests/tong_ji_mgr.h"
#include "actor/player_data.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/main_handler.h"
#include "engine/interface/canvas.h"
#include "engine/interface/graphic.h"
#include "engine/interface/shortcut.h"
#include "engine/objects/scene.h"
#include "engine/services/host_bridge.h"
#include "features/growth/magic_key_data_mgr.h"
#include "features/growth/nei_gongin_data_mgr.h"
#include "features/growth/perfusion_mgr.h"
#include "features/growth/shen_bing_mgr.h"
#include "features/growth/shield_mgr.h"
#include "features/growth/treasure_mgr.h"
#include "features/items/bag_data.h"
#include "features/items/equip_data_mgr.h"
#include "features/items/stone_data.h"
#include "features/social/guild_data.h"
#include "features/social/team_data.h"
#include "handlers/role_mgr.h"
#include "kit/client.h"
#include "lua/script_fn.h"
#include "messages/appearance.h"
#include "messages/bounty_quests.h"
#include "messages/dungeons.h"
#include "messages/growth.h"
#include "messages/magic_keys.h"
#include "navigation/maps/map_mgr.h"
#include "net/packet.h"
#include "script/lua_mgr.h"
#include "start/game_function.h"
#include "start/game_init_entry.h"
#include "start/lua_stages.h"

namespace {

class Start : public Client {
protected:
    // Ship takes the two texts in the opposite order. Scenes and settings must be there before the
    // entry component is added, because the single frame at the end already loads the next scene.
    void Begin(const std::string& updateSettings, const std::string& settings = {}) {
        for (const char* scene : {"VRN_SceneAssets", "VRN_SceneLua", "VRN_SceneLogin", "VRN_SceneRole"})
            engine::RegisterScene(scene, [] {});
        Ship(settings, updateSettings);
        engine::NewObject("entry")->Add<VRN_GameInitEntry>();
        Step();
    }
    void TearDown() override {
        Client::TearDown();
        // The host belongs to the engine and not to the fixture, so it would otherwise carry its
        // answers into the next test.
        engine::SetHost(nullptr);
    }
};

TEST_F(Start, GoesToTheUpdateWithoutAChannel) {
    Begin("");
    EXPECT_EQ(engine::ActiveScene(), "VRN_SceneAssets");
    EXPECT_EQ(engine::Prefs::GetText("Language"), "Chinese");
    EXPECT_TRUE(engine::Find("ThirdPartyObj"));
    EXPECT_TRUE(engine::Find("CoreRoot"));
    EXPECT_TRUE(engine::Device().neverSleeps);
    EXPECT_TRUE(RoleMgr::Instance()->IsUpMode());
}

TEST_F(Start, AsksThePhoneForNotchesAndReportsOfCrashes) {
    Begin("", "IS_BUGLY = 1\nCrashReportId = 7");
    // The start sends other requests too, so the test joins them all and searches for the two that
    // matter. The 7 in the second one is the CrashReportId from the settings.
    std::string asked;
    for (const auto& request : dynamic_cast<engine::RecordingHost&>(engine::Host()).requests)
        asked += request.Text() + " ";
    for (const char* request : {"getInstance()", "initCrashReport(none, 7, False)"})
        EXPECT_NE(asked.find(request), asked.npos) << asked;
}

// The operators of other servers set their own keys in the host's configuration.
TEST_F(Start, UsesTheKeysOfTheHost) {
    // The answer has to be in place before Begin, because the keys are fetched during the start.
    dynamic_cast<engine::AnsweringHost&>(engine::Host()).answers["GetMetaData"] =
        [](const engine::HostValues& args) {
            const auto name = engine::HostAs<std::string>(args[1]);
            return engine::HostValue(name == "EncryptKey" ? std::string(60, '1') : name == "codeKey" ? "9" : "");
        };
    Begin("");
    // Two characters of the text make one byte: the pair "11", read as a hexadecimal number, gives
    // 0x11. The other key is a plain decimal number.
    EXPECT_EQ(VRN_PacketUtil::EncryptKey[0], 0x11);
    EXPECT_EQ(CommonTools::codeKey, 9);
}

// Returns whether a frame takes as long as at 20 frames a second.
bool IsSlow() {
    // Ends RunFrames in the first frame, so that the time of about one frame is measured.
    struct Quitter : engine::Component {
        void OnTick() override { engine::Quit(); }
    };
    engine::NewObject("end")->Add<Quitter>();
    const auto start = std::chrono::steady_clock::now();
    engine::RunFrames();
    // The limit is a state of the engine. Without this reset the following tests would run slowly
    // too.
    engine::SetFrameRate(0);
    // A frame at 20 per second takes 1000 / 20 = 50 milliseconds. The threshold of 45 leaves some
    // room for the precision of the timer.
    return std::chrono::steady_clock::now() - start > std::chrono::milliseconds(45);
}

TEST_F(Start, RunsAtTheFrameRateOfTheSettings) {
    Begin("", "TargetFrame = 20");
    EXPECT_TRUE(IsSlow());
}

TEST_F(Start, RunsAtTheFrameRateThatSavesPower) {
    engine::Device().platform = engine::Platform::Android;
    CoreEntry::SetFrameRate(20);
    EXPECT_TRUE(IsSlow());
}

TEST_F(Start, TestModeSkipsTheUpdate) {
    Begin("IsTestMode = 1");
    EXPECT_EQ(engine::ActiveScene(), "VRN_SceneLua");
    EXPECT_FALSE(RoleMgr::Instance()->IsUpMode());
}

TEST_F(Start, WaitsForTheChannel) {
    int starts = 0;
    dynamic_cast<engine::AnsweringHost&>(engine::Host()).answers["doInit"] = [&](const engine::HostValues&) {
        ++starts;
        return engine::HostValue();
    };
    Begin("useThirdPartyLogin = 1\nthirdPartyComponent = 15");
    const std::string first = engine::ActiveScene();
    // The parameter 0 reports a failure. It neither loads a scene nor asks the channel again at
    // once, so the number of starts is still 1.
    CoreEntry::gEventMgr()->TriggerEvent(GE_THIRDPARTY_INIT, EventParameter::Get(0));
    Step();
    EXPECT_EQ(engine::ActiveScene(), first);  // the channel has failed, so the start doesn't continue
    EXPECT_EQ(starts, 1);
    ExpectErrors(1);
    // Long enough for the client to ask the channel a second time by itself.
    Step(11, 0.5);
    EXPECT_EQ(starts, 2);
    // An event without a parameter counts as a success.
    CoreEntry::gEventMgr()->TriggerEvent(GE_THIRDPARTY_INIT);
    Step();
    EXPECT_EQ(engine::ActiveScene(), "VRN_SceneAssets");
}

// The platform reports the start of its channel to this method, together with a text. "1" means: no update.
TEST_F(Start, TheChannelDecidesAboutTheUpdate) {
    // Only a success without the text "1" leads to the update. After a failure the client goes on
    // with the scripts it has.
    const std::tuple<bool, const char*, const char*> kAnswers[] = {
        {true, "", "VRN_SceneAssets"}, {true, "1", "VRN_SceneLua"}, {false, "", "VRN_SceneLua"}};
    Begin("useThirdPartyLogin = 1\nthirdPartyComponent = 3");
    engine::SceneObject* entry = engine::Find("entry");
    // The same component answers three times, and each answer loads a scene that would destroy it.
    engine::Persist(entry);
    for (const auto& [succeeded, text, scene] : kAnswers) {
        entry->Get<VRN_GameInitEntry>()->OnInitCallback(succeeded, text);
        Step();
        EXPECT_EQ(engine::ActiveScene(), scene) << text;
    }
}

// The scripts listen from their start, and read the new values from the models.
TEST_F(Start, ModelsTakeMessagesBeforeTheScriptsAndForgetAfterThem) {
    Begin("");
    // Each listener stores how many entries the model holds at the moment of the event. A 1 in
    // "told" means that the model took the message before the script ran, and a 1 in "atLogout"
    // that it hadn't yet been emptied.
    ShipScript(R"(
        local function Listen(event, name)
            CoreEntry.gEventMgr:AddListener(event, function() _G[name] = NeiGonginDataMgr.Instance.Info.Count end)
        end
        Listen(GameEvent.GE_NeiGongInfo, "told") Listen(GameEvent.GE_CLEANUP_USER_DATA, "atLogout")
    )");
    LuaMgr::Instance();
    // The models register after the scripts have started and must still be served first, so the
    // order of registration alone can't decide who hears an event first.
    PlayerData::Instance()->RegisterNetMsg();
    auto info = std::make_shared<MsgData_sNeiGongInfo>();
    info->Items = {std::make_shared<MsgData_sNeiGonginset>()};
    Fire(GE_NeiGongInfo, info);
    EXPECT_EQ(ScriptGlobals().Get<int>("told"), 1);
    Fire(GE_CLEANUP_USER_DATA);
    EXPECT_EQ(ScriptGlobals().Get<int>("atLogout"), 1);
    EXPECT_EQ(NeiGonginDataMgr::Instance()->GetID(), 0);
}

// The server describes the role's possessions before the scripts ask for them.
TEST_F(Start, ManagersKeepWhatArrivesEarly) {
    Begin("");
    // Called only for its effect. The managers below are first asked for after the events, so
    // something must have made them listen before that.
    PlayerData::Instance();
    const auto weapon = std::make_shared<MsgData_sMagicWeaponInfo>();
    const auto cloak = std::make_shared<MsgData_sPiFengInfo>();
    const auto pills = std::make_shared<MsgData_sUseAttrDan>();
    const auto treasures = std::make_shared<MsgData_sZhenBaoGe>();
    pills->Type = 99, pills->PillNumber = 7;
    treasures->list = {std::make_shared<MsgData_sZhenBaoGeList>()};
    Fire(GE_SC_MagicWeaponInfo, weapon);
    Fire(GE_SC_PiFengUpdateInfo, cloak);
    Fire(GE_SC_USE_ATTR_DAN, pills);
    Fire(GE_SC_ZhenBaoGe, treasures);
    // Comparing shared pointers shows that the manager keeps the message itself and not a copy.
    EXPECT_EQ(ShenBingMgr::Instance()->info, weapon);
    EXPECT_EQ(ShieldMgr::Instance()->info, cloak);
    EXPECT_EQ(PerfusionMgr::Instance()->GetEnumTypeValue(99), 7);
    EXPECT_EQ(TreasureMgr::Instance()->GetCurMsg(0), treasures->list[0]);
}

// The server tells the second role nothing of bounties, keys and treasures, because it has none.
TEST_F(Start, AnotherRoleFindsNothingOfTheLastOne) {
    Begin("");
    // The script writes the id of the role into a model and is finished after one call. If the
    // models were cleared after the scripts had prepared the role, this value would be lost.
    ShipScript("function InitEnter() StoneData.CurTabIndex = RoleMgr.Instance.RoleID return true end");
    PlayerData& player = *PlayerData::Instance();
    ScriptGlobals().Set("StoneData", &player.StoneData());
    auto* stage = engine::NewObject("stage")->Add<LuaEnter>();
    const auto enter = [&](int role, int server = 7) {
        // Each entry begins with a logout, also when the same role returns, so the logout alone
        // must not clear the models.
        Fire(GE_CLEANUP_USER_DATA);
        RoleMgr::Instance()->RoleID = role;
        RoleMgr::Instance()->ServerId = server;
        stage->DoLoad();
        for (int frame = 0; frame < 5; ++frame) Step();
    };
    enter(1);
    const auto bounty = std::make_shared<MsgData_sTongJiInfo>();
    bounty->id = 5;
    Fire(GE_SC_TongJiInfo, bounty);
    const auto treasures = std::make_shared<MsgData_sZhenBaoGe>();
    treasures->list = {std::make_shared<MsgData_sZhenBaoGeList>()};
    Fire(GE_SC_ZhenBaoGe, treasures);
    const auto pills = std::make_shared<MsgData_sUseAttrDan>();
    pills->Type = 99, pills->PillNumber = 7;
    Fire(GE_SC_USE_ATTR_DAN, pills);
    Fire(GE_SC_MagicWeaponInfo, std::make_shared<MsgData_sMagicWeaponInfo>());
    player.MagicKeyDataMgr().MagicKeyInfo[3] = std::make_shared<cMagickeyinfo>();
    player.EquipMgr().selectstar = 7;
    player.GuildData().UpdateMemberTime = 9;
    const auto bag = player.BagData().GetBagInfo(0);  // scripts may keep it
    bag->Size = 20;
    LuaMgr::DoString("TeamData.SecretTeamType = 1 TaskMgr.UseNewAutoAI = false");  // for all roles
    const auto left = [&] {
        // This reads through info without a check, so clearing has to leave an empty message there
        // and not null.
        return std::tuple(TongJiMgr::Instance()->info->id, player.MagicKeyDataMgr().MagicKeyInfo.size(),
                          player.EquipMgr().selectstar, player.GuildData().UpdateMemberTime,
                          TreasureMgr::Instance()->GetCurMsg(0) != nullptr, player.StoneData().CurTabIndex,
                          PerfusionMgr::Instance()->GetEnumTypeValue(99), ShenBingMgr::Instance()->info != nullptr,
                          bag->Size);
    };
    // The same role on the same server finds all its values again, since the server might not send
    // them a second time.
    enter(1);
    EXPECT_EQ(left(), std::tuple(5, 1u, 7, 9.0f, true, 1, 7, true, 20));
    // For another role each value is back at its start, except CurTabIndex, which the script has
    // just set to 2.
    enter(2);
    EXPECT_EQ(left(), std::tuple(0, 0u, 0, 0.0f, false, 2, 0, false, 0))
        << "the scripts have prepared the new role";
    // The bag is emptied in place: its size is 0, but a script that kept the object still holds
    // the current one.
    EXPECT_EQ(player.BagData().GetBagInfo(0), bag);
    EXPECT_EQ(std::pair(TeamData::SecretTeamType, TaskMgr::UseNewAutoAI), std::pair(1, false));

    // The connection is lost before the server has introduced the second role. Ids repeat on other servers.
    for (const auto& [role, server] : {std::pair(1, 7), {1, 8}}) {
        Fire(GE_SC_USE_ATTR_DAN, pills);
        enter(role, server);
        EXPECT_EQ(PerfusionMgr::Instance()->GetEnumTypeValue(99), 0);
    }
}

// The player chooses it while the bar grows, and perhaps presses "Enter" again.
TEST_F(Start, TheScriptsPrepareTheRoleThatIsChosenLast) {
    Begin("");
    // A full preparation takes three calls, and each notes the role it worked for. If role 2
    // follows after one call for role 1, the third call returns true with "122", so that result
    // must not count and another round is needed.
    ShipScript(R"(
        step, prepared = 0, {}
        function InitEnter()
            step = step % 3 + 1
            prepared[step] = RoleMgr.Instance.RoleID
            return step == 3
        end
        function GetInitProgress() return step / 3 end
        function Prepared() return table.concat(prepared) end)");
    // Each reading of the clock moves it by 0.06 seconds, more than the twentieth of a second that
    // the scripts get in a frame. One call of InitEnter therefore fills a frame, and the role can
    // change between two calls.
    engine::Clock::SetSources([this] { return realTime += 0.06; }, [this] { return utcTicks; });
    auto* stage = engine::NewObject("stage")->Add<LuaEnter>();
    for (const bool pressesAgain : {false, true}) {
        for (const int role : {2, 1, 2}) {
            RoleMgr::Instance()->RoleID = role;
            // In the first round DoLoad runs only for role 1, so the stage has to notice the
            // change to role 2 by itself. In the second round it is also called while a
            // preparation is under way.
            if (role == 1 || pressesAgain) stage->DoLoad();
            Step();
        }
        for (int frame = 0; frame < 15; ++frame) Step();
        EXPECT_EQ(ScriptFn<std::string()>("Prepared")(), "222") << pressesAgain;
    }
}

// The scripts work for a twentieth of a second in each frame. Meanwhile a bar grows, of which this stage fills a
// part.
TEST_F(Start, ThePlayerSeesHowTheScriptsPrepareARole) {
    Begin("");
    ShipScript(R"(
        calls = 0
        function InitEnter() calls = calls + 1 return calls == 9 end
        function GetInitProgress() return calls / 10 end)");
    // With 0.03 seconds for each reading, the time of a frame is used up after two calls, at 0.06.
    engine::Clock::SetSources([this] { return realTime += 0.03; }, [this] { return utcTicks; });
    auto* bar = engine::NewObject("bar")->Add<VRN_UILuaEnter>();
    const auto part = [](const char* name) {
        return dynamic_cast<engine::RectNode*>(
            engine::NewObject(name, std::make_unique<engine::RectNode>())->node());
    };
    bar->m_Fill = part("fill");
    bar->m_Thumb = part("thumb");
    bar->m_MaxProgress = 100;
    auto* stage = engine::NewObject("stage")->Add<LuaEnter>();
    stage->EnterUI = bar;
    stage->m_Param = 0.5f;
    stage->DoLoad();
    // DoLoad has already made two calls: a progress of 0.2, times the share of 0.5, times 100
    // gives 10. At the end the stage counts as complete and fills its whole share of 50, although
    // the last progress of 0.9 would give only 45.
    for (const float width : {10, 50}) {
        EXPECT_NEAR(bar->m_Fill->size().x, width, 0.01);
        EXPECT_NEAR(bar->m_Thumb->anchoredPosition().x, width, 0.01);
        for (int frame = 0; frame < 12; ++frame) Step();
    }
}

TEST_F(Start, TheBarOfTheScriptsGrowsBetweenItsEnds) {
    auto* bar = engine::NewObject("bar")->Add<VRN_UILuaInit>();
    const auto part = [](const char* name) {
        return dynamic_cast<engine::RectNode*>(
            engine::NewObject(name, std::make_unique<engine::RectNode>())->node());
    };
    bar->SetProgress(1);  // a bar without parts is allowed
    bar->Progress = part("fill");
    bar->Thumber = part("thumb");
    bar->ProgresXStart = 100;
    bar->ProgresXEnd = 300;
    // The position is 100 + progress * (300 - 100), so 0.25 gives 150. A progress above 1 is cut
    // to 1, which keeps the bar at 300.
    for (const auto& [progress, x] : {std::pair(0.0f, 100), {0.25f, 150}, {1.0f, 300}, {7.0f, 300}}) {
        bar->SetProgress(progress);
        EXPECT_EQ(bar->Progress->size(), engine::Vec2(x, 14));
        EXPECT_EQ(bar->Thumber->anchoredPosition(), engine::Vec2(x, 20));
    }
}

TEST_F(Start, PausesAndKeysFireEvents) {
    Begin("");
    std::vector<int> heard;
    // Puts the event and its number into one value. A 9 in the last digit means that the event
    // came without a parameter, which differs from a parameter of 0.
    auto hear = [&](GameEvent ge, EventArg p) { heard.push_back(ge * 10 + (p ? p->intParameter : 9)); };
    for (GameEvent ge : {GE_GAME_PAUSE, GE_INIT_DATA_LOAD, GE_CLEANUP_USER_DATA})
        CoreEntry::gEventMgr()->AddListener(ge, hear);
    engine::SetPaused(true);
    engine::SetPaused(false);
    CoreEntry::CoreInit();
    engine::Input::FeedKey(engine::Key::Keypad0, true);
    Step(0.1);
    CoreEntry::gEventMgr()->TriggerEvent(GE_SC_LEAVE_GAME);
    EXPECT_EQ(heard, (std::vector{GE_GAME_PAUSE * 10 + 1, GE_GAME_PAUSE * 10, GE_INIT_DATA_LOAD * 10,
                                  GE_CLEANUP_USER_DATA * 10 + 9}));
    // The cleanup was fired within the event itself, but the scene changes only in this frame.
    Step();
    EXPECT_EQ(engine::ActiveScene(), "VRN_SceneRole");
}

TEST_F(Start, ALogoutByTheChannelOpensTheLoginOnce) {
    ShipScript("");
    Begin("");
    int logins = 0;
    CoreEntry::gEventMgr()->AddListener(GE_BEGIN_LOADSCENE_LOGIN,
                                        EventMgr::EventFunction([&](GameEvent, EventArg) { ++logins; }));
    const auto logOut = [] { CoreEntry::gEventMgr()->TriggerEvent(GE_THIRDPARTY_LOGOUT); };
    logOut();
    Step(0.1);
    EXPECT_EQ(engine::ActiveScene(), "VRN_SceneAssets");  // a logout doesn't interrupt the update

    VRN_FrameHelper::Instance()->LuaInit = true;
    logOut();
    Step(0.1);
    EXPECT_EQ(engine::ActiveScene(), "VRN_SceneAssets");  // nor an update that runs after the scripts have started

    // From here on a logout is obeyed, because the client has left the update and stands at the
    // choice of a role.
    MapMgr::Instance()->EnterRoleSelectScene();
    MapMgr::Instance()->IsLoading = false;  // as if the map had finished loading
    logOut();
    logOut();  // the host application reports the same logout again
    for (int i = 0; i < 3; ++i) Step(0.1);
    EXPECT_EQ(engine::ActiveScene(), "VRN_SceneLogin");
    EXPECT_EQ(logins, 1);

    MapMgr::Instance()->IsLoading = false;
    // A second logout that was merely put off would strike now and lead back to the login, so the
    // role scene must still be active after several frames.
    MapMgr::Instance()->EnterRoleSelectScene();
    MapMgr::Instance()->IsLoading = false;
    for (int i = 0; i < 3; ++i) Step(0.1);
    EXPECT_EQ(engine::ActiveScene(), "VRN_SceneRole") << "the next account isn't logged out";
}

TEST_F(Start, ReturnsToTheLoginSceneAfterAMoment) {
    Begin("");
    CoreEntry::gGameMgr()->Run("DelayExit");
    // The method only begins to wait here. The map type changes together with the scene, after the
    // delay.
    EXPECT_NE(MapMgr::Instance()->CurMapType(), MapMgr::Map_Login);
    Step(0.1);
    EXPECT_EQ(MapMgr::Instance()->CurMapType(), MapMgr::Map_Login);
    EXPECT_EQ(engine::ActiveScene(), "VRN_SceneLogin");
}

// After the back key, or a request by the platform, a dialog of the scripts asks the player.
TEST_F(Start, ThePlayerIsAskedBeforeTheClientQuits) {
    ShipScript("Common = {ShowTipDlg = function(_, text, ok) Asked, Ok = text, ok end}");
    engine::Device().platform = engine::Platform::Android;
    Begin("useThirdPartyLogin = 1\nthirdPartyComponent = 3");  // a channel that has no dialog of its own
    VRN_FrameHelper::Instance()->LuaInit = true;
    // Returns the text of the open question and also answers it with "ok", so a call has an
    // effect. Asked is cleared before Ok runs, because Ok may ask the next question.
    const auto asked = [] {
        const auto text = ScriptGlobals().GetOr<std::string>("Asked");
        if (!text.empty()) LuaMgr::DoString("Asked = nil Ok()");
        return text;
    };
    Step();
    EXPECT_EQ(asked(), "");
    // The panel has a shortcut for the same key and takes it first, so no question may follow
    // while it is open.
    engine::SceneObject* panel = engine::NewObject("panel", std::make_unique<engine::RectNode>());
    panel->Add<engine::Canvas>();
    panel->Add<engine::Raycaster>();
    panel->Add<engine::Image>();
    panel->Add<engine::Shortcut>()->SetName("Escape");
    const auto press = [this] {
        for (const bool down : {true, false}) {
            engine::Input::FeedKey(engine::Key::Escape, down);
            Step();
        }
    };
    press();
    EXPECT_EQ(asked(), "") << "the key closes the panel";
    engine::Destroy(panel);
    // Destroy takes effect only with the frame, so the panel would otherwise still catch the next
    // key.
    Step();
    press();
    EXPECT_EQ(asked(), "doc_1104_");
    EXPECT_FALSE(engine::Quitting());  // the client asked the phone's channel to exit, and waits
    // The answer 0 means that the channel leaves the question to the client, so the dialog appears
    // once more. Only the player's second "ok" quits.
    CoreEntry::gEventMgr()->TriggerEvent(GE_THIRDPARTY_EXIT, EventParameter::Get(0));
    EXPECT_FALSE(engine::Quitting());
    EXPECT_EQ(asked(), "doc_1104_");
    EXPECT_TRUE(engine::Quitting());
}

TEST_F(Start, AnExitRequestQuitsEvenIfTheChannelFails) {
    engine::Device().platform = engine::Platform::Android;
    Begin("useThirdPartyLogin = 1\nthirdPartyComponent = 15");
    int requests = 0;
    // The return type is written out because a body that only throws would be taken as returning
    // void, which doesn't fit an answer.
    dynamic_cast<engine::AnsweringHost&>(engine::Host()).answers["doExit"] =
        [&](const engine::HostValues&) -> engine::HostValue {
        ++requests;
        throw std::runtime_error("no");
    };
    ExpectErrors(2);
    engine::Input::FeedKey(engine::Key::Escape, true);
    Step();
    EXPECT_EQ(requests, 1);  // this channel asks the player itself
    // Neither a missing parameter nor a 2 quits. A 1 does so at once, without a dialog of the
    // client.
    for (auto& p : {EventParameterPtr(), EventParameter::Get(2)})
        CoreEntry::gEventMgr()->TriggerEvent(GE_THIRDPARTY_EXIT, p);
    EXPECT_FALSE(engine::Quitting());
    CoreEntry::gEventMgr()->TriggerEvent(GE_THIRDPARTY_EXIT, EventParameter::Get(1));
    EXPECT_TRUE(engine::Quitting());
}

}  // namespace
