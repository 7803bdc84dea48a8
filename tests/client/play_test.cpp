/*
 * Plays whole games of the client against a game server in the same process and checks that both
 * sides get through quests, deaths, map changes, lost connections and new logins. A test moves
 * both clocks with `Until` and `Wait`, changes the server's world through `world.With`, and reads
 * the client's state from its managers. In some tests the sample player acts by itself; others
 * feed touches and keys, and the long run at the end adds a browser page that watches. Cutting a
 * connection leaves errors in the log, so tests that do it account for them at their end with
 * `ExpectErrorsOfLostLinks`. Waiting for a map needs care: the old map still counts as reached
 * until the load begins.
 */
#include <malloc.h>
#include <unistd.h>

#include <future>
#include <random>
#include <set>
#include <thread>

#include "activities/arena/arena_mgr.h"
#include "activities/dungeons/fuben_msg_mgr.h"
#include "activities/dungeons/fuben_time_down.h"
#include "activities/quests/task_mgr.h"
#include "actor/base_tool.h"
#include "actor/kinds/monster_object.h"
#include "client/fingers.h"
#include "core/game_event.h"
#include "core/ui_tips.h"
#include "cutscene/plot_ani_mgr.h"
#include "engine/interface/canvas_group.h"
#include "engine/interface/input.h"
#include "engine/interface/pointer_hits.h"
#include "engine/screen/screen.h"
#include "engine/services/device.h"
#include "engine/services/prefs.h"
#include "engine/services/tcp_socket.h"
#include "engine/show/material.h"
#include "features/growth/ride_data.h"
#include "features/growth/tranform_mgr.h"
#include "features/items/bag_data.h"
#include "features/items/numbers.h"
#include "features/social/chat_data.h"
#include "features/social/mail_data_mgr.h"
#include "features/social/numbers.h"
#include "handlers/net_logic_game.h"
#include "handlers/role_mgr.h"
#include "kit/fake_browser.h"
#include "kit/gait_watch.h"
#include "kit/wait.h"
#include "messages/account.h"
#include "messages/appearance.h"
#include "messages/dungeons.h"
#include "messages/message_ids.h"
#include "messages/quests.h"
#include "messages/skills.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "navigation/agents/player_agent.h"
#include "navigation/paths/cross_scene_path_finder.h"
#include "net/manager.h"
#include "platform/sdk_mgr.h"
#include "sample_servers/picture_server.h"
#include "script/lua_mgr.h"
#include "ui/panels/panel_mgr.h"
#include "ui/views/player_model_show_info.h"
#include "ui/widgets/number_scroll.h"
#include "ui/widgets/rich_label.h"
#include "view/camera/camera_mgr.h"
#include "view/controls/game_pad_mgr.h"
#include "view/controls/touch_mgr.h"
#include "world/entity_mgr.h"

namespace {

// One continuous game: each step relies on what the sample player has done before, so the order of
// the steps follows its course. The times are upper limits in seconds of the test's clock, and a
// step ends in the first frame in which its condition holds.
TEST_F(Play, LeadsFromTheLoginToTheSecondMap) {
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    ExpectAgreement();
    // Kept from before the first fight, because the check of the distance follows only after the
    // wait for experience.
    const engine::Vec2 start = Body().at;

    // The player leaves the start and gains experience.
    ASSERT_TRUE(Until([&] { return Me().exp > 0; }, 120)) << Lines();
    // `Until` looks before each frame, so it is enough that the player is more than 10 units away
    // at one moment, even if the quest leads back later.
    EXPECT_TRUE(Until([&] { return glm::distance(start, Body().at) > 10; }, 120)) << Lines();
    ASSERT_TRUE(Until([&] { return Me().level >= 2; }, 200)) << Lines();
    // The player opens the role panel, which the elder's panel may soon replace.
    const auto& figure = PlayerModelShowInfo::CurModeShow;
    // `figure` refers to the static pointer itself, so the condition sees a figure that the panel
    // creates later. It is null before that, which is why the pointer is tested first.
    ASSERT_TRUE(Until([&] { return figure && figure->object()->Active(); }, 5)) << Lines();
    EXPECT_TRUE(figure->node()->DeepFindChild("DM_R_Hand")->ChildAt(0));  // a sword
    const engine::SceneObject& role = *MainPanelMgr::Instance()->GetLoadedPanel("UIRole")->object();
    // Compares the whole text of each label below the panel: "Level 2" must stand alone, and
    // "Level 20" wouldn't count.
    const auto tells = [&](std::string_view line) {
        return std::ranges::any_of(role.AllBelow<RichLable>(),
                                   [&](const auto& label) { return label->text() == line; });
    };
    EXPECT_TRUE(tells("Level 2")) << Lines();
    const auto* power = role.GetBelow<NumberScrollPower>();
    // The label gets two seconds to reach the value. Both sides are read again in each frame, so a
    // change of the player's power in the meantime doesn't fail the check.
    EXPECT_TRUE(Until([&] { return power->TextShow->text == NumberScrollPower::GetPowerText(Own().Power()); }, 2))
        << power->TextShow->text;
    ExpectAgreement();

    // The player closes a notice and answers "No" to a question. Wait for the quest first, because the elder's
    // panel would replace these dialogs.
    ASSERT_TRUE(Until([&] { return Told("Takes a quest: Wolves at the gate"); }, 60)) << Lines();
    // Both dialogs write into the same text, so it shows which buttons were pressed and in what
    // order: "read " from the notice and then "no" give "read no". A "yes" would leave a text that
    // never matches.
    std::string answers;
    UITips::ShowTipSinginDlg("Notice", "Read this", [&] { answers += "read "; });
    EXPECT_TRUE(MainPanelMgr::Instance()->IsShow("UICommonTk"));
    EXPECT_TRUE(Until([&] { return !answers.empty(); }, 5)) << Lines();
    // The test presses nothing here. The sample player has to answer the dialog by itself.
    UITips::ShowTipsDialog(
        "Question", "Leave?", "Yes", [&] { answers += "yes"; }, "No", [&] { answers += "no"; });
    EXPECT_TRUE(Until([&] { return answers == "read no"; }, 5)) << answers;

    // Level 2 brings a letter and a companion.
    ASSERT_TRUE(Until([&] { return IsInChat(" has reached level 2"); }, 30)) << Lines();
    // The log keeps its earlier lines, so a line that has already come passes at once, and these
    // three may come in any order.
    for (const char* line : {": Who comes along? ", "Reads a letter: Well done!", "Yun (robot) joins the team"})
        ASSERT_TRUE(Until([&] { return Told(line); }, 30)) << line << "\n" << Lines();
    // The letter must not only be read but also leave the client's list.
    ASSERT_TRUE(Until([] { return MailDataMgr::Instance()->Mail.empty(); }, 30));

    ASSERT_TRUE(Until([&] { return Told("Picks up a small potion"); }, 60)) << Lines();

    // The server kills the player, who revives at the spawn point.
    Kill();
    // The blow falls inside `world.With`, so the server's record is dead before another frame
    // runs. The client hears of it by message, so the next line gives it up to five seconds.
    EXPECT_TRUE(Body().Dead());
    ASSERT_TRUE(Until([&] { return Player()->IsDeath(); }, 5)) << Lines();
    // Both sides must be alive in the same frame. The server revives the body first, and the
    // client follows when the message arrives.
    ASSERT_TRUE(Until([&] { return !Body().Dead() && !Player()->IsDeath(); }, 60)) << Lines();
    EXPECT_TRUE(Told("Dies") && Told("Comes back to life")) << Lines();
    ExpectAgreement();

    // The player walks through the portal to the next map.
    ASSERT_TRUE(Until([&] { return IsInMap(kRidge); }, 400)) << Lines();
    ExpectAgreement();
    // The far side of the second map is foggy.
    ASSERT_TRUE(Until([] { return engine::GlobalProperties().GetVector("_FogParam").w == 110; }, 200)) << Lines();
    // Read at the end, so the count covers the walks, the death and the way through the portal.
    EXPECT_EQ(world.With([](sample::GameWorld& w) { return w.corrections; }), 0);
}

// The quests lead through a portal that asks for level 3. The player fights until then.
TEST_F(Play, GainsTheLevelThatAPortalAsksFor) {
    // Changed before the test runs its first frame, so that the scripts can still read the new
    // limit. The server's world was built in the constructor, before this change.
    Replace("Lua/Config/t_portal.lua", "limitLv = 1,", "limitLv = 3,");
    ASSERT_TRUE(Until([&] { return IsInMap(kRidge); }, 500)) << Lines();
    EXPECT_GE(Me().level, 3);
}

// The player picks up, wears and uses items. Meanwhile the bag's model must find each item at its place.
TEST_F(Play, TheBagFindsEachItemAtItsPlace) {
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    std::set<std::string> places;
    // Sixty looks, two seconds apart, cover two minutes in which the player picks up, wears and
    // uses items.
    for (int i = 0; i < 60; ++i) {
        Wait(2);
        // For each item in each bag, the model must find an entry by UID that has the same ID,
        // count, bag and position. An unknown UID, -5, must give nothing. The script returns the
        // whole content as one text, in which the piece "0:3:10001 " means bag 0, position 3, item
        // 10001.
        places.insert(LuaMgr::DoString(R"(
            local model, places = ModelManager.BagDataModel, ""
            for number = 0, BagType.ITEM_BAG_TYPE_NUM - 1 do
                for pos, item in pairs(BagData.Instance:GetBagInfo(number).ItemInfos) do
                    local found = model:GetItemInfoByUID(item.UID)
                    assert(found.ID == item.ID and found.Count == item.Count and found.Bag == number and found.Pos == pos)
                    places = places .. number .. ":" .. pos .. ":" .. item.ID .. " "
                end
            end
            assert(not model:GetItemInfoByUID(-5))
            return places)")[0]
                          .As<std::string>());
    }
    // At least two different contents must have been seen. If the bag had stayed the same, the
    // lookups would have been tested in a single state.
    EXPECT_GT(places.size(), 1u);
}

// Scripts of panels and models get what they ask the sample's scripts for.
TEST_F(Play, ScriptsReadTextsItemsAndSuits) {
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun) && Told("Enters Qingyun"); }, 60)) << Lines();
    // Pairs of a Lua expression and its result as text. In '<<b>b> 1 < 2' the spaces on both sides
    // of the dropped sign stay, so two spaces separate 1 and 2. In 'My <1-0>!<0-50>' the first
    // mark becomes a link to the worn sword, and the second one, for a place without an item,
    // disappears. The last expression binds a message a second time and reads from the error who
    // bound it first.
    for (const auto& [code, result] : std::initializer_list<std::pair<const char*, const char*>>{
             {"Common.PlainText '<Boss> The <b>wolf</b> <color=#F00>is</color> <image name=x,1/>here'",
              "Boss The wolf is here"},
             {"Common.PlainText '<Bob>'", "Bob"},
             {"Common.PlainText(5)", "5"},  // scripts show numbers as tips
             {"Common.PlainText '<<b>b> 1 < 2'", "b 1  2"},
             {"BagData.Instance:GetItemNumber(BagType.ITEM_BAG_TYPE_EQUIP, 20001)", "1"},
             {"ChatData.ParseItem 'My <1-0>!<0-50>'", "My <href param=2,20001>Iron sword</href>!"},
             {"EquipDataMgr.Instance:GetEquipCurGroupNum(7)", "1"},
             {"ConfigData.SkillConfig.GetSkilllimitTable(1).limit_levels", "1#1#1#1#1#2#3#9999"},
             {"select(2, pcall(Net.Bind, Net, VRN_NetMsgDef.S_ITEM_ADD, print)):match 'from .*'",
              "from Lua/BagDataModel"}}) {
        // Puts the worn sword into group 7, so that `GetEquipCurGroupNum(7)` has one piece to
        // count. The other expressions don't depend on it.
        LuaMgr::DoString(
            "local sword = BagData.Instance:GetItemInfo(BagType.ITEM_BAG_TYPE_EQUIP, 0)"
            " EquipDataMgr.Instance:GetEquipAttrInfo(sword.UID).groupId = 7");
        // `tostring` turns numbers into text, so one comparison serves all pairs.
        EXPECT_EQ(LuaMgr::DoString(engine::Format("return tostring({0})", code))[0].As<std::string>(), result);
    }
}

// With `useThirdPartyLogin = 1`, the player logs in and pays through the phone's app store ("channel").
TEST_F(Play, LogsInAndBuysThroughTheAppStore) {
    // Declared first, because it must run as long as the client loads and uploads pictures. The
    // client's settings are pointed at its address below.
    sample::HttpServer content;
    sample::ServePictures(content, "/portraits/");
    Replace("Data/UpSetting.text", "useThirdPartyLogin = 0", "useThirdPartyLogin = 1");
    Replace("Data/UpSetting.text", "http://127.0.0.1:18080/", content.Url());
    for (const char* line : {"Has logged in through the phone's channel as lin", "Buys a pouch of diamonds",
                             "Uploads a new portrait"})
        EXPECT_TRUE(Until([&] { return Told(line); }, 60)) << line << "\n" << Lines();

    // The player logs out, cancels the channel's login screen once, and then logs in again.
    auto& logIn = dynamic_cast<engine::AnsweringHost&>(engine::Host()).answers["doLogin"];
    // `logIn` refers to the entry in the host's table, so the assignment replaces the answer in
    // place. `accept` keeps a copy of the previous answer. The first call reports a cancelled
    // login and returns nothing; from the second call on, the old answer is used again.
    logIn = [accept = logIn, tries = 0](const engine::HostValues& args) mutable {
        if (++tries > 1) return accept(args);
        engine::SendFromHost("ThirdPartyObj", "LoginCallback", R"({"re":0})");
        return engine::HostValue();
    };
    // The line of the first login is still in the log. Without this, the wait below would end at
    // once.
    ClearLog();
    SDKMgr::Instance()->Logout();
    EXPECT_TRUE(Until([&] { return Told("Has logged in through the phone's channel as lin"); }, 60)) << Lines();
}

// The phone's channel sends answers at random, the app is paused, and the player logs in and out. When this stops,
// the player must get into the game.
TEST_F(Play, RandomAnswersOfThePhoneDontPreventTheLogin) {
    sample::HttpServer content;
    sample::ServePictures(content, "/portraits/");
    Replace("Data/UpSetting.text", "useThirdPartyLogin = 0", "useThirdPartyLogin = 1");
    Replace("Data/UpSetting.text", "http://127.0.0.1:18080/", content.Url());
    // A fixed seed: each run makes the same choices in the same order.
    std::mt19937 chance(3);
    const auto below = [&](int count) { return int(chance() % unsigned(count)); };
    const auto answer = [](const char* method, const char* text) {
        engine::SendFromHost("ThirdPartyObj", method, text);
    };
    SDKMgr& channel = *SDKMgr::Instance();
    // Answers that nobody has asked for, and calls to the channel in any order. None of the
    // answers hands over a successful login, so the player gets into the game only if the client
    // asks the channel for one. The last entry pauses and resumes the app with no frame in
    // between.
    const std::function<void()> kWhims[] = {
        [&] { answer("InitCallback", "{\"re\":1}"); },
        [&] { answer("LoginCallback", "{\"re\":0}"); },
        [&] { answer("LogoutCallback", "{\"re\":1}"); },
        [&] { answer("PayCallback", "{\"re\":0}"); },
        [&] { channel.Login(); },
        [&] { channel.Logout(); },
        [&] { channel.Pay(1); },
        [] { engine::SetPaused(true), engine::SetPaused(false); },
    };
    for (int round = 0; round < 10; ++round) {
        // Runs from the drawn number down to 0, so a round has 1 to 12 whims, each followed by 1
        // to 20 frames of 0.05 seconds.
        for (int i = below(12); i >= 0; --i) {
            kWhims[below(int(std::size(kWhims)))]();
            for (int frames = below(20); frames >= 0; --frames) Wait(0.05);
        }
        Wait(1);
        // While the server doesn't know the player, `Body()` returns an empty object, so a map of
        // zero doesn't count as arrival. Otherwise any map will do, because the player may have
        // travelled in an earlier round.
        ASSERT_TRUE(Until([&] { return Body().map && IsInMap(Body().map); }, 120)) << round << " " << Lines();
    }
}

// During a cutscene, touches must not make the player walk, fight or talk, and must not open panels.
class LookingOn : public Fingers {
protected:
    void SetUp() override {
        // Calls the `SetUp` of `Play` directly. The next line switches the sample player off as
        // `Rest` does, but without waiting for the end of the cutscene, which these tests need.
        Play::SetUp();
        Replace("Lua/Play/AutoPlay.lua", "AutoPlay:Update()", "AutoPlay:Rests()");
    }
};
TEST_F(LookingOn, IgnoresTouches) {
    // True when the first cutscene runs and the player has landed on the map.
    const auto looksOn = [&] {
        // The main panel counts as shown although the cutscene hides it. Standing means that the
        // player has finished the arrival, so a later change of place or state could come only
        // from the taps.
        return IsInMap(kQingyun) && MainPanelMgr::Instance()->IsShow("UIMain") &&
               PlotAniMgr::Instance()->CurID() && Player()->curActorState() == AS_STAND;
    };
    ASSERT_TRUE(Until(looksOn, 60)) << Lines();
    MainPanelMgr& panels = *MainPanelMgr::Instance();
    // Opened by code, while a tap below tries the same by touch. After both attempts the role
    // panel must not be on the screen.
    panels.ShowPanel("UIRole");
    panels.ShowPanel("UIMain");  // shows the main panel again, which must not show the joystick
    EXPECT_FALSE(CoreEntry::gJoystickMgr()->IsShow());
    // During the cutscene the main panel is open but fully transparent. The pointer is used again
    // below, to see the same panel become visible.
    const auto* shown = panels.GetPanel("UIMain")->Get<engine::CanvasGroup>();
    EXPECT_EQ(shown->alpha, 0);
    const engine::Vec3 at = Player()->GetPosition();
    // Each of these taps has an effect in normal play: a blow, the role panel and a walk to a
    // point three units away.
    Tap(Button("Skills/Normal/Attack"));
    Tap(Button("Role"));
    Tap(OnScreen(at + engine::Vec3(3, 0, 0)));
    EXPECT_FALSE(panels.IsShow("UIRole"));
    EXPECT_EQ(Player()->curActorState(), AS_STAND);
    ASSERT_TRUE(Until([] { return !PlotAniMgr::Instance()->CurID(); }, 30)) << Lines();
    EXPECT_TRUE(CoreEntry::gJoystickMgr()->IsShow());
    EXPECT_EQ(shown->alpha, 1);
    // The same tap as during the cutscene. That it works now shows that it was aimed at the right
    // place before, and that the cutscene was what stopped it.
    Tap(Button("Role"));
    EXPECT_TRUE(panels.IsShow("UIRole"));
}

TEST_F(LookingOn, EscapeSkipsTheCutsceneAndThenClosesPanels) {
    const auto isShown = [](const char* panel) { return MainPanelMgr::Instance()->IsShow(panel); };
    // A press consists of key down and key up, with time for frames after each. Without the
    // release, the next press wouldn't be a new one.
    const auto press = [&] {
        for (const bool down : {true, false}) {
            engine::Input::FeedKey(engine::Key::Escape, down);
            Wait(0.1);
        }
    };
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun) && isShown("UISkip"); }, 60)) << Lines();
    press();
    EXPECT_EQ(PlotAniMgr::Instance()->CurID(), 0);
    EXPECT_FALSE(isShown("UISkip"));
    Tap(Button("Role"));
    ASSERT_TRUE(isShown("UIRole"));
    press();
    EXPECT_FALSE(isShown("UIRole"));
    // With the cutscene over and the role panel closed, this third press finds nothing to close.
    // The main panel must not count as a panel that Escape closes.
    press();
    EXPECT_TRUE(isShown("UIMain"));
}

// The sample player plays until somebody touches the screen, and goes on a minute after the last touch.
TEST_F(Play, APersonTakesOver) {
    const auto line = [] {
        const engine::Node* text = MainPanelMgr::Instance()->GetPanel("UIMain")->node()->Child("WhoPlays");
        return text->Get<engine::Text>()->text;
    };
    // Running along a path that the game has planned is the sign that the sample player is at
    // work.
    const auto runs = [] { return Player()->AutoPathFind(); };
    ASSERT_TRUE(Until([&] { return Told("Takes a quest: Herbs for the elder") && runs(); }, 60)) << Lines();
    EXPECT_TRUE(line().starts_with("The sample player plays.")) << line();
    // The finger goes down and moves but isn't lifted until much later, so the touch lasts for all
    // the waits up to there.
    engine::Input::FeedTouch(1, engine::TouchPhase::Began, {960, 900});
    engine::Input::FeedTouch(1, engine::TouchPhase::Moved, {1100, 900});  // only turns the camera
    Wait(1);
    const engine::Vec3 at = Player()->GetPosition();
    // Longer than the minute after which the sample player goes on. A finger that still rests on
    // the screen counts as a touch, so the minute hasn't begun and the line stays empty.
    Wait(70);
    EXPECT_EQ(line(), "");
    engine::Input::FeedTouch(1, engine::TouchPhase::Ended, {1100, 900});
    // Counts from the lifting of the finger: after 50 of 60 seconds the player must still stand in
    // the same place and the line must count down. The 15 seconds below then reach 65, beyond the
    // end of the minute.
    Wait(50);
    EXPECT_EQ(Player()->GetPosition(), at);
    EXPECT_TRUE(line().starts_with("The sample player goes on in ")) << line();
    EXPECT_TRUE(Until(runs, 15)) << Lines();
    // The state of the input is static. Clearing it keeps touches and keys from reaching the next
    // test.
    engine::Input::Reset();
}

TEST_F(Play, APersonTakesOverWhileAPanelIsOpen) {
    // The sample player opens both panels itself. The second round can begin only after it has
    // taken over again, a minute after the last key, which is one reason for the long limit.
    for (const char* panel : {"NPCCommonTkPanel", "UIRole"}) {
        ASSERT_TRUE(Until([&] { return MainPanelMgr::Instance()->IsShow(panel); }, 300)) << Lines();
        const engine::Vec3 from = Player()->GetPosition();
        // Down, up, down: the first press ends the automatic play, and the second one must move
        // the player more than one unit within half a second, though the panel was open.
        for (const bool down : {true, false, true}) {  // the first press only takes over
            engine::Input::FeedKey(engine::Key::D, down);
            Wait(0.5);
        }
        EXPECT_GT(engine::Distance(Player()->GetPosition(), from), 1) << panel;
        // The last step of the loop leaves the key down. It must be released here, or the next
        // round would begin with a pressed key and have no first press.
        engine::Input::Reset();
    }
}

// The sample player has opened the talk.
TEST_F(Play, ASlowFirstPressAcceptsTheQuest) {
    const auto talks = [] { return MainPanelMgr::Instance()->IsShow("NPCCommonTkPanel"); };
    ASSERT_TRUE(Until(talks, 60)) << Lines();
    // The place is read once and used for both the press and the release, so that they fall on the
    // same button.
    const engine::Vec2 accept = Fingers::Button("Frame/Do", "NPCCommonTkPanel");
    engine::Input::FeedTouch(1, engine::TouchPhase::Began, accept);
    // A button acts when the finger is lifted, so even after 0.7 seconds nothing may have been
    // accepted.
    Wait(0.7);
    EXPECT_FALSE(Told("Takes a quest"));
    engine::Input::FeedTouch(1, engine::TouchPhase::Ended, accept);
    // Within this second the quest can come only from the person's click, because the sample
    // player pauses for a minute after a touch. The touch that takes over control must therefore
    // still reach the button.
    EXPECT_TRUE(Until([&] { return Told("Takes a quest") && !talks(); }, 1)) << Lines();
    engine::Input::Reset();
}

TEST_F(Play, AnIdlePersonsPlayerStrikesBackButHuntsNobody) {
    const auto fights = [] { return CoreEntry::gAutoAIMgr()->AutoFight(); };
    ASSERT_TRUE(Until([&] { return Told("Takes a quest: Wolves at the gate") && fights(); }, 200)) << Lines();
    // A short tap beside the buttons, enough to take over from the sample player.
    engine::Input::FeedTouch(1, engine::TouchPhase::Began, {960, 900});
    engine::Input::FeedTouch(1, engine::TouchPhase::Ended, {960, 900});
    // From here to the end the limits add up to 2 + 30 + 15 + 3 = 50 seconds. That is less than
    // the minute after which the sample player goes on, so a fight in this time is the player's
    // own defence.
    ASSERT_TRUE(Until([&] { return !fights(); }, 2)) << Lines();
    ASSERT_TRUE(Until(fights, 30)) << Lines();
    const auto before = Me().exp;
    // Any change counts. It shows that an attacker has been defeated, after which the automatic
    // fight must stop by itself instead of looking for the next wolf.
    ASSERT_TRUE(Until([&] { return Me().exp != before; }, 15)) << Lines();
    EXPECT_TRUE(Until([&] { return !fights(); }, 3)) << Lines();  // several wolves may bite in turn
    engine::Input::Reset();
}

// The first cutscene sends Elder Lin to the gate, and then puts him back in his place.
TEST_F(Play, ASkippedCutsceneLeavesTheElderInHisPlace) {
    const auto elder = [] { return CoreEntry::gActorMgr()->GetActorByConfigID(3001); };
    // The elder's own place is at x = 11. Beyond 22 during a cutscene he is on his way to the
    // gate, so skipping now interrupts him far from home.
    const auto walks = [&] { return PlotAniMgr::Instance()->CurID() && elder() && elder()->GetPosition().x > 22; };
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    ASSERT_TRUE(Until(walks, 60)) << Lines();
    PlotAniMgr::Instance()->SkipCutScene();
    Wait(3);
    ASSERT_TRUE(elder());
    // He must stand exactly in his place again, not just walk towards it: the tolerance is a tenth
    // of a unit.
    EXPECT_LT(engine::Distance(elder()->GetPosition(), {11, 0, 43}), 0.1f);
}

TEST_F(Fingers, SelectTargetsAttackAndCastSkills) {
    ASSERT_TRUE(SteerTo({33, 0, 40}, 1)) << Lines();
    ASSERT_TRUE(NearestMonster());
    // Goes within five units of the wolf, near enough for the wolf to be on the screen and tapped.
    ASSERT_TRUE(SteerTo(NearestMonster()->GetPosition(), 5)) << Lines();
    // Keeps this wolf, because the nearest monster may be another one after the tap.
    const engine::Ref<CActorObject> wolf = NearestMonster();
    Tap(OnScreen(wolf->GetPosition() + engine::kUp * 0.5f));
    EXPECT_EQ(Player()->m_SelectTargetObject.Get(), wolf.Get());
    // `ready` gets an entry for each skill that the player has cast, as the checks below show. It
    // must be empty: a tap on a monster selects it but doesn't strike.
    EXPECT_EQ(Me().ready.size(), 0u);

    const engine::Vec2 attack = Button("Skills/Normal/Attack");
    Hold(attack);
    // The finger stays on the button, so the blows must repeat until the first monster is
    // defeated.
    EXPECT_TRUE(Until([&] { return Me().exp > 0; }, 30)) << Lines();
    Lift(attack);
    Tap(Button("Skills/Normal/Skill2"));  // waits for the end of the last blow
    EXPECT_TRUE(Until([&] { return Me().ready.contains(10201); }, 5)) << Lines();
    Tap(Button("Skills/Normal/Skill3"));  // this skill isn't unlocked yet
    Wait(1);
    // The server's record shows that a tap on a locked skill has cast nothing. The same tap is
    // repeated below, after the skill has been unlocked.
    EXPECT_FALSE(Me().ready.contains(10301));
    EXPECT_FALSE(CoreEntry::gAutoAIMgr()->AutoFight());

    // Gives experience on the server, so the client has to learn of the new level and the new
    // skill by messages, as in normal play.
    world.With([id = Me().id](sample::GameWorld& w) { w.Gain(w.players.at(id), 100); });
    MainPanelMgr& panels = *MainPanelMgr::Instance();
    ASSERT_TRUE(Until([&] { return panels.IsShow("UISkillOpenTips"); }, 5)) << Lines();
    const engine::Node& tips = *panels.GetPanel("UISkillOpenTips")->node();
    EXPECT_EQ(tips.DeepFindChild("Note")->Get<engine::Text>()->text,
              "New skill: Charge. Dashes to an enemy and stuns it.");
    // The panel must close by itself. It also has to be gone before the next tap, which would
    // otherwise fall on it.
    EXPECT_TRUE(Until([&] { return !panels.IsShow("UISkillOpenTips"); }, 5));
    Tap(Button("Skills/Normal/Skill3"));
    EXPECT_TRUE(Until([&] { return Me().ready.contains(10301); }, 5)) << Lines();
    Wait(1);  // the skill is a dash: wait for its end
    ExpectAgreement();
}

// A blow's clip ends before the blow does. Taps in between must count, too.
TEST_F(Fingers, StrikeOnceForEachTap) {
    const engine::Vec2 attack = Button("Skills/Normal/Attack");
    for (int taps = 1; taps <= 6; ++taps) {
        Hold(attack);
        Lift(attack);
        Wait(0.6);
        // The count runs from the start of the server, so it must equal the number of taps in each
        // round. A lost tap leaves it too low, and a blow that repeats itself makes it too high.
        EXPECT_EQ(world.server.Count(MsgData_cCastMagic::kId), taps);
    }
}

// Nothing invisible may stand between the camera, which is beyond the edge, and the ground.
TEST_F(Fingers, ReachTheGroundNearTheEdges) {
    for (const engine::Vec3& edge : {engine::Vec3(2, 0, 50), engine::Vec3(50, 0, 2)}) {
        // The place is set in the server's record and then in the client. If only one side were
        // changed, they would disagree about where the walk begins.
        world.With([&, id = Me().id](sample::GameWorld& w) { w.objects.at(id).at = {edge.x, edge.z}; });
        Player()->SetPosition(edge.x, edge.z);
        Wait(1);
        // The point lies three units along one edge direction and one along the other. Moving by
        // more than one unit is enough to show that the tap has reached the ground.
        Tap(OnScreen(edge + engine::Vec3(3, 0, 1)));
        EXPECT_TRUE(Until([&] { return engine::Distance(Player()->GetPosition(), edge) > 1; }, 5)) << Lines();
    }
}

TEST_F(Fingers, CloseTheMenuWithATapElsewhere) {
    const engine::SceneObject* menu =
        MainPanelMgr::Instance()->GetPanel("UIMain")->node()->Child("Menu/Entries")->Owner();
    const engine::Vec2 ground = OnScreen(Player()->GetPosition() + engine::Vec3(2, 0, 0));
    // Three kinds of places: the open ground, the joystick and another button. They are worked out
    // before the loop, so `ground` stays the same point of the screen even if a tap makes the
    // player walk.
    for (const engine::Vec2& elsewhere : {ground, kStick, Button("Quest")}) {
        Press("Menu");
        EXPECT_TRUE(menu->Active());
        Tap(elsewhere);
        EXPECT_FALSE(menu->Active()) << elsewhere.x;
    }
}

TEST_F(Fingers, WalkToTheElderAndTalk) {
    ASSERT_TRUE(SteerTo({8, 0, 36}, 1)) << Lines();
    const CActorObject* elder = CoreEntry::gActorMgr()->GetActorByConfigID(3001);
    ASSERT_TRUE(elder);
    const auto tap = [&] { Tap(OnScreen(elder->GetPosition() + engine::kUp)); };
    tap();  // the elder is too far away, so the player walks there
    // Both conditions are needed: the player may pass near the elder while still running, and a
    // second tap then would only change the run.
    ASSERT_TRUE(Until(
        [&] {
            return engine::Distance(Player()->GetPosition(), elder->GetPosition()) < 3 &&
                   !Player()->AutoPathFind();
        },
        20))
        << Lines();
    // The first tap just brings the player there. The talk needs a second tap from nearby.
    EXPECT_FALSE(MainPanelMgr::Instance()->IsShow("NPCCommonTkPanel"));
    Wait(1);
    bool isTold = false;
    Listeners events;
    // Registered after the walk, so that only the second tap can set `isTold`. The event must
    // carry this very elder, or the panel couldn't show him.
    events.On(GE_CC_OPENTONPCMSG,
              [&](GameEvent, EventArg event) { isTold = event->objParameter.As<CActorObject*>() == elder; });
    tap();
    EXPECT_TRUE(MainPanelMgr::Instance()->IsShow("NPCCommonTkPanel")) << Lines();
    EXPECT_TRUE(isTold);  // the panel may show the elder
}

TEST_F(Fingers, TakeAQuestAndHandItIn) {
    // Wolves would attack on the way, and a fight could interrupt the gathering.
    RemoveMonsters();
    TalkToElder();
    ASSERT_TRUE(Until([&] { return Told("Takes a quest: Herbs for the elder"); }, 5)) << Lines();
    ASSERT_TRUE(SteerTo({33, 0, 40}, 1) && SteerTo({42, 0, 17}, 1)) << Lines();
    // Counts lines instead of asking `Told`, because the line of the first herb would otherwise
    // count for the second one, too.
    const auto gathered = [&] {
        return std::ranges::count_if(log, [](const auto& entry) { return entry.text == "Gathers a herb"; });
    };
    for (const engine::Vec3& herb : {engine::Vec3(42, 0, 12), {48, 0, 16}}) {
        const auto before = gathered();
        // Stops two units beside the herb, so that the tap falls on the plant and not on the
        // player in front of it.
        ASSERT_TRUE(SteerTo(herb + engine::Vec3(0, 0, 2), 0.5f)) << Lines();
        Tap(OnScreen(herb));
        ASSERT_TRUE(Until([&] { return gathered() > before; }, 20)) << Lines();
    }
    // Goes back by way of the same corner as on the way out, because `SteerTo` is given one
    // straight piece at a time.
    ASSERT_TRUE(SteerTo({33, 0, 40}, 1)) << Lines();
    TalkToElder();
    EXPECT_TRUE(Until([&] { return Told("Finishes a quest: Herbs for the elder"); }, 20)) << Lines();
    ExpectAgreement();
}

// While a person follows the quests, a talk must not close the bag that they have opened meanwhile.
TEST_F(Fingers, KeepTheBagOpenOnTheWayToATalk) {
    const MainPanelMgr& panels = *MainPanelMgr::Instance();
    RemoveMonsters();
    ASSERT_TRUE(SteerTo({30, 0, 40}, 1)) << Lines();
    // Starts following the quests, which leads to the elder. The bag is opened right after it,
    // while the player is running.
    Press("Quest");
    Press("ChatInfoHolder/Bag");
    const auto isThere = [] { return engine::Distance(Player()->GetPosition(), {11, 0, 43}) < 3; };
    ASSERT_TRUE(Until(isThere, 15)) << Lines();
    // Time in which the talk would open if it didn't wait for the bag. The check below would prove
    // nothing at the moment of arrival.
    Wait(3);
    EXPECT_TRUE(panels.IsShow("Bag"));
    Press("Frame/Close", "Bag");
    // The talk was only put off: once the bag is closed it must open without another tap.
    EXPECT_TRUE(Until([&] { return panels.IsShow("NPCCommonTkPanel"); }, 3)) << Lines();
}

TEST_F(Fingers, FinishTheirMessageOnTheWayToATalk) {
    RemoveMonsters();
    ASSERT_TRUE(SteerTo({20, 0, 40}, 1)) << Lines();
    Press("Quest");
    Press("ChatInfoHolder/Say");
    // Half of the message is typed before the arrival and the rest afterwards. The line "Wait for
    // me" can come only if the input field has kept both its text and the focus in between.
    engine::Input::FeedText("Wait");
    const auto isThere = [] { return engine::Distance(Player()->GetPosition(), {11, 0, 43}) < 3; };
    ASSERT_TRUE(Until(isThere, 15)) << Lines();
    Wait(3);
    engine::Input::FeedText(" for me\n");
    EXPECT_TRUE(Until([&] { return Told("Wait for me"); }, 2)) << Lines();
    // As soon as the message is sent, the talk that was waiting must open.
    EXPECT_TRUE(Until([] { return MainPanelMgr::Instance()->IsShow("NPCCommonTkPanel"); }, 3)) << Lines();
}

// For some seconds after a blow, players stand in another way.
TEST_F(Fingers, StartTheRunToAHerbRightAfterAFight) {
    RemoveMonsters();
    TalkToElder();
    ASSERT_TRUE(Until([&] { return Told("Takes a quest: Herbs for the elder"); }, 5)) << Lines();
    ASSERT_TRUE(SteerTo({33, 0, 40}, 1) && SteerTo({42, 0, 20}, 1)) << Lines();
    Tap(Button("Skills/Normal/Attack"));
    // The attack pose is another state than `AS_STAND`. The quest button is tapped in exactly this
    // state, and the run must start from it as well.
    ASSERT_TRUE(Until([] { return Player()->curActorState() == AS_STAND_ATTACK; }, 5)) << Lines();
    Tap(Button("Quest"));
    const engine::Vec3 at = Player()->GetPosition();
    EXPECT_TRUE(Until([&] { return engine::Distance(Player()->GetPosition(), at) > 1; }, 3)) << Lines();
}

TEST_F(Fingers, WalkGatherAndTravel) {
    RemoveMonsters();
    const engine::Vec3 goal = Player()->GetPosition() + engine::Vec3(4.2f, 0, 1.2f);  // within a cell of the map
    Tap(OnScreen(goal));
    const auto isThere = [&] { return engine::Distance(Player()->GetPosition(), goal) < 0.5f; };
    EXPECT_TRUE(Until(isThere, 10)) << Lines();

    // Two straight pieces lead around the obstacles to a spot near the herbs.
    ASSERT_TRUE(SteerTo({35, 0, 40}, 1) && SteerTo({42, 0, 14.5f}, 0.5f)) << Lines();
    const auto& herbs = CoreEntry::gEntityMgr()->GetAllCollections();
    ASSERT_FALSE(herbs.empty());
    // Chooses the herb with the smallest distance to the player. The distance is the projection,
    // so the comparison itself can stay the default one.
    const auto herb = *std::ranges::min_element(herbs, {}, [](const auto& plant) {
        return engine::Distance(plant->GetPosition(), Player()->GetPosition());
    });
    Tap(OnScreen(herb->GetPosition()));  // the player runs to the herb and gathers it
    // Gathering a herb morphs the player into a forest spirit, which has other skill buttons.
    const engine::Vec2 place = Button("Skills/Normal/Attack");
    // The morph swaps the two groups of buttons: the spirit's attack button must take exactly the
    // place that the normal one had, and the normal one must have left it.
    EXPECT_TRUE(Until([&] { return Button("Skills/Changed/Attack") == place; }, 15)) << Lines();
    EXPECT_NE(Button("Skills/Normal/Attack"), place);

    // The player walks through the portal to the next map.
    for (const engine::Vec3& corner : {engine::Vec3(50, 0, 40), {66, 0, 52}, {84, 0, 44}})
        ASSERT_TRUE(SteerTo(corner, 1)) << Lines();
    // The result isn't checked, because the portal may take the player away before the goal is
    // reached. The arrival on the next map is what counts.
    SteerTo({92, 0, 40}, 1);
    EXPECT_TRUE(Until([&] { return IsInMap(kRidge); }, 20)) << Lines();
}

// Only gathering ends early: whatever else scripts show a bar for runs to its end.
TEST_F(Fingers, DontInterruptTheActionsOfScripts) {
    // `Done` collects the names of finished actions, and `Begin` turns seconds into the
    // milliseconds that the bar takes. The letter starts at time 0 and must end at 1.5.
    LuaMgr::DoString(R"(
        Done = ""
        function Begin(name, seconds)
            Common.ShowSliderProgress(name, seconds * 1000, function() Done = Done .. name end)
        end
        Begin("letter", 1.5))");
    // Returns the bar's text, or an empty text while the bar is hidden.
    const auto bar = [] {
        const engine::Node* panel = MainPanelMgr::Instance()->GetPanel("UIMain")->node();
        const bool isShown = panel->DeepFindChild("Action")->Owner()->Active();
        return isShown ? panel->DeepFindChild("ActionText")->Get<engine::Text>()->text : "";
    };
    const auto done = [] { return LuaMgr::DoString("return Done")[0].As<std::string>(); };
    Wait(0.2);
    EXPECT_EQ(bar(), "letter");
    // A walk begins at 0.2 seconds. It must not interrupt the letter, although it would end the
    // gathering of a herb.
    Player()->MoveToPos(Player()->GetPosition() + engine::Vec3(0, 0, 3), true);
    Wait(0.3);
    Player()->collectTime = 0.9f;
    // The herb begins at 0.5 seconds and would end at 1.4. While it runs, its bar covers that of
    // the letter.
    LuaMgr::DoString("TaskMgr.PlayCollectAnimation() Begin('herb', 0.9)");
    Wait(0.2);
    EXPECT_EQ(bar(), "herb");
    Player()->ChangeState(AS_STAND);
    Wait(0.6);
    // At 1.3 seconds the bar must show the letter again, and nothing is done yet: "letter" + "".
    // The change of state at 0.7 has ended the gathering.
    EXPECT_EQ(bar() + done(), "letter");
    Wait(0.4);
    // At 1.7 seconds the letter is over: the bar is empty and `Done` is "letter". If the gathering
    // had gone on, "herb" would have been added at 1.4.
    EXPECT_EQ(bar() + done(), "letter");
    EXPECT_EQ(done(), "letter");

    // An action that begins when another one ends: the bar never disappears in between.
    LuaMgr::DoString("Common.ShowSliderProgress('read', 200, function() Begin('write', 0.3) end)");
    // "read" ends after 0.2 seconds and "write" after 0.5. Eight frames of 0.05 seconds reach 0.4,
    // so they cover the change from one to the other and stop while "write" still runs.
    for (int i = 0; i < 8; ++i) {
        Wait(0.05);
        EXPECT_NE(bar(), "") << i;
    }
    EXPECT_EQ(bar(), "write");
}

// Plays the whole story by touch input: from the first quest through the bandits' camp to the arena.
TEST_F(Fingers, PlayTheWholeStory) {
    MainPanelMgr& panels = *MainPanelMgr::Instance();
    // Checks, once for each map, that the player and an opponent are visible in the middle of the screen, with no
    // panel over them. So a tap can reach the opponent.
    std::set<int> seen;
    // Marks the map as seen only when both places have passed. Until then it is called again in
    // later frames.
    const auto look = [&](engine::Vec3 rival) {
        const int map = MapMgr::Instance()->GetCurSceneID();
        if (seen.contains(map)) return;
        const engine::Vec2 size(engine::Device().screenWidth, engine::Device().screenHeight);
        for (const engine::Vec3& place : {Player()->GetPosition(), rival}) {
            const engine::Vec2 at = OnScreen(place + engine::kUp * 0.5f);
            // The point must lie in the middle half of the screen in both directions: on a screen
            // of 1920 by 1080, x from 480 to 1440 and y from 270 to 810. An opponent outside only
            // postpones the check, but the player must be inside at once.
            if (at != glm::clamp(at, size * 0.25f, size * 0.75f)) {
                EXPECT_EQ(place, rival) << map << ": " << at.x << " " << at.y;
                return;  // the opponent is still too far away
            }
            // Parts with the tag "UI" may lie under this point. Any other part would be a panel in
            // the way.
            for (const auto& part : engine::HitsAt(at)) EXPECT_EQ(part->tag, "UI") << map << " " << part->name;
        }
        seen.insert(map);
    };
    const auto lookAtFight = [&] {
        // Looks only at moments when a person could tap on an opponent: not while the map changes,
        // behind another panel or in a cutscene.
        if (!IsInMap(Body().map) || !panels.IsShow("UIMain") || PlotAniMgr::Instance()->CurID()) return;
        const CActorObject* rival = NearestMonster();
        if (!rival || rival->IsDeath() || seen.contains(Body().map)) return;
        look(rival->GetPosition());
        // `look` returns early while the opponent is too far away. The touch is then tried in a
        // later frame.
        if (!seen.contains(Body().map)) return;
        const auto hit = VRN_TouchMgr::HitAt(OnScreen(rival->GetPosition() + engine::kUp * 0.5f));
        EXPECT_TRUE(hit && hit->object->Get<CActorObject>()) << Body().map;
    };
    Press("Quest");
    EXPECT_TRUE(panels.IsShow("UIHint"));
    ASSERT_TRUE(Until(
        [&] {
            // The condition also acts: it runs before each frame, gets a dead player up again and
            // looks at fights while the quests go on.
            if (panels.IsShow("UIRevive")) Tap(Button("Frame/GetUp", "UIRevive"));
            lookAtFight();
            return Told("Finishes a quest: The bandits' camp");
        },
        1500))
        << Lines();
    // Exactly these maps had a fight that was visible and within reach. A missing one means that
    // the check never succeeded there.
    EXPECT_EQ(seen, (std::set{kQingyun, kRidge, kCamp}));
    Press("Quest");  // stops following the quests
    Press("ChatInfoHolder/Bag");
    Wait(0.5);  // it pops up
    // The sword's position in the bag depends on what was picked up before, so it is looked up and
    // then used to tap on the right entry.
    const auto sword = BagData::Instance()->GetItemInfoById(BagType::ITEM_BAG_TYPE_COMMON, 20002);
    ASSERT_TRUE(sword) << Lines();
    Tap(Entry("Bag", "Carried", sword->Pos));
    Press("Frame/Use", "Bag");
    EXPECT_TRUE(Until([&] { return Told("Puts on a steel sword"); }, 5)) << Lines();
    Press("Frame/Close", "Bag");
    Press("Menu");
    Press("Menu/Entries/Arena");
    Wait(1);
    Tap(Entry("Arena", "Rivals", 0, "Fight"));
    ASSERT_TRUE(Until([&] { return IsInMap(kArena); }, 60)) << Lines();
    Press("Frame/Begin", "UIArenaFight");
    // A reference to the manager's list, so that fighters who join during the wait below are
    // included.
    const auto& fighters = CoreEntry::gActorMgr()->GetAllPlayerActors();
    Wait(3);
    for (const auto& fighter : fighters) look(fighter->GetPosition());
    // Either result will do: this test is about the touches. Both panels have the button that
    // leaves the arena.
    ASSERT_TRUE(Until([&] { return panels.IsShow("UIArenaSuccess") || panels.IsShow("UIArenaFail"); }, 120))
        << Lines();
    Press("Frame/Leave", panels.IsShow("UIArenaSuccess") ? "UIArenaSuccess" : "UIArenaFail");
    EXPECT_TRUE(Until([&] { return IsInMap(kQingyun) && panels.IsShow("UIMain"); }, 60)) << Lines();
    ExpectAgreement();
}

TEST_F(Fingers, ReviveAndTakeOverControl) {
    MainPanelMgr& panels = *MainPanelMgr::Instance();
    Kill();
    ASSERT_TRUE(Until([] { return Player()->IsDeath(); }, 5)) << Lines();
    Wait(1);
    // The panel for reviving must survive this. A dead player without it would have no way to get
    // up.
    panels.HideAllDialog();  // opening another panel does the same
    Press("Frame/GetUp", "UIRevive");
    EXPECT_TRUE(Until([&] { return !Player()->IsDeath() && !panels.IsShow("UIRevive"); }, 5)) << Lines();

    // While the player follows a quest automatically, the first tap shows a hint, and the second one takes over
    // control.
    RemoveMonsters();
    Press("Quest");
    const auto runs = [&] { return Told("Takes a quest: Herbs for the elder") && Player()->AutoPathFind(); };
    ASSERT_TRUE(Until(runs, 20)) << Lines();
    const engine::Vec3 goal = Player()->GetPosition() - engine::Vec3(3, 0, 0);
    // The first tap must not move the player. So the second tap works out its point again, because
    // the player has run on in the meantime.
    Tap(OnScreen(goal));
    EXPECT_TRUE(Told("Tap again to stop the automatic run")) << Lines();
    Tap(OnScreen(Player()->GetPosition() - engine::Vec3(3, 0, 0)));
    EXPECT_TRUE(Told("No longer following the quests")) << Lines();
    Wait(4);
    // If the run to the quest had gone on, the player would be far away after four seconds. The
    // tolerance covers the way between the two taps.
    EXPECT_LT(engine::Distance(Player()->GetPosition(), goal), 3);

    // However often a person takes over control, the player then runs on to the quest's place.
    const auto away = [] { return engine::Distance(Player()->GetPosition(), {45, 0, 14}); };
    for (int i = 0; i < 4; ++i) {
        // Each round must bring the player nearer to the herbs than the one before. A run that
        // starts in the wrong direction, or not at all, would fail in its own round.
        const float before = away();
        Press("Quest");
        ASSERT_TRUE(Until([] { return Player()->AutoPathFind(); }, 20)) << Lines();
        Wait(1);
        EXPECT_LT(away(), before) << i;
        Press("Quest");  // stops the player
        EXPECT_FALSE(Player()->AutoPathFind());
    }

    // The hint that there is nothing to pick up appears each time.
    for (int i = 0; i < 4; ++i) {
        Press("Menu");
        Press("Menu/Entries/Loot");
        EXPECT_TRUE(panels.IsShow("UIHint")) << i;
        // The hint must be gone before the next round, or an old one could pass for a new one.
        EXPECT_TRUE(Until([&] { return !panels.IsShow("UIHint"); }, 5));
    }
}

// While the player follows a quest, attackers don't distract it from the hunt. Afterwards it must defend itself.
TEST_F(Fingers, StrikeBackOnceNoQuestIsFollowed) {
    TaskMgr& book = *TaskMgr::Instance();
    AutoFightAIMgr& fight = *CoreEntry::gAutoAIMgr();
    // Moves the place of quest 102 in the client's table to the map of quest 101. The two quests
    // then differ only in their position: (54, 42) and (80, 56).
    LuaMgr::DoString("ConfigData.Table 't_dailytask'[102].place = '1001,54,42'");
    const auto end = [&](u32 id) {
        MsgData_sQuestDele over;
        over.id = id;
        Tell(over);
    };
    // Gives the client a quest in state 1 and lets it run for half a second, so that the message
    // has been handled before the next step.
    const auto begin = [&](u32 id) {
        MsgData_sQueryAdd quest;
        quest.id = id, quest.state = 1;
        Tell(quest);
        Wait(0.5);
    };
    const auto huntsAt = [&](float x, float z) {
        return Until([&] { return fight.AutoFight() && book.goPos == engine::Vec3(x, 0, z); }, 60);
    };
    // A copy of all objects, made before the monsters are removed. It brings them back later:
    // `insert` skips ids that still exist, so the player's present record isn't overwritten.
    const auto objects = world.With([](sample::GameWorld& w) { return w.objects; });
    RemoveMonsters();
    // Without the first quest of the story, the daily quest is the one that the button follows.
    end(1);
    begin(101);
    Press("Quest");
    EXPECT_TRUE(huntsAt(80, 56)) << Lines();
    end(101);
    begin(102);  // on the same map
    // The goal must change to the new quest without another press, even though no map change
    // starts the search anew.
    EXPECT_TRUE(huntsAt(54, 42)) << Lines();

    Press("Quest");
    EXPECT_FALSE(fight.AutoFight());
    world.With([&](sample::GameWorld& w) { w.objects.insert(objects.begin(), objects.end()); });
    // No quest is followed and nobody presses anything, so the automatic fight can start only
    // because the returned monsters attack.
    EXPECT_TRUE(Until([&] { return fight.AutoFight(); }, 40)) << Lines();
    RemoveMonsters();

    const auto isFree = [&] { return book.RunTaskType == 0; };
    Tell(MsgData_sDungeonQuestStateUpdate());  // the player has won a dungeon ...
    EXPECT_TRUE(Until([&] { return !isFree(); }, 5));
    // Loads a map although the player is already on it. The task that was set by the dungeon's end
    // must be gone when the load is over.
    Send(kQingyun);  // ... and leaves it
    EXPECT_TRUE(Until([&] { return IsInMap(kQingyun) && isFree(); }, 20)) << Lines();

    end(1);  // the server has sent it again
    Wait(0.5);
    Press("Quest");
    EXPECT_TRUE(huntsAt(54, 42)) << Lines();
    // Ends the quest while the player is hunting for it. The task must become free, or no other
    // one could begin.
    end(102);
    EXPECT_TRUE(Until(isFree, 5)) << Lines();
}

// Players leave auto-fight on for the night. It must go on after lost connections, and end when they log out.
TEST_F(Fingers, AreNotNeededWhileAutoFightIsOn) {
    AutoFightAIMgr& fight = *CoreEntry::gAutoAIMgr();
    fight.Config()->SetRelive(true);
    fight.SetAutoFight(true);
    // The first round has auto-fight off and the second one has it on. The client must ask to be
    // revived in both: because of the map's type, or because of the setting.
    for (const int type : {12, 1}) {  // 12: a dungeon that revives its players, also without auto-fight
        LuaMgr::DoString(engine::Format("ConfigData.Table 't_map'[1001].type = {0}", type));
        fight.SetAutoFight(type == 1);
        const int requests = world.server.Count(MsgData_cRevive::kId);
        // Must be set before the kill. The empty handler swallows the next request, so the player
        // can come back to life only if the client asks again after the new connection.
        world.server.HandleNext(MsgData_cRevive::kId, [](const sample::GameRequest&) {});  // lost with the link
        Kill();
        // Waits for the count to grow, so that the connection isn't cut before the request has
        // been sent.
        ASSERT_TRUE(Until([&] { return world.server.Count(MsgData_cRevive::kId) > requests; }, 15)) << Lines();
        world.server.Cut();
        EXPECT_TRUE(Until([&] { return !Body().Dead() && !Player()->IsDeath(); }, 120)) << Lines();
    }

    // First the client must have left the map for the login or the choice of a role. Without this
    // half, the old map would count as the return at once.
    const auto comesBack = [&] {
        return Until([&] { return MapMgr::Instance()->CurMapType() <= MapMgr::Map_SelectRole; }, 20) &&
               Until([&] { return IsInMap(kQingyun); }, 60);
    };
    const i64 account = RoleMgr::Instance()->GUID;
    CoreEntry::netMgr()->Reconnect()->RequestToLogin();  // as when the old login can't be resumed
    ASSERT_TRUE(comesBack()) << Lines();
    EXPECT_EQ(RoleMgr::Instance()->GUID, account);  // or scenes that play once would play again
    EXPECT_TRUE(fight.AutoFight());
    // Leaving the game is the player's own wish, so it switches auto-fight off. The login before
    // it, after a lost session, had to keep it.
    NetLogicGame::Instance()->SendReqLeaveGame();
    ASSERT_TRUE(comesBack()) << Lines();
    EXPECT_FALSE(fight.AutoFight());
    LuaMgr::DoString("ConfigData.Table 't_map'[1001].type = 5");  // a dungeon
    // Started by the game and not by the player. Such a fight belongs to the dungeon and must not
    // go on after a new login.
    fight.StartByItself();
    CoreEntry::netMgr()->Reconnect()->RequestToLogin();
    ASSERT_TRUE(comesBack()) << Lines();
    EXPECT_FALSE(fight.AutoFight());
    ExpectErrorsOfLostLinks();
}

// The texts of the menu and the panels don't overlap those of the main panel or each other. A text that another
// panel covers doesn't count.
TEST_F(Fingers, FindNoOverlappingTexts) {
    MainPanelMgr& panels = *MainPanelMgr::Instance();
    struct Box {
        std::string text;
        engine::Vec2 min, max;
    };
    // Returns a box in screen coordinates for each text that can be seen at this moment.
    const auto texts = [&] {
        std::vector<Box> boxes;
        engine::EachComponent([&](engine::Component& component) {
            auto* label = dynamic_cast<engine::Text*>(&component);
            if (!label || !label->ActiveAndEnabled() || label->text.empty()) return;
            const PanelBase* panel = label->object()->GetAbove<PanelBase>();
            if (!panel || !panel->IsShown()) return;
            // The box starts inside out. The first vertex sets both corners, and a text without
            // any visible vertex stays inside out and is dropped below.
            Box box{label->text, engine::Vec2(1e9), engine::Vec2(-1e9)};
            for (const engine::UiVertex& vertex : label->Rebuild()) {
                if (vertex.uv == engine::Vec2(0) || vertex.color.a == 0) continue;
                // Each vertex goes from the label's own space to the world and then through the
                // camera of the interface, so that texts of different panels can be compared.
                const engine::Vec2 at(panels.uiCamera->WorldToScreen(label->node()->ToWorld(vertex.position)));
                box.min = glm::min(box.min, at), box.max = glm::max(box.max, at);
            }
            if (box.min.x >= box.max.x) return;
            // Looks at what lies on top in the middle of the text. If it belongs to a panel with a
            // higher order, the text counts as covered.
            const auto* top = engine::TopHitAt((box.min + box.max) / 2.0f).object;
            const PanelBase* above = top ? top->GetAbove<PanelBase>() : nullptr;
            if (!above || above->SortOrder() <= panel->SortOrder()) boxes.push_back(box);
        });
        return boxes;
    };
    const auto look = [&](const char* what) {
        Wait(0.5);
        const auto all = texts();
        // With fewer than two texts there would be no pair to compare, and the check would pass
        // without having tested anything.
        EXPECT_GT(all.size(), 1u) << what;
        for (std::size_t i = 0; i < all.size(); ++i)
            for (std::size_t k = i + 1; k < all.size(); ++k) {
                // The size of the common area. Texts from 0 to 100 and from 90 to 200 share 100 -
                // 90 = 10 units; the value is negative when they are apart. An overlap must be
                // larger than 1 in both directions, so boxes that just touch are allowed.
                const engine::Vec2 common = glm::min(all[i].max, all[k].max) - glm::max(all[i].min, all[k].min);
                EXPECT_FALSE(common.x > 1 && common.y > 1)
                    << what << ": \"" << all[i].text << "\" and \"" << all[k].text << "\"";
            }
    };
    Tap(Button("Quest"));
    Tap(Button("Menu"));
    look("the menu and a hint");
    Tap(Button("Quest"));  // stops following the quest, or the player would soon talk to an NPC
    PlayerData::Instance()->ChatData().SendChatMessageRequest(ChatChannel::CHAT_CHANNEL_WORLD, 0,
                                                              "Hello {1} there");
    PlayerData::Instance()->ChatData().SendChatMessageRequest(ChatChannel::CHAT_CHANNEL_WORLD, 0,
                                                              "Hello {1} again");
    Wait(3);  // the hint disappears
    Tap(Button("Menu"));
    Tap(Button("Role"));
    look("the role");
    panels.Close("UIRole");
    // Each panel is closed again before the next one opens, so it is compared with the main panel
    // and not with its predecessor.
    for (const char* name : {"Bag", "Team", "Letters", "Skills", "Arena"}) {
        panels.Open(name);
        look(name);
        panels.Close(name);
    }
    UITips::ShowTipsDialog(
        "Question", "Leave?", "Yes", [] {}, "No", [] {});
    look("a question");
    panels.HideDialog("UICommonTk");
    Kill();
    ASSERT_TRUE(Until([&] { return panels.IsShow("UIRevive"); }, 5)) << Lines();
    look("the revive panel");
}

// Both fingers stay on the screen while the player changes maps or logs in again. The client must ignore them
// until they are lifted.
TEST_F(Fingers, AreIgnoredAfterAMapChangeUntilTheyAreLifted) {
    int casts = 0;
    CoreEntry::gEventMgr()->AddListener(GE_NOTIFY_CAST_SKILL,
                                        EventMgr::EventFunction([&](GameEvent, EventArg) { ++casts; }));
    const auto goToRidge = [&] { Send(kRidge); };
    const auto logIn = [] { CoreEntry::netMgr()->Reconnect()->RequestToLogin(); };
    // Two ways to leave the map: the server sends the player on, or the client logs in again. Both
    // remove the panels under the fingers.
    for (const std::function<void()>& leave : {std::function<void()>(goToRidge), std::function<void()>(logIn)}) {
        const engine::Vec2 attack = Button("Skills/Normal/Attack");
        // Finger 0 holds the joystick and another one holds the attack button. The wait makes sure
        // that the joystick really moves the player before the change.
        engine::Input::FeedTouch(0, engine::TouchPhase::Began, kStick);
        Push({1, 0});
        ASSERT_TRUE(Until([] { return Player()->m_isJoystickMove; }, 5)) << Lines();
        Hold(attack);
        leave();
        // Waits until the main panel is gone. In the old map the condition below could hold at
        // once, before anything has changed.
        ASSERT_TRUE(Until([] { return !MainPanelMgr::Instance()->IsShow("UIMain"); }, 20)) << Lines();
        ASSERT_TRUE(
            Until([&] { return Body().map && IsInMap(Body().map) && Player()->curActorState() == AS_STAND; }, 60))
            << Lines();
        const engine::Vec3 at = Player()->GetPosition();
        // Blows from before the change don't count.
        casts = 0;
        // The finger is still down and now moves in another direction. The client gets this event,
        // but the joystick must not take hold of it.
        Push({0, 1});
        Wait(1);
        EXPECT_FALSE(CoreEntry::gJoystickMgr()->IsTouch());
        EXPECT_EQ(Player()->GetPosition(), at);
        EXPECT_EQ(casts, 0);

        // After both fingers have been lifted, the same controls must work again: the joystick
        // moves the player, and a tap on the button strikes.
        engine::Input::FeedTouch(0, engine::TouchPhase::Ended, kStick);
        Lift(attack);
        EXPECT_TRUE(SteerTo(at + engine::Vec3(3, 0, 0), 1)) << Lines();
        casts = 0;
        Tap(attack);
        EXPECT_GT(casts, 0);
        ExpectAgreement();
    }
}

// Random touches and panel changes, as if a child played with the phone, while the player changes maps or logs in
// again. --gtest_random_seed=N plays other runs.
TEST_F(Fingers, AtRandomBreakNothing) {
    std::mt19937 chance(5 + unsigned(testing::UnitTest::GetInstance()->random_seed()));
    // Gives 0 to `count` - 1. The cast to unsigned keeps the remainder from being negative.
    const auto below = [&](int count) { return int(chance() % unsigned(count)); };
    const auto any = [&](const auto& list) -> const auto& {
        return list[std::size_t(below(int(std::size(list))))];
    };
    MainPanelMgr& panels = *MainPanelMgr::Instance();
    // The events follow no order: a finger may move or lift without having touched the screen.
    // `Moved` stands twice in the list, so it comes in two of five cases.
    const auto touch = [&] {
        using enum engine::TouchPhase;
        constexpr engine::TouchPhase kPhases[] = {Began, Moved, Moved, Ended, Canceled};
        engine::Input::FeedTouch(below(3), any(kPhases), {below(1920), below(1080)});
    };
    // Picks one panel and one way to handle it. Most of these panels aren't on the screen at that
    // moment, so closing or destroying a panel that isn't open is tested, too.
    const auto handlePanel = [&] {
        const std::string kNames[] = {"UIMain",          "UIRole",       "NPCCommonTkPanel", "UIGamePad",
                                      "UISkillOpenTips", "UIWaitDialog", "VRN_TipsDialog",   "TipAutoClose",
                                      "VRN_UIGM",        "UIStoryTalk"};
        const std::string& name = any(kNames);
        const std::function<void()> kWays[] = {[&] { panels.Open(name); },
                                               [&] { panels.OpenAsyn(name); },
                                               [&] { panels.Close(name); },
                                               [&] { panels.DestroyPanel(name); },
                                               [&] { panels.ReturnPrePanel(); },
                                               [&] {
                                                   UITips::ShowTipsDialog(
                                                       "", "Sure?", "Yes", [&] { panels.Open("UIRole"); }, "No",
                                                       [] {});
                                               }};
        any(kWays)();
    };
    for (int round = 0; round < 4; ++round) {
        // A round of 200 steps of 0.1 seconds is 20 seconds. Each step has 0 to 3 touches and, in
        // one of four cases, a change of panels.
        for (int i = 0; i < 200; ++i) {
            for (int n = below(4); n > 0; --n) touch();
            if (below(4) == 0) handlePanel();
            Wait(0.1);
        }
        // Rounds 0 and 2 change the map, and rounds 1 and 3 log in again.
        if (round % 2)
            CoreEntry::netMgr()->Reconnect()->RequestToLogin();
        else
            SendToTheOtherMap();
        // Goes on touching for two seconds while the map changes or the login runs. Afterwards all
        // three fingers are lifted, because the client would ignore the steering below while an
        // old touch lasts.
        for (int i = 0; i < 20; ++i) touch(), Wait(0.1);
        for (int finger = 0; finger < 3; ++finger)
            engine::Input::FeedTouch(finger, engine::TouchPhase::Ended, {0, 0});
        ASSERT_TRUE(Until([&] { return Body().map && IsInMap(Body().map); }, 60)) << Lines();
        // The random steps may have left any panels open or have closed the main panel. This
        // restores a known state, so that the final walk tests the controls.
        panels.HideAllDialog();
        panels.ShowPanel("UIMain");
        Wait(0.5);
        ExpectNothingStray();
        RemoveMonsters();
        if (Player()->IsDeath()) Tap(Button("Frame/GetUp", "UIRevive"));
        ASSERT_TRUE(Until([] { return Player() && Player()->curActorState() == AS_STAND; }, 30)) << Lines();
        // It is enough to reach a point three units to one side or to the other.
        const engine::Vec3 from = Player()->GetPosition();  // an obstacle may be on one side
        EXPECT_TRUE(SteerTo(from + engine::Vec3(3, 0, 0), 1) || SteerTo(from - engine::Vec3(3, 0, 0), 1))
            << Lines();
    }
}

TEST_F(Play, UsesItemsMorphsAndMounts) {
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    constexpr int kPotion = 10001, kIronSword = 20001, kSteelSword = 20002;
    // Both gifts are made under one call, so the client gets them together.
    world.With([id = Me().id](sample::GameWorld& w) {
        w.Give(w.players.at(id), kPotion, 3);
        w.Give(w.players.at(id), kSteelSword, 1);
    });
    ASSERT_TRUE(Until([&] { return Told("Puts on a steel sword"); }, 20)) << Lines();
    EXPECT_TRUE(Player()->node()->DeepFindChild("fx_zhuangzhuangbei"));  // the effect of new equipment
    // The server's record and the client's own value must both name the new sword.
    EXPECT_EQ(Me().weapon, kSteelSword);
    EXPECT_EQ(Own().Weapon, kSteelSword);
    const auto carries = [](int item) {
        return PlayerData::Instance()->BagData().GetItemNumber(BagType::ITEM_BAG_TYPE_COMMON, item);
    };
    // Putting on the steel sword must move the iron one back into the bag, where the sample player
    // then finds it and throws it away.
    EXPECT_EQ(carries(kIronSword), 1);
    EXPECT_TRUE(Until([&] { return carries(kIronSword) == 0; }, 10));  // discards it
    // Sets the health to 40 percent on the server, which makes the sample player reach for a
    // potion.
    world.With([id = Me().id](sample::GameWorld& w) { w.objects.at(id).hp *= 0.4; });
    ASSERT_TRUE(Until([&] { return Told("Drinks a small potion"); }, 120)) << Lines();

    bool rode = false;
    // Once true, it stays true. A ride may be over before the expected line appears, so every wait
    // below calls it in each frame and keeps what it has seen.
    const auto rides = [&] { return rode = rode || (Player() && Player()->IsRiding()); };
    for (const char* line :
         {"New feature: mounts", "Becomes a spirit of the forest", "Changes back", "Rides the white deer"})
        ASSERT_TRUE(Until([&] { return rides(), Told(line); }, 400)) << line << "\n" << Lines();
    ASSERT_TRUE(Until(rides, 10)) << Lines();
    ASSERT_TRUE(Until([&] { return IsInMap(kRidge); }, 200)) << Lines();
    // Both sides must know that the ride is over: the client's actor and the server's record.
    ASSERT_TRUE(Until([&] { return Player() && !Player()->IsRiding() && !Me().mount; }, 60))
        << Lines();  // riding ends when the player fights
    ExpectAgreement();
}

TEST_F(Play, LeavesLootThatDoesntFitIntoTheBag) {
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    world.With([id = Me().id](sample::GameWorld& w) {
        constexpr int kPotion = 10001;
        // Gives potions one by one until the bag refuses. It works for any size of bag and leaves
        // no place for another potion.
        while (w.Give(w.players.at(id), kPotion, 1)) {
        }
        // Lays one more potion at the player's feet. `target` marks it as this player's, so the
        // sample player tries to pick it up.
        w.Add(GameObject::Item, kPotion, kQingyun, w.objects.at(id).at).target = id;
    });
    ASSERT_TRUE(Until([&] { return Told("The bag is full"); }, 20)) << Lines();
    const char* waits = "return tostring(Read 'Lua/Play/Habits'.PickUpLoot(Clock.now))";
    // Asks the habit again while the potion still lies there. It must decline, or the sample
    // player would stay with the loot and do nothing else.
    EXPECT_EQ(LuaMgr::DoString(waits)[0].As<std::string>(), "false");
}

TEST_F(Play, AMorphDuringALoadKeepsTheMountInAgreement) {
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    world.With([id = Me().id](sample::GameWorld& w) { w.Gain(w.players.at(id), 200); });
    const RideData& rides = PlayerData::Instance()->RideData();
    // Compares only whether there is a mount, since the two sides needn't use the same number for
    // it.
    const auto agree = [&] { return (rides.RideState != 0) == (Me().mount != 0); };
    // The load takes some seconds, so these delays let the morph arrive in different phases of it.
    for (const double seconds : {0.5, 1.5, 2.5, 4.0}) {
        SCOPED_TRACE(seconds);
        // The ride of the last round has ended, so each round waits until the player has mounted
        // again.
        ASSERT_TRUE(Until([&] { return Me().mount != 0 && agree(); }, 400)) << Lines();
        SendToTheOtherMap();
        Wait(seconds);
        Change(true);
        ASSERT_TRUE(Until([&] { return IsInMap(Body().map); }, 60)) << Lines();
        Wait(1);
        Change(false);
        // After the morph neither side may still have the mount. If the client had missed the
        // change during the load, it would go on showing a rider.
        EXPECT_TRUE(Until([&] { return Me().mount == 0 && agree(); }, 5)) << Lines();
    }
}

TEST_F(Play, QuestsLeadThroughTheWorld) {
    // All of these lines appear in the first ten minutes, and at most one minute brings nothing new.
    const auto gait = kit::GaitWatch::Begin();
    std::set<std::string> told;
    std::size_t read = 0;
    int dull = 0;
    for (int minute = 1; minute <= 10; ++minute) {
        // Remembers how many different lines were known before this minute. A minute that adds
        // none is a dull one.
        const std::size_t before = told.size();
        Wait(60, 0.1);
        // `read` goes on where the last minute stopped. Each line is cut at the first digit or
        // bracket, so "Wins the fight: rank 99" and the same with rank 98 count as one line, and
        // repeated fights aren't taken for news.
        for (; read < log.size(); ++read)
            if (!IsError(log[read]))
                told.insert(log[read].text.substr(0, log[read].text.find_first_of("(0123456789")));
        dull += told.size() == before;
    }
    EXPECT_LE(dull, 1) << Lines();
    for (const char* line : {"Takes a quest: Herbs for the elder",
                             "Finishes a quest: Herbs for the elder",
                             "Finishes a quest: Wolves at the gate",
                             "Meets Lan in the arena",
                             "Wins the fight: rank 99",
                             "Finishes a quest: Tusks from the ridge",
                             "3 …",
                             "2 …",
                             "1 …",
                             "The fight begins",
                             "A bandit chief",
                             "Finishes a quest: The bandits' camp",
                             "Hunts for a bounty",
                             "Claims the bounty",
                             "New skill: charge",
                             "Is joined by a spirit fox",
                             "Learns: steady hand",
                             "The bandit chief prepares an attack: earthquake",
                             "Is stunned",
                             "The bandit chief is enraged"})
        EXPECT_TRUE(Told(line)) << line;
    for (const char* line :
         {"Watches a scene: Elder Lin goes to the gate", "Watches a scene: Elder Lin counts the herbs",
          "Watches a scene: Wind comes from the portal", "The bandit chief roars",
          "Watches a scene: The bandits run away"})
        EXPECT_TRUE(Told(line)) << line;
    // The watch has been running since before the first frame. An empty text means that it has
    // found no fault in the way actors walked.
    EXPECT_EQ(gait->Faults(), "");
    ExpectAgreement();
}

TEST_F(Play, TheArenaFightHasTheSameResultAtAnySpeed) {
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    // The first fight must be won although it runs four times as fast, and the second one lost
    // although it runs at half speed. The two lines differ, so the first result can't pass for the
    // second.
    for (auto [speed, end] : {std::pair(4.f, "Wins the fight: rank 99"), {0.5f, "Loses the fight: rank 99"}}) {
        ArenaMgr::Instance()->SendReqChallenge(1);
        ASSERT_TRUE(Until([&] { return IsInMap(kArena); }, 60)) << Lines();
        // Set after the load, so that only the fight runs at another speed. The scale is global
        // and is put back to 1 below; the check in between doesn't stop the test, so this happens
        // even when it fails.
        engine::Clock::SetScale(speed);
        EXPECT_TRUE(Until([&] { return Told(end); }, 120)) << Lines();
        engine::Clock::SetScale(1);
        ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    }
    EXPECT_FALSE(Told("Skips the fight"));
    ExpectAgreement();
}

// The arena fight ends normally even if the player morphs into another shape and back during it.
TEST_F(Play, TheArenaFightEndsDespiteAMorph) {
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    // The morph begins after this many seconds and lasts half as long: for 3.0 it runs from 3 to
    // 4.5 seconds of the fight.
    for (const double seconds : {1.0, 3.0, 4.5, 6.0, 7.5}) {
        SCOPED_TRACE(seconds);
        // The search for "the fight: rank" matches a victory as well as a defeat, and would find
        // the line of the last round.
        ClearLog();
        ArenaMgr::Instance()->SendReqChallenge(1);
        ASSERT_TRUE(Until([&] { return IsInMap(kArena); }, 60)) << Lines();
        Wait(seconds);
        Change(true);
        Wait(seconds / 2);
        Change(false);
        EXPECT_TRUE(Until([&] { return Told("the fight: rank"); }, 120)) << Lines();
        EXPECT_FALSE(Told("Skips the fight")) << Lines();
        ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    }
}

TEST_F(Play, AMorphEndsEvenIfTheConnectionIsLostJustThen) {
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    Change(true);  // for ten seconds
    // Leaves two of the ten seconds.
    Wait(8);
    EXPECT_TRUE(CoreEntry::gMorphMgr()->IsMorphing());
    world.server.Cut();  // the server's message about its end never arrives
    // With the message lost, the client has to end the morph by its own clock.
    EXPECT_TRUE(Until([] { return !CoreEntry::gMorphMgr()->IsMorphing(); }, 10)) << Lines();
    ExpectErrorsOfLostLinks();
}

// The server had decided before the fight that the player wins.
TEST_F(Play, ALostConnectionEndsTheArenaFight) {
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    ArenaMgr::Instance()->SendReqChallenge(1);
    ASSERT_TRUE(Until([&] { return IsInMap(kArena); }, 60)) << Lines();
    // Lets the fight begin, so that the connection is lost in the middle of it.
    Wait(4);
    world.server.Cut();
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    EXPECT_FALSE(ArenaMgr::Instance()->IsArenaFight());
    // The client must report the result that the server had fixed, even though the fight was not
    // fought to its end.
    EXPECT_TRUE(Told("Wins the fight: rank 99"));
    const auto& opponents = ArenaMgr::Instance()->mChallengeList;
    EXPECT_TRUE(Until([&] { return opponents.at(0)->Rank == 98; }, 5));  // the next fight is for this rank
    ExpectErrorsOfLostLinks();
}

TEST_F(Play, ALostConnectionOnTheWayToTheArenaLeadsBackToTheMap) {
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    // The connection is cut at three moments between the request and the start of the fight: right
    // after the request, during the load and near its end.
    for (const double seconds : {0.2, 2.0, 4.0}) {
        SCOPED_TRACE(seconds);
        ArenaMgr::Instance()->SendReqChallenge(1);
        // The server sets this when it has accepted the request. An earlier cut would lose the
        // request itself, which is another case.
        ASSERT_TRUE(Until([&] { return Me().playsAlone; }, 10)) << Lines();
        Wait(seconds);
        world.server.Cut();
        // The server must take the player back and the client must return. Otherwise the server
        // would go on treating the player as away.
        EXPECT_TRUE(Until([&] { return !Me().playsAlone && IsInMap(kQingyun); }, 30)) << Lines();
    }
    ExpectErrorsOfLostLinks();
}

// The second client of the next test, which starts it in its own process.
class OtherClient : public World {};
TEST_F(OtherClient, DISABLED_MeetsAPlayer) {
    const char* folder = std::getenv("OTHER_CLIENT");
    // The next test sets this variable for the process it starts. Without it the test has no
    // server to join and stops here.
    ASSERT_TRUE(folder);
    StartClient({.resources = fs::path(folder) / "resources",
                 .data = fs::path(folder) / "other",
                 .host = kit::ProjectFile("host.settings"),
                 .account = "other"});
    bool meets = false;
    // At most 4000 frames of 0.05 seconds, which is 200 seconds on this client's clock. The pause
    // of 2 milliseconds gives the server, which runs in the other process, real time to answer.
    for (int frame = 0; frame < 4000 && !meets; ++frame) {
        Step(0.05, 0.05);
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
        // The manager doesn't exist in the first frames, and an entry of the list may be null.
        meets = CoreEntry::gActorMgr() &&
                std::ranges::any_of(CoreEntry::gActorMgr()->GetAllPlayerActors(),
                                    [](const auto& actor) { return actor && !actor->IsMainPlayer(); });
    }
    EXPECT_TRUE(meets);
}

TEST_F(Play, TwoClientsSeeEachOther) {
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    const i64 me = Me().id;
    // `std::system` blocks until the other process has ended. It runs in a thread of its own,
    // because this thread has to keep the server going for both clients.
    auto other = std::async(std::launch::async, [&] {
        // The link in /proc leads to the program that is running now, so the same test binary
        // starts again, whatever its path. The filter picks the disabled test alone.
        return std::system(("OTHER_CLIENT='" + folder.Path().string() + "' /proc/" + std::to_string(getpid()) +
                            "/exe --gtest_also_run_disabled_tests "
                            "--gtest_brief=1 --gtest_filter=OtherClient.DISABLED_MeetsAPlayer")
                               .c_str());
    });
    const auto& players = CoreEntry::gActorMgr()->GetAllPlayerActors();
    EXPECT_TRUE(Until(
        [&] {
            return std::ranges::any_of(players, [&](const auto& actor) { return actor && actor->serverID != me; });
        },
        600))
        << Lines();
    while (other.wait_for(std::chrono::seconds(0)) != std::future_status::ready) Wait(0.05);
    // The exit code is 0 only if the other client has met this player. While it was still running,
    // the loop above had to go on playing, or the other client would have waited in vain.
    EXPECT_EQ(other.get(), 0);
}

TEST_F(Play, ContinuesAfterALostConnection) {
    ASSERT_TRUE(Until([&] { return Me().exp > 0; }, 180)) << Lines();
    const double exp = Me().exp;
    const i64 id = Me().id;
    world.server.answersHeartBeats = false;  // the next connection is lost before the first answer
    // The count of reconnect requests is a total, so it must be 1 after the first cut and 2 after
    // the second. The second cut follows as soon as the first request has arrived.
    for (const int count : {1, 2}) {
        world.server.Cut();
        ASSERT_TRUE(Until([&] { return world.server.Count(MsgData_cReconnect::kId) == count; }, 60)) << Lines();
    }
    world.server.answersHeartBeats = true;
    // Either sign of progress will do: a new level also counts, in case the experience starts
    // again from a lower value.
    ASSERT_TRUE(Until([&] { return Me().exp > exp || Me().level > 1; }, 120)) << Lines();
    EXPECT_FALSE(Told("answered no heartbeat")) << Lines();
    // The same id shows that the login was resumed and that the player didn't enter the game as
    // somebody new.
    EXPECT_EQ(Me().id, id);
    ExpectAgreement();
    ExpectErrorsOfLostLinks();
}

TEST_F(Play, MonstersAttackNoPlayerInASafeArea) {
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    const i64 id = Me().id;
    // Places a monster at x = 33, just outside the border, close enough to notice the player on
    // both sides of it.
    const i64 wolf = world.With([](sample::GameWorld& w) {
        return w.Add(GameObject::Type::Monster, w.content.monsters.begin()->first, kQingyun, {33, 50}).id;
    });
    // Outside, inside, outside: the wolf must attack, give up and attack again.
    for (const float x : {34, 30, 34}) {  // the safe area ends at x = 32
        world.With([&](sample::GameWorld& w) {
            GameObject& body = w.objects.at(id);
            // `goal` moves along with `at`, or the server would let the body walk back to where it
            // was going.
            body.at = body.goal = {x, 50};
        });
        // Advances the server alone. The client gets no frame, so the sample player can't react to
        // being moved.
        world.Advance(0.05);
        EXPECT_EQ(world.With([&](sample::GameWorld& w) { return w.objects.at(wolf).target; }), x > 32 ? id : 0);
    }
}

// A portal works only for players who enter it from outside. So a player who arrives in the middle of it must
// leave it first.
TEST_F(Play, PlayersWhoArriveInAPortalCanUseIt) {
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    // Puts the player exactly into the middle of the portal instead of at the spawn point.
    world.With([id = Me().id](sample::GameWorld& w) {
        w.Send(w.players.at(id), kRidge, w.content.maps.at(kRidge).portals.front().at);
    });
    ASSERT_TRUE(Until([&] { return IsInMap(kRidge); }, 60)) << Lines();
    EXPECT_TRUE(Until([&] { return IsInMap(kQingyun); }, 300)) << Lines();  // the first quest is there
}

TEST_F(Play, PlayersLeaveAPortalAsTheServerSaysAndCanFlyOnAtOnce) {
    Rest();
    // The goal is on the next map, so the path leads through the portal.
    PlayerData::Instance()->MoveToPos({18, 0, 50}, kRidge, 0);
    ASSERT_TRUE(Until([] { return MapMgr::Instance()->IsLoading; }, 40));
    // Cancelled during the load, so that no walk turns the player after the arrival. The direction
    // that remains is the one that the server has given.
    VRN_CrossScenePathFinder::Instance()->CancelMove();
    ASSERT_TRUE(Until([&] { return IsInMap(kRidge); }, 30));
    EXPECT_NEAR(Player()->node()->eulerAngles().y, world.content.maps.at(kRidge).spawnDir, 1);
    // Sent as soon as the map is reached, with no pause in between. The server must carry it out
    // within two seconds.
    NetLogicGame::Instance()->SendTeleportRequest(1, kRidge, 77, 78);
    EXPECT_TRUE(Until([&] { return glm::distance(Body().at, {77, 78}) < 1; }, 2));
}

// The request to use the portal is lost, or the report that the next map has loaded.
TEST_F(Play, AJourneyGoesOnAfterALostConnectionBetweenTwoMaps) {
    Rest();
    // Set by the server's handler and read by the test between frames, possibly from another
    // thread.
    std::atomic<bool> isAsked = false;
    for (const bool inPortal : {true, false}) {
        SCOPED_TRACE(inPortal);
        // Each round starts on the first map. After the first round the player is on the second
        // one.
        Send(kQingyun);
        // Waits for the load to begin and then for its end. In the first round the player is
        // already on this map, so the second condition alone would hold at once.
        ASSERT_TRUE(Until([] { return MapMgr::Instance()->IsLoading; }, 10) &&
                    Until([&] { return IsInMap(kQingyun); }, 30));
        // Swallows the next request to use the portal. In the other round the request gets
        // through, and the connection is lost during the load.
        if (inPortal) world.server.HandleNext(MsgData_cStructDef::kId, [&](const auto&) { isAsked = true; });
        PlayerData::Instance()->MoveToPos({18, 0, 50}, kRidge, 0);
        ASSERT_TRUE(Until([&] { return inPortal ? bool(isAsked) : MapMgr::Instance()->IsLoading; }, 40))
            << Lines();
        world.server.Cut();
        // Reaching the map isn't enough. The walk must also go on to its goal, within two units in
        // the server's record.
        const auto isThere = [&] { return IsInMap(kRidge) && glm::distance(Body().at, {18, 50}) < 2; };
        EXPECT_TRUE(Until(isThere, 120)) << Lines();
    }
    ExpectErrorsOfLostLinks();
}

// The server has put the player back just before, or answers a second request.
TEST_F(Play, AJourneyGoesOnAfterARefusalByItsPortal) {
    Rest();
    // Copies the portal out of the world, so that its id and place can be used outside the lock.
    const auto portal = world.With([](sample::GameWorld& w) {
        return std::ranges::find_if(w.objects,
                                    [](const auto& entry) {
                                        return entry.second.type == GameObject::Portal &&
                                               entry.second.map == kQingyun && entry.second.kind == 1;
                                    })
            ->second;
    });
    for (const bool isPutBack : {true, false}) {
        SCOPED_TRACE(isPutBack);
        std::atomic<bool> isAsked = false;
        if (isPutBack) world.server.HandleNext(MsgData_cStructDef::kId, [&](const auto&) { isAsked = true; });
        world.With([&, id = Me().id](sample::GameWorld& w) {
            // Starts 15 units in front of the portal, so the way there is short and the same in
            // both rounds.
            w.Send(w.players.at(id), kQingyun, portal.at - engine::Vec2(15, 0));
        });
        ASSERT_TRUE(Until([] { return MapMgr::Instance()->IsLoading; }, 10) &&
                    Until([&] { return IsInMap(kQingyun); }, 30));
        PlayerData::Instance()->MoveToPos({18, 0, 50}, kRidge, 0);
        // In the first round the server has received the request but not answered it. In the
        // second the portal has worked and the load has begun.
        ASSERT_TRUE(Until([&] { return isPutBack ? bool(isAsked) : MapMgr::Instance()->IsLoading; }, 20));
        if (isPutBack)
            world.With([&, id = Me().id](sample::GameWorld& w) {
                w.PutAt(*w.Find(id), portal.at - engine::Vec2(12, 0));
            });
        // In the first round this answers the request of a player who stands 12 units away again,
        // and the client must walk back and ask once more. In the second it arrives during the
        // load, and must not end the journey.
        MsgData_sStructDefResult refusal;
        refusal.cID = portal.id;
        refusal.result = -1;
        Tell(refusal);
        EXPECT_TRUE(Until([&] { return IsInMap(kRidge) && glm::distance(Body().at, {18, 50}) < 2; }, 30));
    }
}

// Otherwise the player would run off when the server later calls them to the next map.
TEST_F(Play, AJourneyEndsWithDeath) {
    Rest();
    PlayerData::Instance()->MoveToPos({18, 0, 50}, kRidge, 0);
    // `value` throws if no path through a portal was planned, so the test doesn't go on without a
    // journey.
    const engine::Vec3 portal = VRN_CrossScenePathFinder::Instance()->NextPortal().value();
    // Lets the player come near, so that the death happens during the last part of the walk and
    // before the portal is used.
    ASSERT_TRUE(Until([&] { return VRN_BaseTool::GetDistanceInXZ(Player()->GetPosition(), portal) < 8; }, 40));
    Kill();
    ASSERT_TRUE(Until([] { return Player()->IsDeath(); }, 5));
    LuaMgr::DoString("ModelManager.PlayerModel.PlayerRevive()");
    ASSERT_TRUE(Until([] { return !Player()->IsDeath(); }, 10));
    // Puts the revived player near the portal again, where a journey that was still alive would
    // soon go on.
    world.With([&, id = Me().id](sample::GameWorld& w) { w.PutAt(*w.Find(id), {portal.x - 8, portal.z}); });
    Wait(1);
    Send(kRidge);
    ASSERT_TRUE(Until([&] { return IsInMap(kRidge); }, 30));
    Wait(5);
    // Five seconds after the arrival the player must still be at the spawn point. A journey that
    // had survived the death would have led away from it.
    EXPECT_LT(glm::distance(Body().at, world.content.maps.at(kRidge).spawn), 1);
}

// After a lost connection, the player repeats the part of a walk that the server has missed, but must not run back
// from elsewhere to the goal of an earlier walk.
TEST_F(Play, PlayersStayWhereTheServerHasPutThemMeanwhile) {
    Rest();
    const engine::Vec2 goal{18, 46}, elsewhere{66, 52};
    PlayerData::Instance()->MoveToPos({goal.x, 0, goal.y}, kQingyun, 0);
    Wait(1);
    // A place that the player really passed, one second after the start of the walk.
    const engine::Vec2 onWay = Body().at;
    Wait(14);  // the server has heard of the arrival
    int resumes = 0;
    // From the place on the way, the client must repeat the rest of the walk and end at the goal.
    // From (66, 52), which isn't part of the walk, the player must stay where the server has put
    // them.
    for (const auto& [place, end] : {std::pair(onWay, goal), {elsewhere, elsewhere}}) {
        ++resumes;
        world.server.Cut();
        // Done after the cut, so the client can't hear of the new place before it has connected
        // again.
        world.With([&, id = Me().id](sample::GameWorld& w) { w.PutAt(*w.Find(id), place); });
        ASSERT_TRUE(Until([&] { return world.server.Count(MsgData_cReconnect::kId) == resumes; }, 60)) << Lines();
        Wait(5);
        EXPECT_LT(glm::distance(Body().at, end), 1) << "from " << place.x;
    }
    ExpectErrorsOfLostLinks();
}

// The server takes a dead player to another map and revives them there, or corrects a player's place.
TEST_F(Play, PlayersAppearWhereTheServerHasPutThemDuringTheLoad) {
    Rest();
    for (const bool isDead : {true, false}) {
        if (isDead) Kill();
        ASSERT_TRUE(Until([&] { return Player()->IsDeath() == isDead; }, 5));
        const int next = isDead ? kRidge : kQingyun;
        // Four and three units beside the spawn point, which is 5 units away. So a player who
        // wrongly appears at the spawn point fails the check, which allows less than 1.
        const engine::Vec2 place = world.content.maps.at(next).spawn + engine::Vec2(4, 3);
        if (isDead) Send(kCamp), Wait(0.3);  // the server sends them on during the load
        Send(next);
        // Changes the server's record directly, so that it agrees with the message below. `goal`
        // is set as well, to keep the body from walking on.
        world.With([&, id = Me().id](sample::GameWorld& w) {
            GameObject& body = w.objects.at(id);
            body.hp = body.maxHp;
            body.at = body.goal = place;
        });
        MsgData_sRevive revival;
        MsgData_sChangePos correction;
        revival.RoleID = correction.RoleID = Me().id;
        revival.PosX = correction.PosX = place.x;
        revival.PosY = correction.PosY = place.y;
        // Sent while the map is still loading. The client has to keep the message until the player
        // exists on the new map.
        isDead ? Tell(revival) : Tell(correction);
        ASSERT_TRUE(Until([&] { return IsInMap(next); }, 30)) << Lines();
        Wait(1);
        EXPECT_LT(engine::Distance(Player()->GetPosition(), {place.x, 0, place.y}), 1);
        EXPECT_FALSE(Player()->IsDeath());
    }
}

TEST_F(Play, TheNewestLoginKeepsTheAccount) {
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    // A second login to the same account, sent over a bare socket and without a second client.
    VRNMsgData_cLogin login;
    login.Account = RoleMgr::Instance()->AccountIDBytes;
    auto packet = std::make_unique<SendBuffer>();
    packet->Init(VRNMsgData_cLogin::kId, 1, sample::Pack(login));
    engine::TcpSocket other;
    other.Connect("127.0.0.1", world.server.Port());
    other.WriteAll(packet->Bytes().data(), packet->Bytes().size());
    ASSERT_TRUE(Until([&] { return Told("The server has ended this login, reason 1"); }, 20)) << Lines();
    // Taken after the client has been told to go. If it logged in again by itself, the two logins
    // would push each other out in turn, and this number would grow.
    const int links = world.server.Connections();
    Wait(10);
    EXPECT_EQ(world.server.Connections(), links);  // the client doesn't log in again by itself
    // The newest connection, the one of the bare socket, must be the one that is left.
    EXPECT_TRUE(world.server.IsOpen(links));
    ExpectErrorsOfLostLinks();
}

TEST_F(Play, ClientsWithoutTheMapLogInLessAndLessOften) {
    // Without its scene the first map can't be loaded, so each login ends in a failure and the
    // client tries again.
    fs::remove(folder / "resources/Scene/allMap/field/qingyun.scene");
    Wait(40);
    const int logins = world.server.Count(VRNMsgData_cLogin::kId);
    // At least three attempts show that the client doesn't give up. At most six in 40 seconds show
    // that it waits between them.
    EXPECT_GE(logins, 3) << Lines();
    EXPECT_LE(logins, 6) << Lines();
    log.clear();  // each attempt logs the missing scene as an error
}

TEST_F(Play, RefusedAndLostLoginRequestsAreRepeated) {
    // Makes the server answer the next request of a kind with a failure, just once. `result`
    // points to the member that holds the code, so the function works for different answers. The
    // handler runs after this function has returned, so it holds copies of `cmd` and `answer`.
    const auto refuse = [&](i16 request, i16 cmd, auto answer, auto result) {
        answer.*result = 7;
        world.server.HandleNext(request, [&, cmd, answer](const sample::GameRequest& r) {
            world.server.SendTo(r.connection, cmd, answer);
        });
    };
    refuse(VRNMsgData_cLogin::kId, MsgData_sLogin::kId, MsgData_sLogin(), &MsgData_sLogin::ResultCode);
    Replace("Lua/Login/UIRoleSelect.lua", "    if self.refusals > 0 then",
            "    if self.refusals == 0 then name = (\"游\"):rep(11) else");  // too long
    refuse(MsgData_cEnterGame::kId, MsgData_sEnterGame::kId, MsgData_sEnterGame(),
           &MsgData_sEnterGame::ResultCode);
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    // The first request has the name that is too long, and the second one is accepted. A third
    // would mean that the client had asked once too often.
    EXPECT_EQ(world.server.Count(MsgData_cCreateRole::kId), 2);
    // After a refusal the script tries a name that ends in a number.
    EXPECT_TRUE(std::isdigit(Own().Name.back())) << Own().Name;

    // A request is lost together with the connection. The server resumes the login, but doesn't know the request,
    // so the client must send it again.
    for (const i16 lost : {MsgData_cEnterGame::kId, MsgData_cCreateRole::kId}) {
        SCOPED_TRACE(lost);
        // A new account has no role yet, so this login includes the request to create one.
        // Otherwise that request would never come and couldn't be lost.
        engine::Prefs::SetText("account", "account" + std::to_string(lost));
        const i64 before = Me().id;
        std::atomic<bool> gone = false;
        // The handler notes the request but gives no answer, just as if it had been lost on the
        // way.
        world.server.HandleNext(lost, [&](const sample::GameRequest&) { gone = true; });
        CoreEntry::netMgr()->Reconnect()->RequestToLogin();
        ASSERT_TRUE(Until([&] { return bool(gone); }, 60)) << Lines();
        world.server.Cut();
        ASSERT_TRUE(Until([&] { return Me().id != before && IsInMap(kQingyun); }, 120)) << Lines();
    }
    ExpectErrorsOfLostLinks();
}

// While the player enters the game, one message is lost, repeated or delayed, or the connection is closed. The
// player must get into the game all the same.
TEST_F(Play, AnyMessageOfTheLoginMayFail) {
    using Fate = sample::GameServer::Fate;
    constexpr std::pair<Fate, const char*> kFates[] = {{Fate::GetsLost, "lost"},
                                                       {Fate::ComesTwice, "twice"},
                                                       {Fate::ComesLate, "late"},
                                                       {Fate::EndsTheLink, "cut"}};
    // A complete login comes first, so that each case below starts from a running game and
    // replaces its player.
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    int account = 0;
    // Six messages with four fates each give 24 logins.
    for (const i16 cmd : {MsgData_sLogin::kId, MsgData_sRoleInfo::kId, MsgData_sCreateRole::kId,
                          MsgData_sEnterGame::kId, MsgData_sHunmanDataLoaded::kId, MsgData_sEnterScene::kId})
        for (const auto& [fate, name] : kFates) {
            SCOPED_TRACE(engine::Format("{0} {1}", int(cmd), name));
            const i64 before = Me().id;
            // Each case uses an account of its own, so that a role has to be created and all six
            // messages are sent.
            engine::Prefs::SetText("account", "account" + std::to_string(++account));
            std::atomic<bool> isDue = true;
            // `exchange` is reached only for the chosen message and gives true just once. So the
            // first such message meets its fate, and later ones, such as a repetition, arrive.
            world.server.Disturb([&, fate = fate](i16 sent) {
                return sent == cmd && isDue.exchange(false) ? fate : Fate::Arrives;
            });
            CoreEntry::netMgr()->Reconnect()->RequestToLogin();
            // Makes sure that the message was really sent. Without this, a case that disturbs
            // nothing could pass.
            ASSERT_TRUE(Until([&] { return !isDue; }, 60)) << Lines();
            // The player's data may arrive long after the map has loaded.
            if (fate == Fate::ComesLate) Wait(cmd == MsgData_sHunmanDataLoaded::kId ? 25 : 3);
            world.server.SendLate();
            ASSERT_TRUE(Until([&] { return Me().id != before && IsInMap(kQingyun); }, 200)) << Lines();
            // Ends the disturbance before the next account logs in.
            world.server.Disturb({});
        }
    ExpectErrorsOfLostLinks();
    ExpectErrors(1);  // the client leaves a map that it has entered without the player's data
}

// The client logs in again in the same frame in which it has sent a request. The answer still arrives, and must
// not disturb the new login.
TEST_F(Play, ALoginInTheFrameOfARequestIsNotDisturbed) {
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    const std::pair<i16, std::function<void()>> kRequests[] = {
        {MsgData_cReqArenaChallenge::kId, [] { ArenaMgr::Instance()->SendReqChallenge(1); }},
        {MsgData_cLeaveGame::kId, [] { NetLogicGame::Instance()->SendReqLeaveGame(); }}};
    for (const auto& [id, ask] : kRequests) {
        const i64 before = Me().id;
        engine::Prefs::SetText("account", "account" + std::to_string(id));
        // Sends the request and runs no frame afterwards. The login below must find its answer
        // already waiting.
        ask();
        // Waits until the answer has arrived, but lets no frame handle it. The server answers in order, and only
        // the answer to a heartbeat is handled without a frame.
        NetMgr& net = *CoreEntry::netMgr();
        // The -1 is a marker at the end of the list. It stops being the last entry when the answer
        // to the heartbeat adds its delay.
        net.AddHearBeatDelay(-1);
        net.send(MsgData_cHeartBeat());
        ASSERT_TRUE(kit::WaitFor([&] { return net.HearBeatDelay().back() != -1; }));
        net.Reconnect()->RequestToLogin();
        ASSERT_TRUE(Until([&] { return Me().id != before && IsInMap(kQingyun); }, 60)) << Lines();
    }
    // A request to leave the game while the client is still entering it just restarts the login.
    CoreEntry::netMgr()->Reconnect()->RequestToLogin();
    // The choice of a role is a moment in the middle of the login, after the server has accepted
    // the account and before the player is in a map.
    ASSERT_TRUE(Until([] { return MainPanelMgr::Instance()->IsShow("UIRoleSelect"); }, 60)) << Lines();
    NetLogicGame::Instance()->SendReqLeaveGame();
    Wait(2);
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
}

TEST_F(Play, AnotherAccountHasNoDataOfTheFirst) {
    // The first player needs some data that could be left behind: a level, experience and a
    // letter.
    ASSERT_TRUE(Until([&] { return Me().level >= 2; }, 300)) << Lines();
    const i64 first = Me().id;
    const int map = Body().map;
    ASSERT_TRUE(Until([] { return !MailDataMgr::Instance()->Mail.empty(); }, 30));
    // A copy, because the client's list changes with the next login. It is compared at the end.
    const auto letters = MailDataMgr::Instance()->Mail;
    NetLogicGame::Instance()->SendReqLeaveGame();
    ASSERT_TRUE(Until([] { return MapMgr::Instance()->CurMapType() == MapMgr::Map_SelectRole; }, 20)) << Lines();
    EXPECT_EQ(RoleMgr::Instance()->GetRoleInfo(0)->MapID, map);  // the role was created without a map
    ASSERT_TRUE(Until([&] { return IsInMap(map); }, 60)) << Lines();
    engine::Prefs::SetText("account", "another");
    CoreEntry::netMgr()->Reconnect()->RequestToLogin();
    // The id is zero while the server has no player, so it must be both set and different from the
    // first one.
    ASSERT_TRUE(Until([&] { return Me().id && Me().id != first && IsInMap(kQingyun); }, 120)) << Lines();
    EXPECT_EQ(Own().Level(), 1);
    EXPECT_EQ(Own().Exp(), 0);
    ExpectAgreement();
    EXPECT_NE(Player()->serverID, first);
    // Compares ids instead of asking for an empty list, because the new player may have received
    // letters of their own.
    for (const auto& [id, letter] : letters) EXPECT_FALSE(MailDataMgr::Instance()->Mail.contains(id)) << id;
}

// Another role logs in during a dungeon or an arena fight. It must find no remains of the fight.
TEST_F(Play, ALogoutEndsDungeonsAndArenaFights) {
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    // Logs in with another account from wherever the player is, and checks that nothing of the
    // fight is left: no arena, no dungeon monsters, no countdown and no automatic movement.
    const auto logOut = [&](const char* account) {
        const i64 last = Me().id;
        engine::Prefs::SetText("account", account);
        CoreEntry::netMgr()->Reconnect()->RequestToLogin();
        ASSERT_TRUE(Until([&] { return Me().id && Me().id != last && IsInMap(kQingyun); }, 120)) << Lines();
        EXPECT_FALSE(ArenaMgr::Instance()->IsArenaFight());
        EXPECT_TRUE(FubenMsgMgr::Instance()->monsterList.empty());
        EXPECT_FALSE(FubenTimeDown::instance);
        EXPECT_FALSE(Player()->m_bAutoMove);
        EXPECT_FALSE(Player()->PlayerAgent() && Player()->PlayerAgent()->enabled());
        ASSERT_TRUE(Until([&] { return Me().exp > 0; }, 180)) << Lines();  // auto-play works for the new role
        ExpectAgreement();
    };
    ArenaMgr::Instance()->SendReqChallenge(1);
    // Waits until the player has lost health in the arena. Then the fight is really going on when
    // the login interrupts it.
    ASSERT_TRUE(Until([&] { return IsInMap(kArena) && ArenaMgr::Instance()->CurHP()[0] < Own().MaxHP(); }, 100))
        << Lines();
    logOut("second");
    // The quests of the second role need some minutes to lead into the camp. The list of monsters
    // shows that the dungeon has begun.
    ASSERT_TRUE(Until([&] { return IsInMap(kCamp) && !FubenMsgMgr::Instance()->monsterList.empty(); }, 600))
        << Lines();
    logOut("third");
}

// A page shows the game, and somebody sometimes taps on it.
class Hours : public Play {
protected:
    // A step of 0.1 seconds halves the number of frames compared with short waits elsewhere. A
    // long run needs that.
    static constexpr double kFrame = 0.1, kMinute = 60;

    void SetUp() override {
        Play::SetUp();
        const std::string address = engine::Screen::Open("127.0.0.1:18390");
        // Reads the port from the end of the address that the screen reports, instead of relying
        // on the one that was asked for.
        page = std::make_unique<kit::FakeBrowser>(std::stoi(address.substr(address.rfind(':') + 1)));
        ASSERT_TRUE(page->Play());
    }
    void TearDown() override {
        // The page goes first, while its connection still has another end. The input and the
        // device are static, and a page may have changed them, so they are reset last for the next
        // test.
        page.reset();
        engine::Screen::Close();
        Play::TearDown();
        engine::Input::Reset();
        engine::Device() = {};
    }
    // Replaces the step that `Wait` and `Until` use, so the page takes part in each frame. It
    // reads a picture only if one is there, and reports that it has seen it. A hidden page does
    // neither.
    void Run(double dt) override {
        Play::Run(dt);
        if (isHidden || !page->HasFrame()) return;
        page->Read();
        page->Say(R"({"seen": 1})");
    }

    // Taps and drags without a plan, mostly on buttons.
    void TapAround(double seconds) {
        // Gives 0 to `most` - 1.
        const auto within = [&](int most) { return int(chance() % unsigned(most)); };
        const auto anywhere = [&] {
            return engine::Vec2(within(engine::Device().screenWidth), within(engine::Device().screenHeight));
        };
        for (const double end = engine::Clock::Now() + seconds; engine::Clock::Now() < end;) {
            const auto buttons = Buttons();
            // One tap in three goes anywhere on the screen, and the others go to a button. With no
            // button on the screen, all go anywhere.
            engine::Vec2 at = buttons.empty() || within(3) == 0 ? anywhere() : buttons[chance() % buttons.size()];
            engine::Input::FeedTouch(0, engine::TouchPhase::Began, at);
            Wait(kFrame, kFrame);
            // One touch in four becomes a drag to another place. The finger then rests for 0, 1 or
            // 2 seconds before it is lifted.
            if (within(4) == 0) {
                at = anywhere();
                engine::Input::FeedTouch(0, engine::TouchPhase::Moved, at);
                Wait(within(3), kFrame);
            }
            engine::Input::FeedTouch(0, engine::TouchPhase::Ended, at);
            // A wait of 0 seconds runs no frame, so the next tap may follow directly.
            Wait(within(3), kFrame);
        }
    }
    static std::vector<engine::Vec2> Buttons() {
        std::vector<engine::Vec2> places;
        engine::EachComponent([&](engine::Component& component) {
            const auto* button = dynamic_cast<engine::Button*>(&component);
            // Takes only buttons that are active now, since a list kept from earlier would lead to
            // places without a button.
            if (button && button->ActiveAndEnabled())
                places.emplace_back(MainPanelMgr::Instance()->uiCamera->WorldToScreen(button->node()->position()));
        });
        return places;
    }

    std::mt19937 chance{7 + unsigned(testing::UnitTest::GetInstance()->random_seed())};
    std::unique_ptr<kit::FakeBrowser> page;
    bool isHidden = false;  // the browser doesn't draw the page, for example because another window covers it
};

// Connections are lost, requests are refused, and the player dies and is sent to other maps. The player must
// always get on, the client must not collect memory or objects, and the next role must find nothing of the last
// one. `bench/play_hours.sh` plays longer.
TEST_F(Hours, LeaveNothingBehind) {
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60, kFrame)) << Lines();
    std::set<int> maps;
    // The first ten minutes go into `mostEarly` and the later ones into `most`, so that the
    // comparison at the end shows whether components pile up. `lastGain` is the last minute that
    // brought experience.
    int most = 0, mostEarly = 0, lastGain = 0;
    struct Hour {  // the lowest values of a minute in this hour
        std::size_t memory = SIZE_MAX;
        double seconds = 1e9;
        double pace = 1e9;
    };
    std::vector<Hour> played;
    const char* hours = std::getenv("PLAY_HOURS");
    // Twenty minutes by default. With the variable set, that many hours, or one hour if it isn't a
    // number.
    const int minutes = hours ? 60 * engine::ParseInt(hours).value_or(1) : 20;
    double bestExp = 0;
    for (int minute = 0; minute < minutes; ++minute) {
        if (minute % 60 == 0) played.emplace_back();
        // Minutes 4, 9, 14 and so on begin with up to 59 seconds of random taps. They come before
        // `begin`, so they don't count in the measured time.
        if (minute % 5 == 4) TapAround(double(chance() % 60));
        // The page draws only in minutes 0, 5, 10 and so on, so the client is tested with and
        // without somebody looking.
        isHidden = minute % 5 != 0;
        const double begin = clientSeconds;
        // The event happens at a random moment, and the rest of the minute follows it: after 20
        // seconds, another 40 remain.
        const double moment = double(chance() % 60);
        Wait(moment, kFrame);
        const int event = int(chance() % 6);
        // Death and travel are tried only with a player who is alive, in a map and not in the
        // arena. The other events may come at any time.
        const bool isUp = !Me().loads && !Body().Dead() && !Me().playsAlone;
        if (event == 0) world.server.Cut();
        if (event == 1 && isUp) Kill();
        // For 20 seconds of its own clock the server refuses requests, so the client has to repeat
        // them.
        if (event == 2) world.With([](sample::GameWorld& w) { w.refuses = w.now + 20; });
        if (event == 4) NetLogicGame::Instance()->SendReqLeaveGame();
        if (event == 5) {
            // The request and the new login fall into the same frame, so the answer to the first
            // arrives in the middle of the second.
            ArenaMgr::Instance()->SendReqChallenge(1);
            CoreEntry::netMgr()->Reconnect()->RequestToLogin();
        }
        if (event == 3 && isUp && Body().map != kCamp) SendToTheOtherMap();
        Wait(kMinute - moment, kFrame);
        // Whatever has happened, the player must be alive and in a map on both sides within two
        // more minutes.
        ASSERT_TRUE(Until([&] { return IsInMap(Body().map) && !Body().Dead(); }, 2 * kMinute, kFrame))
            << "minute " << minute << "\n"
            << Lines();
        maps.insert(Body().map);
        const auto isNew = [](const engine::LogEntry& entry) { return IsError(entry) && !IsOfLostLink(entry); };
        ASSERT_TRUE(std::ranges::none_of(log, isNew)) << "minute " << minute << "\n" << Lines();
        ExpectNothingStray();
        // The player must gain experience at least every 6 minutes.
        const double exp = Me().level * 1e6 + Me().exp;
        if (exp > bestExp) lastGain = minute;
        bestExp = std::max(bestExp, exp);
        const engine::Vec3 at = Player()->GetPosition();
        ASSERT_LT(minute - lastGain, 6) << at.x << ", " << at.z << "\n" << Lines();
        (minute < 10 ? mostEarly : most) = std::max(minute < 10 ? mostEarly : most, Components());
        EXPECT_FALSE(Told("has no handler")) << Lines();
        ClearLog([](const engine::LogEntry& entry) { return IsOfLostLink(entry) || !IsError(entry); });
        Hour& hour = played.back();
        // The lowest value of an hour leaves out minutes that happened to need more, such as those
        // with many monsters or a map change.
        hour.memory = std::min(hour.memory, mallinfo2().uordblks);
        hour.seconds = std::min(hour.seconds, clientSeconds - begin);
        // Measured in the same hour as the frames. Dividing by it below takes out how fast the
        // machine was at that time.
        hour.pace = std::min(hour.pace, SecondsOfSameWork());
    }
    if (hours)
        for (const Hour& hour : played)
            std::printf("%zu KB, %.0f microseconds a frame\n", hour.memory / 1024,
                        hour.seconds / kMinute * kFrame * 1e6);
    EXPECT_TRUE(maps.contains(kQingyun) && maps.contains(kRidge));
    EXPECT_GE(Me().level, 5);
    // After the first ten minutes the number of components may rise by half at most. More would
    // mean that objects stay behind.
    EXPECT_LT(most, mostEarly * 1.5);
    if (played.size() > 2) {
        // Compares with the second hour, so that what the first hour builds up doesn't count. The
        // memory may have grown by less than 2 MiB since then.
        EXPECT_LT(played.back().memory, played[1].memory + (2 << 20));
        // If the client gets slower and slower, all later hours are slow. A single hour may just be busier than
        // the others.
        const auto calmest = [&](std::size_t from, std::size_t to) {
            // Gives the smallest ratio of frame time to the time of the fixed work among these
            // hours.
            double least = 1e9;
            for (; from < to; ++from) least = std::min(least, played[from].seconds / played[from].pace);
            return least;
        };
        // With 5 hours, hours 0 and 1 are compared with hours 2 to 4. The calmest later hour may
        // need less than 1.3 times as much as the calmest earlier one.
        const std::size_t half = played.size() / 2;
        EXPECT_LT(calmest(half, played.size()), calmest(0, half) * 1.3);
    }
    ExpectAgreement();

    const i64 last = Me().id;
    engine::Prefs::SetText("account", "another");
    CoreEntry::netMgr()->Reconnect()->RequestToLogin();
    ASSERT_TRUE(Until([&] { return Me().id && Me().id != last && IsInMap(kQingyun); }, 120, kFrame)) << Lines();
    EXPECT_EQ(Own().Level(), 1);
    const auto isForgotten = [&] {  // the server removes the player when the login can't be resumed any more
        return world.With([&](sample::GameWorld& w) {
            // Objects that belong to the player, as their `owner` shows, must go as well as the
            // player's own body.
            return std::ranges::none_of(
                w.objects, [&](const auto& entry) { return entry.first == last || entry.second.owner == last; });
        });
    };
    EXPECT_TRUE(Until(isForgotten, 90, kFrame));
    // The server's objects go first; the client then gets five seconds to remove its actor.
    EXPECT_TRUE(Until([&] { return !CoreEntry::gActorMgr()->GetActorByServerID(last); }, 5, kFrame));
    // Compares with the highest number of the whole run, after the login of a fresh player. A rise
    // by a tenth or more would come from objects that the last role left behind.
    EXPECT_LT(Components(), std::max(mostEarly, most) * 1.1);  // the number of monsters may differ a little
    ExpectErrorsOfLostLinks();
}

}  // namespace
