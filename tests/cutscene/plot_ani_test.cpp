/*
 * Checks when PlotAniMgr starts a cutscene, in which order cutscenes wait for each other, and what
 * is left after they end or are broken off. A typical test writes scenes and table rows, fires a
 * game event or plays a row directly, steps the clock and compares the recorded events or the
 * state. A row's id is its position in the table, beginning at 1, and CurID() is 0 while nothing
 * plays. Several checks depend on exact times, so the starts of clips and the lengths of steps
 * have to be changed together.
 */
#include <random>

#include "activities/dungeons/boss_fuben_data_mgr.h"
#include "activities/quests/task_mgr.h"
#include "core/game_event.h"
#include "core/ui_util.h"
#include "cutscene/story_mgr.h"
#include "cutscenes.h"
#include "messages/dungeons.h"
#include "messages/quests.h"

namespace {

using engine::Vec3;

// ---- triggers

TEST_F(Cutscenes, EventsPlayTheFirstMatchingRow) {
    Row("GetMapCfg", 1, "type = 32");
    // Here the second number of `pos` is x and the third is z. Without a fourth number the radius
    // is 3.
    Row("GetPositionCfg", 5, "pos = '9,20,30'");
    // For a quest update the first number is the kind of change and the second the quest. For
    // GE_RESLEVEL_END they are the result and the dungeon.
    const auto fire = [](GameEvent ge, int number, int number1 = 0) {
        Fire(ge, [&](EventParameter& p) { p.intParameter = number, p.intParameter1 = number1; });
    };
    auto* wolf = NewActor<CMonsterObject>();
    wolf->m_ConfigID = 2001;
    // A loaded monster arrives as the actor itself, but a dead one as its scene object, hence the
    // two different parameters.
    const auto born = [&] { Fire(GE_MONSTER_LOADED, [&](EventParameter& p) { p.objParameter = wolf; }); };
    const auto dies = [&] { Fire(GE_MONSTER_DEATH, [&](EventParameter& p) { p.goParameter = wolf->object(); }); };
    const auto moves = [&](Vec3 to) {
        Fire(GE_PLAYER_MOVE_POSITION, [&](EventParameter& p) { p.objParameter = engine::Value(to); });
    };
    const auto dungeon = [](int state) {
        auto update = std::make_shared<MsgData_sDungeonQuestStateUpdate>();
        update->state = u8(state);
        Fire(GE_CC_DungeonQuestUpdate, update);
    };
    // The boss result is tried on a map of type 20. The type goes back to 32 at the end because
    // later cases run on the same map row.
    const auto boss = [](int result) {
        Row("GetMapCfg", 1, "type = 20");
        BossFuBenDataMgr::Instance()->EnterId = 6;
        auto fight = std::make_shared<MsgData_sPersonalBossResult>();
        fight->result = result;
        Fire(GE_PersonalBossResult, fight);
        Row("GetMapCfg", 1, "type = 32");
    };
    const struct {
        const char* row;
        std::function<void()> does;
        bool plays;
    } kCases[] = {
        {"sceneid = 1, scene = 1", [&] { Fire(GE_AFTER_LOADSCENE); }, true},
        {"sceneid = 2, scene = 1", [&] { Fire(GE_AFTER_LOADSCENE); }, false},
        {"sceneid = 1, scene = 2, positionid = 5",
         [&] {
             // This point is exactly 3 from the centre (20, 30), which still counts as inside. The
             // height of 5 plays no part.
             moves({20, 5, 33});
         },
         true},
        {"sceneid = 1, scene = 2, positionid = 5",
         [&] {
             // Here the distance is 3.1, just outside the radius of 3.
             moves({20, 0, 33.1f});
         },
         false},
        {"sceneid = 1, scene = 2, positionid = 6",
         [&] {
             // This test sets no position 6, so a row that refers to it must not start, wherever
             // the player is.
             moves({0, 0, 0});
         },
         false},
        {"monsterid = 2001, monster = 1", born, true},
        {"monsterid = 2001, monster = 1, sceneid = 1", born, true},
        {"monsterid = 2001, monster = 1, sceneid = 2", born, false},
        {"monsterid = 2001, monster = 2", born, false},
        {"monsterid = 2001, monster = 2", dies, true},
        {"questid = 7, quest = 1", [&] { fire(GE_CC_TaskUpdate, 3, 7); }, true},
        {"questid = 7, quest = 2", [&] { fire(GE_CC_TaskUpdate, 6, 7); }, true},
        {"questid = 7, quest = 3", [&] { fire(GE_CC_TaskUpdate, 4, 7); }, false},
        {"dungeonid = 30001, dungeontype = 2", [&] { fire(GE_RESLEVEL_END, 1, 30001); }, true},
        {"dungeonid = 30001, dungeontype = 2", [&] { fire(GE_RESLEVEL_END, 0, 30001); }, false},
        {"dungeonid = 30002, dungeontype = 1",
         [&] {
             // The id stays set after this case. The dungeon updates further down carry only a
             // state and no id, and their rows name this same dungeon, so the order of the cases
             // matters.
             PlayerData::Instance()->ResLevelData().mCurID = 30002;
             Fire(GE_AFTER_LOADSCENE);
         },
         true},
        {"dungeonid = 1, dungeontype = 1",
         [&] {
             Row("GetMapCfg", 1, "type = 1");  // no dungeon
             Fire(GE_AFTER_LOADSCENE);
             Row("GetMapCfg", 1, "type = 32");
         },
         false},
        {"dungeonid = 30002, dungeontype = 2", [&] { dungeon(0); }, true},
        {"dungeonid = 30002, dungeontype = 2", [&] { dungeon(1); }, false},
        {"dungeonid = 6, dungeontype = 2", [&] { boss(0); }, true},
        {"dungeonid = 6, dungeontype = 2", [&] { boss(1); }, false},
        {"mask = 1", [&] { Play(2); }, false},
        {"", [&] { Play(2); }, true},
        {"", [&] { Play(99); }, false},
    };
    for (const auto& c : kCases) {
        // The row under test stands second and third, behind one for another scene. Expecting 2
        // thus shows both that the first row is passed over and that the earlier of two equal
        // matches wins.
        Table({"sceneid = 9", c.row, c.row});
        c.does();
        EXPECT_EQ(Scenes().CurID(), c.plays ? 2 : 0) << "case " << &c - kCases << ": " << c.row;
        // Ends what the case started, and the step gives its copy time to go. Otherwise one case
        // could hold up the next.
        Scenes().SkipCutScene();
        Step(0.2);
    }
}

TEST_F(Cutscenes, CanPlayOnlyOnceForEachRole) {
    Table({"time = 1", "time = 2"});
    // What the loop records is thrown away; it only makes roles 1 and 2 use up their plays. The
    // checks begin with role 1 asking for row 1 once more.
    for (const int role : {1, 2, 1}) {
        PlayerData::Instance()->RoleID = role;
        Play(1);
        Scenes().SkipCutScene();
        Play(2);
        Scenes().SkipCutScene();
        TakeTold();
    }
    Play(1);
    EXPECT_EQ(TakeTold(), "");
    PlayerData::Instance()->RoleID = 3;
    // With this setting loaded, neither row starts for role 3, who has played nothing yet.
    // IsHavePlay(1) stays false, so a suppressed cutscene does not use up its single play.
    WithPanels<Actors>::Ship("CG_MASK = 1");
    CommonSetting::Instance()->ReLoadClientSettingData();
    Play(1);
    Play(2);
    EXPECT_EQ(TakeTold(), "");
    EXPECT_FALSE(Scenes().IsHavePlay(1));
}

TEST_F(Cutscenes, PlayAgainOnlyWhenThePlayerReentersTheCircle) {
    Row("GetPositionCfg", 5, "pos = '0,10,10,2'");
    // The end clip comes at 0.1 seconds, but the object lives on for a full second. That separates
    // the end of the cutscene from the moment when the next one may start.
    ShipScene("long", Track("TimelineDestroy", 0.1), R"({"class": "VRN_AutoRemove", "fields": {"Delay": 1}})");
    Table({"sceneid = 1, scene = 2, positionid = 5, animation = 'scene/long'"});
    const auto step = [&](float x) {
        Fire(GE_PLAYER_MOVE_POSITION, [&](EventParameter& p) { p.objParameter = engine::Value(Vec3(x, 0, 10)); });
        // This is read before the step, since the cutscene reaches its end clip within the 0.3
        // seconds that follow.
        const bool plays = Scenes().CurID() != 0;
        Step(0.3);
        return plays;
    };
    EXPECT_TRUE(step(10));
    EXPECT_FALSE(step(9));
    Step(1);
    // The old copy is gone by now, so only the fact that the player has not left the circle keeps
    // the cutscene from starting.
    EXPECT_FALSE(step(10));
    EXPECT_FALSE(step(20));
    EXPECT_TRUE(step(10));
    EXPECT_FALSE(step(20));
    EXPECT_FALSE(step(10));  // too soon after the last cutscene
    Step(1);
    // The player has stood in the circle since the refused start at 10. That refusal did not count
    // as a visit, so the next move inside the circle starts the cutscene.
    EXPECT_TRUE(step(11));
    Step(1);
    Fire(GE_CLEANUP_USER_DATA);
    EXPECT_TRUE(step(11)) << "another role";
}

TEST_F(Cutscenes, StartWithinTheirCircle) {
    Row("GetPositionCfg", 5, "pos = '0,10,20,2'");
    Row("GetPositionCfg", 6, "pos = '0,10,20'");  // the default radius is 3
    // The distance is measured on the ground, and the edge belongs to the circle. (12, 20) is
    // exactly 2 away and plays; (8, 18) is 2 off on both axes, about 2.83 away, and does not. For
    // position 6, a height of 50 changes nothing: z 17 is 3 away and plays, 16.5 is 3.5 away and
    // does not.
    const struct {
        int place;
        Vec3 at;
        bool plays;
    } kCases[] = {{5, {10, 0, 18}, true}, {5, {12, 0, 20}, true},  {5, {12, 0, 21}, false},
                  {5, {8, 0, 18}, false}, {6, {10, 50, 17}, true}, {6, {10, 0, 16.5f}, false}};
    for (const auto& c : kCases) {
        Table({engine::Format("sceneid = 1, scene = 2, positionid = {0}", c.place)});
        // Makes the manager forget that the player already stands in the circle, so each case
        // counts as a new visit.
        Fire(GE_CLEANUP_USER_DATA);
        Fire(GE_PLAYER_MOVE_POSITION, [&](EventParameter& p) { p.objParameter = engine::Value(c.at); });
        EXPECT_EQ(Scenes().CurID() != 0, c.plays) << c.place << " " << c.at.x << " " << c.at.z;
        Scenes().SkipCutScene();
    }
}

// The cutscene leads the player out of its circle and back.
TEST_F(Cutscenes, DontStartThemselvesAgain) {
    Row("GetPositionCfg", 5, "pos = '0,10,10,2'");
    // With two equal rows the test also notices if the second one starts while the first is
    // playing.
    Table({"sceneid = 1, scene = 2, positionid = 5", "sceneid = 1, scene = 2, positionid = 5"});
    const auto move = [&](float x) {
        Fire(GE_PLAYER_MOVE_POSITION, [&](EventParameter& p) { p.objParameter = engine::Value(Vec3(x, 0, 10)); });
        Step(0.1);
    };
    const std::function<void()> kStarts[] = {[&] { move(10); }, [&] { Play(1); }};
    for (const auto& starts : kStarts) {
        // Leaving the circle first makes the following move(10) count as an entry, also in the
        // second round.
        move(20);
        starts();
        // These moves take 0.2 seconds, well before the end clip at 1 second, so the player leaves
        // and returns while the cutscene still plays.
        for (const float x : {20, 10}) move(x);
        EXPECT_EQ(TakeTold(), "stick off, start 1, ");
        Scenes().SkipCutScene();
        TakeTold();
        // Coming back during the cutscene counts as the visit, so steps within the circle start
        // nothing until the player has left and entered again.
        for (const float x : {9, 10, 20}) move(x);
        EXPECT_EQ(TakeTold(), "");
    }
}

// The loading screen would hide them.
TEST_F(Cutscenes, OfQuestsWaitForTheEndOfALoad) {
    ShipScene("arrival", Track("TimelineDestroy", 1), R"({"class": "VRN_AutoRemove", "fields": {"Delay": 2}})");
    Table({"sceneid = 1, scene = 1, animation = 'scene/arrival'", "questid = 7, quest = 1, time = 1",
           "questid = 8, quest = 2, time = 1", "questid = 9, quest = 1"});
    const auto change = [](int kind, int quest) {
        Fire(GE_CC_TaskUpdate, [&](EventParameter& p) { p.intParameter = kind, p.intParameter1 = quest; });
    };
    MapMgr& map = *MapMgr::Instance();
    // Quest changes during a load are kept, not played. The map's own cutscene does start on
    // GE_AFTER_LOADSCENE although IsLoading is still true, and the kept ones follow it in the
    // order of their changes.
    map.IsLoading = true;
    change(TaskEnum::add, 7);
    change(TaskEnum::finish, 8);
    Step(0.5);
    Fire(GE_AFTER_LOADSCENE);
    EXPECT_EQ(TakeTold(), "stick off, start 1, ");
    map.IsLoading = false;
    Step(4);
    EXPECT_EQ(TakeTold(),
              "stick on, end 1, stick off, start 2, stick on, end 2, stick off, start 3, stick on, end 3, ");

    map.IsLoading = true;
    // The waiting cutscene belongs to the role that leaves. The cleanup drops it, so the end of
    // the load starts nothing.
    change(TaskEnum::add, 9);
    Fire(GE_CLEANUP_USER_DATA);  // the player leaves the game
    map.IsLoading = false;
    Step(1);
    EXPECT_EQ(TakeTold(), "");
    map.Arrive();  // with the next role
    change(TaskEnum::add, 9);
    EXPECT_EQ(TakeTold(), "stick off, start 4, ");
    Step(3);
    EXPECT_EQ(TakeTold(), "stick on, end 4, ");
}

// Two monsters of a kind stand beside the entrance of the map, which has a cutscene of its own.
TEST_F(Cutscenes, PlayOneAfterAnotherOnArrival) {
    // Row 1 belongs to the map, rows 2 and 4 to kinds of monsters and row 3 to a quest. The four
    // differ in whether they wait, replace another or are dropped.
    Table({"sceneid = 1, scene = 1", "monsterid = 2001, monster = 1", "questid = 7, quest = 1",
           "monsterid = 2002, monster = 1"});
    MapMgr& map = *MapMgr::Instance();
    map.m_curMapType = MapMgr::Map_Common;
    auto* wolf = NewActor<CMonsterObject>();
    wolf->m_ConfigID = 2001;
    const auto load = [&] {
        map.IsLoading = true;
        Fire(GE_BEGIN_LOADSCENE);
        Step();
    };
    // The scene event comes before IsLoading is cleared, so row 1 is already playing when the
    // monsters and the quest report. Their cutscenes have to wait for it.
    const auto arrive = [&] {
        Fire(GE_AFTER_LOADSCENE);
        map.IsLoading = false;
        // Two wolves ask for the same row, but the expected texts contain it once: a row that
        // already waits is not added again.
        for (int i = 0; i < 2; ++i) Fire(GE_MONSTER_LOADED, [&](EventParameter& p) { p.objParameter = wolf; });
        Fire(GE_CC_TaskUpdate, [](EventParameter& p) { p.intParameter = TaskEnum::add, p.intParameter1 = 7; });
        EXPECT_EQ(TakeTold(), "stick off, start 1, ");
    };
    load();
    arrive();
    Step(5);
    EXPECT_EQ(TakeTold(),
              "stick on, end 1, stick off, start 2, stick on, end 2, stick off, start 3, stick on, end 3, ");
    load();
    arrive();
    // A new load breaks off row 1 and drops row 2, whose wolf stays behind on the old map. Row 3
    // belongs to a quest, so it is kept and plays once this load is over.
    load();  // the server sends the player on to another map
    EXPECT_EQ(TakeTold(), "stick on, end 1, ");
    map.IsLoading = false;
    Step(5);
    EXPECT_EQ(TakeTold(), "stick off, start 3, stick on, end 3, ");

    load();
    arrive();
    // While the stick was off, the wolves' cutscene had to wait. With the stick on, the one of
    // monster 2002 replaces row 1 at once and goes ahead of rows 2 and 3. A replaced cutscene
    // reports no end, so "end 1" is absent from the expected text.
    PlotAniMgr::SetJoystickEnable(true);  // as a clip does: the cutscene waits until the player finds the boar
    wolf->m_ConfigID = 2002;
    Fire(GE_MONSTER_LOADED, [&](EventParameter& p) { p.objParameter = wolf; });
    Step(5);
    EXPECT_EQ(TakeTold(),
              "stick on, stick off, start 4, stick on, end 4, stick off, start 2, stick on, end 2, "
              "stick off, start 3, stick on, end 3, ");
    wolf->m_ConfigID = 2001;
    load();
    arrive();
    // A direct call does not join the queue. It replaces the playing cutscene at once, again
    // without "end 1".
    Play(4);  // a script may know that the map's own cutscene waits for it
    EXPECT_EQ(TakeTold(), "stick off, start 4, ");
}

TEST_F(Cutscenes, EndWhenTheirActorsAreRemoved) {
    // The end clip lies at 99 seconds, so only the removal of the objects can end this cutscene.
    // The dialog shows that panels opened by it are closed again.
    ShipScene("ask", Track("OpenDialog", 0, R"("windowName": "Ask")") + ", " + Track("TimelineDestroy", 99));
    Table({"animation = 'scene/ask'"});
    const std::string before = State();
    Play(1);
    Step();
    EXPECT_TRUE(Panels().IsShow("Ask"));
    Fire(GE_OBJ_CLEAR);  // the map's objects are removed
    Step(0.3);
    EXPECT_EQ(Scenes().CurID(), 0);
    EXPECT_EQ(State(), before);
}

TEST_F(Cutscenes, DontDelayThoseOfTheNextRole) {
    // The object would stay for 30 seconds after a cutscene of 0.1 seconds. Until it goes, a
    // second Play(1) is refused; the cleanup lifts that wait at once for the next role.
    ShipScene("long", Track("TimelineDestroy", 0.1), R"({"class": "VRN_AutoRemove", "fields": {"Delay": 30}})");
    Table({"animation = 'scene/long'"});
    Play(1);
    Step(0.3);
    TakeTold();
    Play(1);
    EXPECT_EQ(Scenes().CurID(), 0);
    Fire(GE_CLEANUP_USER_DATA);
    Play(1);
    EXPECT_EQ(Scenes().CurID(), 1);
}

TEST_F(Cutscenes, ScriptsPlayVideos) {
    Table({"animationtype = 2, animation = 'films/1', time = 1", "animationtype = 2, animation = ''"});
    // At this point the test has not yet defined its video player, and the row counts as played
    // all the same. As it may play only once, the next try needs another role.
    Play(1);
    EXPECT_TRUE(Scenes().IsHavePlay(1));
    // `mark` is reached through self, so the result "xfilms/1" also proves that the function is
    // called as a method of the manager.
    LuaMgr::DoString(
        "VideoPlayerManager = {PlayVideoByURL = function(self, url) "
        "shown, films = self.mark .. url, (films or 0) + 1 end, mark = 'x'}");
    PlayerData::Instance()->RoleID = 2;
    Play(1);
    Play(2);
    EXPECT_EQ(ScriptGlobals().GetOr<std::string>("shown"), "xfilms/1");
    Row("GetPositionCfg", 5, "pos = '0,10,10,2'");
    Table({"animationtype = 2, animation = 'films/2', sceneid = 1, scene = 2, positionid = 5", ""});
    // The moves to 10 enter the circle twice, with 20 outside between them. Together with the
    // earlier call by role 2 that makes 3 films. No time has to pass between them, and videos
    // report neither start nor end.
    for (const float x : {10, 9, 11, 20, 10})  // the player comes to this place twice
        Fire(GE_PLAYER_MOVE_POSITION, [&](EventParameter& p) { p.objParameter = engine::Value(Vec3(x, 0, 10)); });
    EXPECT_EQ(ScriptGlobals().GetOr<int>("films"), 3);
    EXPECT_EQ(TakeTold(), "");
}

TEST_F(Cutscenes, AHandInCutsceneReplacesTheDialogueOnlyOnce) {
    Table({"questid = 1, quest = 3, time = 1", "questid = 2, quest = 3", "questid = 3, quest = 3, mask = 1",
           "questid = 4, quest = 3, animationtype = 9", "questid = 5, quest = 1",
           "questid = 6, quest = 3, animation = 'scene/lost'"});
    // Asks about each quest without playing anything. Quest 3 is masked, 4 has another animation
    // type, 5 has a row for another kind of change and 7 has none, which leaves "126".
    const auto asks = [&] {
        std::string quests;
        for (int quest = 1; quest <= 7; ++quest)
            if (Scenes().IsHaveTaskSubmitAnimation(quest)) quests += engine::ToText(quest);
        return quests;
    };
    EXPECT_EQ(asks(), "126");
    // The one error comes from quest 6, whose scene has no file. The question above does not
    // notice that; only the attempt to play does, and it still uses up the row.
    ExpectErrors(1);
    for (int quest : {1, 2, 6}) Scenes().ChechSubmitTaskPlayAni(quest);
    EXPECT_EQ(asks(), "");
    // Quest 2 is used up before each change. Change 4 leaves it so, while 5, 6 and 7 make its
    // cutscene available again.
    for (int change : {4, 5, 6, 7}) {
        Scenes().ChechSubmitTaskPlayAni(2);
        Fire(GE_CC_TaskUpdate, [&](EventParameter& p) { p.intParameter = change, p.intParameter1 = 2; });
        EXPECT_EQ(asks(), change == 4 ? "" : "2") << change;
    }
    // The cleanup makes quests 2 and 6 available again, but not quest 1: its row may play only
    // once, and the role has played it.
    Fire(GE_CLEANUP_USER_DATA);
    EXPECT_EQ(asks(), "26");
}

// ---- start and end

TEST_F(Cutscenes, RunFromTheirStartToTheirEndClip) {
    ShipScene("shown", Track("TimelineDestroy", 1) + "," + Track("OpenWindow", 0, R"("WindowName": "Ask")"));
    Table({"animation = 'scene/shown'"});
    Play(1);
    EXPECT_EQ(TakeTold(), "stick off, start 1, ");
    EXPECT_EQ(Scenes().CurID(), 1);
    EXPECT_TRUE(CoreEntry::gAutoAIMgr()->IsSuspend());
    Step(0.9);
    EXPECT_EQ(TakeTold(), "");
    // Steps single frames and stops in the one that ends the cutscene, so the following checks see
    // that very moment. The copy still exists then and goes within the next 0.2 seconds.
    for (int frame = 0; frame < 10 && Scenes().CurID(); ++frame) Step();
    EXPECT_EQ(TakeTold(), "stick on, end 1, called, ");
    EXPECT_EQ(Scenes().CurID(), 0);
    EXPECT_EQ(Copies(), 1);
    Step(0.2);
    EXPECT_EQ(Copies(), 0);
    EXPECT_TRUE(Panels().IsShow("Ask"));  // the end clip leaves panels open
    EXPECT_FALSE(CoreEntry::gAutoAIMgr()->IsSuspend());
    Scenes().SkipCutScene();
    EXPECT_EQ(TakeTold(), "");
}

TEST_F(Cutscenes, LetThePlayerActAndSteerAfterTheirEndClip) {
    // The first two clips last from 0 to 0.5, so they finish just when the end clip and
    // AutoCombatAndTask begin. Whatever the order within that frame, the player has to stand and
    // steer afterwards.
    ShipScene("bow", Track("EnableJoyStickClip", 0) + "," +
                         Track("FindActorPlayAnimClip", 0, R"("AnimName": "hit001")") + "," +
                         Track("TimelineDestroy", 0.5) + "," + Track("AutoCombatAndTask", 0.5));
    Table({"animation = 'scene/bow'"});
    Play(1);
    Step(0.3);
    EXPECT_EQ(player->curActorState(), AS_STORY_PLAY_ANIM);
    EXPECT_FALSE(CoreEntry::gJoystickMgr()->enabled());
    Step(0.5);
    EXPECT_EQ(player->curActorState(), AS_STAND);
    EXPECT_TRUE(CoreEntry::gJoystickMgr()->enabled());
    EXPECT_FALSE(CoreEntry::gAutoAIMgr()->IsSuspend());
}

// The script of a panel that opens together with the end clip plays the next cutscene.
TEST_F(Cutscenes, ReportTheirEndAlsoWhenTheNextOneStartsInTheSameFrame) {
    ShipScene("asks", Track("TimelineDestroy", 0.2) + "," + Track("OpenDialog", 0.2, R"("windowName": "Ask")"));
    Table({"animation = 'scene/asks'", "", "questid = 7, quest = 1"});
    // Replaces InitData for this panel, so that opening it plays row 2 in the frame in which row 1
    // ends. The end of row 1 and its callback must still be told before "start 2".
    LuaMgr::DoString(
        "MainPanelMgr.Instance:GetPanel 'Ask':GetEnvTable().InitData = function() "
        "PlotAniMgr.PlayCutScene(2) end");
    Play(1);
    Step(0.5);
    EXPECT_EQ(TakeTold(), "stick off, start 1, stick on, end 1, called, stick off, start 2, ");
    EXPECT_TRUE(Panels().IsShow("Ask"));
    Step(2);
    TakeTold();

    MapMgr& map = *MapMgr::Instance();  // the first one plays on arrival, and that of a quest waits for its end
    map.m_curMapType = MapMgr::Map_Common;
    map.IsLoading = true;
    Play(1);
    map.IsLoading = false;
    // The quest's cutscene waits for row 1. When the script starts row 2 at the end of row 1, the
    // quest has to wait for that one as well.
    Fire(GE_CC_TaskUpdate, [](EventParameter& p) { p.intParameter = TaskEnum::add, p.intParameter1 = 7; });
    Step(3);
    EXPECT_EQ(TakeTold(),
              "stick off, start 1, stick on, end 1, called, stick off, start 2, stick on, end 2, stick off, "
              "start 3, stick on, end 3, ");
}

TEST_F(Cutscenes, LeaveNothingBehindWhenTheyCannotPlay) {
    // Row 1 has no file, and the object of row 2 has no Timeline. Each costs one error and no
    // event, and the copy made of "still" must be gone at once.
    ShipFile("scene/still.sceneobject", R"({"name": "still"})");
    Table({"animation = 'scene/lost'", "animation = 'scene/still'"});
    ExpectErrors(2);
    Play(1);
    Play(2);
    EXPECT_EQ(TakeTold(), "");
    EXPECT_FALSE(engine::Find("still(Clone)"));
}

// Returns tracks that change everything that a cutscene can change, and restore nothing before its end.
std::string Greedy() {
    // The start is part of the name, so two tracks of one kind get different names, like
    // CameraCullingMask0.2 and CameraCullingMask0.4. The text ends with a comma, so the caller has
    // to add one more track.
    const auto track = [](const char* kind, double start, const char* fields) {
        return engine::Format(
            R"({"name": "{0}{1}", "components": [{"class": "{0}", "fields": {"start": {1}, {2}}}]},)", kind, start,
            fields);
    };
    // The last change begins at 0.7 seconds. The two camera clips overlap from 0.4 to 0.7, and the
    // second sets the scene mask to 5 while the first is still running.
    return track("EnableJoyStickClip", 0.1, R"("IsEnable": false)") +
           track("CameraCullingMask", 0.2, R"("isSceneCamera": true, "isUICamera": true, "uiCullingMask": 6)") +
           track("CameraCullingMask", 0.4,
                 R"("isSceneCamera": true, "sceneCullingMask": 5, "isEndReduction": true)") +
           track("Story.SetInStory", 0.3, R"("IsIn": true)") +
           track("OpenWindow", 0.5, R"("WindowName": "Album")") +
           track("OpenDialog", 0.6, R"("windowName": "Ask", "action": 2)") +
           track("OpenLoading", 0.7, R"("windowName": "Wait")") +
           track("AutoCombatAndTask", 0.1, R"("isAutoTask": false)") +
           track("FindActorPlayAnimClip", 0.1, R"("IsLoop": true, "AnimName": "hit001")");
}

TEST_F(Cutscenes, UndoAllChangesHoweverTheyAreBrokenOff) {
    // Each of these scenes ends in its own way: "greedy" by its end clip at 2 seconds, "short" by
    // running out at 1.3, when its last clip is over, and "removed" by losing its object after 1
    // second.
    ShipScene("greedy", Greedy() + Track("TimelineDestroy", 2));
    ShipScene("short", Greedy() + Track("OpenWindow", 0.8, R"("WindowName": "Ask")"));
    ShipScene("removed", Greedy() + Track("TimelineDestroy", 2),
              R"({"class": "VRN_AutoRemove", "fields": {"Delay": 1}})");
    Table({"animation = 'scene/greedy'", "animation = 'scene/short'", "animation = 'scene/removed'", ""});
    const std::string before = State();
    const auto copy = [](const char* name) { return engine::Find(name); };
    const struct {
        int id;
        std::function<void()> does;
        const char* told;
    } kCases[] = {
        {1, [] { Scenes().SkipCutScene(); }, "stick on, end 1, called, "},
        {1, [&] { engine::DestroyNow(copy("greedy(Clone)")); }, "stick on, end 1, called, "},
        {1, [&] { engine::Destroy(copy("greedy(Clone)")); }, "stick on, end 1, called, "},
        {1, [&] { copy("greedy(Clone)")->SetActive(false); }, "stick on, end 1, called, "},
        {1, [&] { copy("greedy(Clone)")->Get<engine::Timeline>()->Stop(); }, "stick on, end 1, called, "},
        {2, [&] { Step(1); }, "stick on, end 2, called, "},  // has no end clip
        {3, [&] { Step(1); }, "stick on, end 3, called, "},  // is removed before its end clip
        {1,
         [&] {
             // The cleanup drops the callback, so the skip still reports the end but "called" is
             // not in the expected text.
             Fire(GE_CLEANUP_USER_DATA);
             Scenes().SkipCutScene();
         },
         "stick on, end 1, "},
        {1,
         [&] {
             // Row 4 replaces row 1, whose end and callback are then not reported. The single
             // "called" belongs to row 4, which needs 1 of the 1.2 seconds to finish.
             Play(4);
             Step(1.2);
         },
         "stick off, start 4, stick on, end 4, called, "},
    };
    for (const auto& c : kCases) {
        Play(c.id);
        // At 0.76 seconds each change of Greedy() has begun, the last at 0.7, and no end has been
        // reached. The checks below make sure that there is something to undo.
        Step(0.76);
        EXPECT_TRUE(StoryMgr::Instance()->IsInStory);
        EXPECT_TRUE(Panels().IsShow("Album") && Panels().IsShow("Ask") && Panels().IsShow("Wait"));
        EXPECT_EQ(std::pair(camera->cullingMask, Panels().uiCamera->cullingMask), std::pair(5u, 6u));
        EXPECT_FALSE(CoreEntry::gJoystickMgr()->enabled());
        EXPECT_TRUE(CoreEntry::gAutoAIMgr()->IsSuspend());
        EXPECT_FALSE(ScriptGlobals().GetOr<bool>("followsQuests"));
        TakeTold();
        c.does();
        Step(0.2);
        EXPECT_EQ(TakeTold(), c.told) << "case " << &c - kCases;
        EXPECT_EQ(State(), before) << "case " << &c - kCases;
        EXPECT_FALSE(StoryMgr::Instance()->IsInStory);
        Step(1);  // until the next cutscene may start
    }
}

TEST_F(Cutscenes, LeaveNothingBehindWhenBrokenOffAtAnyMoment) {
    ShipScene("greedy", Greedy() + Track("TimelineDestroy", 0.9));
    // This scene has no end clip. At 0.8 seconds its last clip jumps back to 0.15, so changes are
    // made again on top of those of the first round.
    ShipScene("endless", Greedy() + Track("TimeMachineClip", 0.8, R"("action": 2, "timeToJumpTo": 0.15)"));
    Table({"animation = 'scene/greedy'", "animation = 'scene/endless'"});
    const std::string before = State();
    // The fixed seed gives the same sequence on each run, so the number printed with a failure
    // leads back to the same case.
    std::mt19937 chance(3);
    for (int i = 0; i < 1000; ++i) {
        const bool endless = chance() % 2;
        Play(endless ? 2 : 1);
        // Stops after 1 to 17 steps of 0.05 seconds, at 0.85 at the latest. That is before the end
        // clip at 0.9, so the copy still exists when it is looked up.
        Step(0.05 * double(1 + chance() % 17), 0.05);
        auto* copy = engine::Find(endless ? "endless(Clone)" : "greedy(Clone)");
        switch (chance() % 4) {
            case 0:
                Scenes().SkipCutScene();
                break;
            case 1:
                engine::DestroyNow(copy);
                break;
            case 2:
                copy->SetActive(false);
                break;
            default:
                // Replaces the running cutscene by a new one and breaks that off at once, so the
                // state has to be restored across two cutscenes.
                Play(1), Scenes().SkipCutScene();
        }
        Step(0.15, 0.05);
        // A leftover change would also spoil the rounds that follow, so the first difference ends
        // the test.
        ASSERT_EQ(State(), before) << i;
    }
}

// Bars follow the main camera. In a cutscene with its own camera they would float far from their actors.
TEST_F(Cutscenes, WithTheirOwnCameraHideNamesAndBars) {
    ShipFile("UI/Templates/HPBar/HPBarRoot.sceneobject", R"({"name": "HPBarRoot", "rect": {}})");
    ShipScene("view", R"({"name": "View", "components": [{"class": "Camera"}]},)" + Track("TimelineDestroy", 1));
    Table({"animation = 'scene/view'", "animation = 'scene/plain'"});
    engine::SceneObject* bars = UiUtil::GetHPBarRoot()->Owner();
    // The plain scene has no camera of its own, so names and bars stay visible.
    Play(2);
    EXPECT_TRUE(bars->Active());
    Play(1);  // replaces the first one
    Step(0.5);
    EXPECT_FALSE(bars->Active());
    Scenes().SkipCutScene();
    EXPECT_FALSE(bars->Active());  // the camera still exists
    // Started right after the skip, the new copy brings its own camera, and the bars have to stay
    // hidden through the change.
    Play(1);
    Step(0.5);
    EXPECT_FALSE(bars->Active());
    Step(1);
    EXPECT_TRUE(bars->Active());

    // Scripts can hide and show them, too. They are seen only while neither hides them.
    const struct {
        std::vector<bool> asks;
        bool after;
    } kCases[] = {{{false}, false}, {{true}, true}, {{false, true}, true}};
    for (const auto& c : kCases) {
        Play(1);
        Step(0.5);
        // What scripts ask for during the cutscene shows only after it. The last request counts,
        // so hiding and then showing leaves the bars visible.
        for (const bool shown : c.asks) Panels().SetOtherUIRootState(shown);
        EXPECT_FALSE(bars->Active());
        Step(1);
        EXPECT_EQ(bars->Active(), c.after) << &c - kCases;
    }
    Panels().SetOtherUIRootState(false);  // before the cutscene
    Play(1);
    Step(1.5);
    EXPECT_FALSE(bars->Active());
}

TEST_F(Cutscenes, MayStartAtTheEndOfAnother) {
    Table({"", ""});
    PlotAniMgr::PlayCutScene(1, [this] { Play(2); });
    TakeTold();
    // No time passes between the skip and the check: the callback of row 1 runs within the skip,
    // after "end 1" is told, and starts row 2 at once.
    Scenes().SkipCutScene();
    EXPECT_EQ(TakeTold(), "stick on, end 1, stick off, start 2, ");
    Step(1.2);
    EXPECT_EQ(TakeTold(), "stick on, end 2, called, ");
}

TEST_F(Cutscenes, StartAfterTheLastOneHasRestoredTheCameras) {
    const auto ship = [&](const char* name, int mask) {
        ShipScene(name,
                  Track("CameraCullingMask", 0,
                        engine::Format(R"("isSceneCamera": true, "sceneCullingMask": {0}, "isEndReduction": true)",
                                       mask)) +
                      "," + Track("TimelineDestroy", 1));
    };
    ship("first", 5);
    ship("second", 6);
    Table({"animation = 'scene/first'", "animation = 'scene/second'"});
    camera->cullingMask = 9;
    // Both scenes put back the mask they found. If the second one read it while the first one's 5
    // still stood, the camera would end with 5 instead of 9.
    PlotAniMgr::PlayCutScene(1, [this] { Play(2); });
    Step(1.5);  // the first cutscene's object is destroyed by now
    EXPECT_EQ(Scenes().CurID(), 2);
    EXPECT_EQ(camera->cullingMask, 6u);
    Step(1);
    EXPECT_EQ(camera->cullingMask, 9u);
}

}  // namespace
