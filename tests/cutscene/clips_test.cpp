// The clips of cutscenes and of sequences.
#include "actor/kinds/npc_object.h"
#include "actor/states/states_story.h"
#include "assets/resource_loader.h"
#include "core/game_event.h"
#include "cutscene/chapter_component.h"
#include "cutscene/story_common_data_pool.h"
#include "cutscene/story_mgr.h"
#include "cutscene/story_trigger.h"
#include "cutscene/timeline_clips.h"
#include "cutscenes.h"
#include "engine/services/prefs.h"
#include "engine/show/clip_player.h"
#include "handlers/role_mgr.h"
#include "navigation/movers/server_player_move.h"
#include "view/effects/entity_shadow.h"

namespace {

using engine::SceneObject;
using engine::Vec3;

// Builds small scenes from text tracks, plays them as cutscenes or as bare sequences, and checks
// what their clips do to actors, effects, camera masks, panels and the playhead. Show() ships a
// scene, points the cutscene table at it, plays it and steps the clock. The test then steps on,
// skips the cutscene, fires an event or lets a panel request its jump, and reads the resulting
// state. Start times in the tracks therefore have to be read against the sum of the steps so far.
// The derived fixture further down starts the timeline of its scene itself.
class Clips : public Cutscenes {
protected:
    // The base set-up comes first, since the tables, the actors and the clock used here are its
    // helpers. The chief gets the id 2003, by which the tracks address it, and the story states
    // that clips later put it into.
    void SetUp() override {
        Cutscenes::SetUp();
        Table({"animation = 'scene/this'"});
        Row("GetMonsterCfg", 1, "chase_speed = 4");
        chief = NewActor(AT_MONSTER, {5, 0, 5});
        chief->m_ConfigID = 2003;
        chief->AddStates<StoryStandState, StoryPlayAnimState, StoryPlayAnimLoopState>();
        Step();
    }
    // Plays these tracks as a cutscene for some seconds, and returns the cutscene's object.
    SceneObject* Show(const std::string& tracks, double seconds = 0.1) {
        // The counter is raised here, before the table row and the search use it. Each call thus
        // has its own scene name, and the search for the clone can't return the object of an
        // earlier cutscene in the same test.
        ShipScene(engine::Format("this{0}", ++shown_), tracks);
        Table({engine::Format("animation = 'scene/this{0}'", shown_)});
        Play(1);
        Step(seconds);
        return engine::Find(engine::Format("this{0}(Clone)", shown_));
    }
    // Matches a part of an entry, so a test can pass just the telling piece of a longer message.
    bool Logged(std::string_view line) const {
        return std::ranges::any_of(log, [&](const auto& entry) { return entry.text.find(line) != line.npos; });
    }
    // The height of 3 and the turn of 200 degrees are chosen to show what an actor takes over: it
    // ends at height 0 but with this rotation. The text has no comma at its end, so callers add
    // one when another object follows.
    static constexpr const char* kGate = R"({"name": "Gate", "pos": [8, 3, 5], "rot": [0, 200, 0]})";
    Fighter* chief = nullptr;

private:
    int shown_ = 0;
};

// The clips start at 0, 0.2 and 0.4, and the checks happen at 0.1, 0.3 and 0.5, so each check sees
// the newest clip before the next one begins.
TEST_F(Clips, PlaceAndAnimateActors) {
    Show(Track("SetPositoinClip", 0, R"("ConfigID": 2003, "DstPos": {"node": "Gate"})") + "," + kGate + "," +
         Track("FindActorPlayAnimClip", 0.2, R"("ConfigID": 2003, "AnimName": "hit001", "IsLoop": true)") + "," +
         Track("RequestChangeState", 0.4));          // without an id: the player
    EXPECT_EQ(chief->GetPosition(), Vec3(8, 0, 5));  // on the ground
    EXPECT_NEAR(chief->node()->eulerAngles().y, 200, 0.01);
    Step(0.2);
    EXPECT_EQ(chief->curActorState(), AS_STORY_PLAY_ANIM_LOOP);
    EXPECT_EQ(chief->GetCurPlayAction(), "hit001");
    Step(0.2);
    EXPECT_EQ(player->curActorState(), AS_STORY_PLAY_ANIM);
}

TEST_F(Clips, HideAndShowTheShadowsOfActors) {
    ShipFile("Effect/common/fx_shadow.sceneobject", "{}");
    chief->m_blodShadow = chief->object()->GetOrAdd<EntityShadow>();
    // This creates the blob, so it has to run before the reference to it is taken. The clips are
    // then judged by whether that object is active.
    chief->m_blodShadow->ShowNorShadow();
    const engine::Ref<SceneObject> shadow = chief->m_blodShadow->blob;
    ASSERT_TRUE(shadow);
    // Without the field isShowShadow the clip hides the shadow; the second clip sets it and shows
    // the shadow again at 0.4.
    Show(Track("Story.EntityShadow", 0) + "," + Track("Story.EntityShadow", 0.4, R"("isShowShadow": true)"));
    EXPECT_FALSE(shadow->Active());
    Step(0.4);
    EXPECT_TRUE(shadow->Active());
    // No clip of this cutscene brings the shadow back, so the skip itself has to do it.
    Show(Track("Story.EntityShadow", 0));
    EXPECT_FALSE(shadow->Active());
    Scenes().SkipCutScene();
    EXPECT_TRUE(shadow->Active());
}

TEST_F(Clips, OpenTheDialogOfAnNpcAndNameTheBoss) {
    int bosses = 0;
    // Counts the events, which proves that the clip at 0.2 sends its event once and not before its
    // time: none at 0.1, one at 0.3.
    CoreEntry::gEventMgr()->AddListener(GE_CC_StoryBossName, [&](GameEvent, EventArg) { ++bosses; });
    Show(Track("NpcTalkEventClip", 0, R"("NPCTalkID": 3001)") + "," + Track("BossNameClip", 0.2));
    EXPECT_TRUE(Panels().IsShow("NPCCommonTkPanel"));
    EXPECT_EQ(bosses, 0);
    Step(0.2);
    EXPECT_EQ(bosses, 1);
}

// A skipped or replaced cutscene leaves the actors where the whole one would have left them.
TEST_F(Clips, SkippedAndReplacedOnesStillMoveTheirActors) {
    const std::string home = R"({"name": "Home", "pos": [2, 0, 9], "rot": [0, 30, 0]})";
    // A clip for the actor 0 moves the player. The text ends with a comma, so calls can be joined
    // directly, but something must follow the last one.
    const auto move = [](const char* clip, double start, int actor, const char* to) {
        return Track(clip, start, engine::Format(R"("ConfigID": {0}, "DstPos": {"node": "{1}"})", actor, to)) +
               ",";
    };
    // The placements are listed out of order on purpose: 1.9, 2, then 1. What counts is the latest
    // start and not the last in the list, so the chief belongs at Home from the clip at 2, and the
    // player at the gate.
    const std::string tracks = move("MoveToClip", 0, 2003, "Gate") + move("SetPositoinClip", 1.9, 2003, "Gate") +
                               move("SetPositoinClip", 2, 2003, "Home") +
                               move("SetPositoinClip", 1, 2003, "Gate") + move("MoveToClip", 2, 0, "Gate") +
                               Track("MoveToClip", 2.5, R"("ConfigID": 2003)") + "," +  // has no place to go to
                               Track("TimelineDestroy", 3) + "," + kGate + "," + home;
    // The endings fall at the start of the first walk, in its course, after the placement at 1,
    // and, in the last case, at the start of another cutscene that replaces this one.
    const struct {
        double seconds;
        std::function<void()> ends;
    } kCases[] = {{0.05, [] { Scenes().SkipCutScene(); }},
                  {0.5, [] { Scenes().SkipCutScene(); }},
                  {1.5, [] { Scenes().SkipCutScene(); }},
                  {0.5, [&] { Show(Track("TimelineDestroy", 1)); }}};
    for (const auto& c : kCases) {
        SCOPED_TRACE(&c - kCases);
        // Both start anew, so a case can't pass because of the positions that the one before left.
        chief->SetPosition(Vec3(5, 0, 5));
        player->SetPosition(Vec3(0));
        Show(tracks, c.seconds);
        c.ends();
        // Leaves time for a walk that wasn't ended to carry an actor away from its final place.
        Step(2);
        EXPECT_EQ(chief->GetPosition(), Vec3(2, 0, 9));
        EXPECT_NEAR(chief->node()->eulerAngles().y, 30, 0.01);
        EXPECT_EQ(player->GetPosition(), Vec3(8, 0, 5));
        // A walk leaves the player facing along its path, not turned like the gate. From (0, 0, 0)
        // to (8, 0, 5) the angle is atan(8 / 5), about 58 degrees. The chief was placed, so it has
        // the 30 degrees of Home.
        EXPECT_NEAR(player->node()->eulerAngles().y, 58, 0.1) << "as after the walk";
    }
    // An NPC who is still walking stays at the new place, also when nobody skips the cutscene.
    auto* elder = NewActor<CNpcObject>(AT_NPC);
    elder->m_ConfigID = 3001;
    for (const bool skips : {false, true}) {
        elder->SetPosition(Vec3(5, 0, 5));
        Show(move("MoveToClip", 0, 3001, "Gate") + move("SetPositoinClip", 0.4, 3001, "Home") + kGate + "," + home,
             0.3);
        // Makes sure that the walk is under way at 0.3, before the placement at 0.4. Otherwise the
        // case would say nothing about interrupted walks.
        EXPECT_GT(elder->GetPosition().x, 5.5f);
        if (skips) Scenes().SkipCutScene();
        Step(2, 0.1);
        EXPECT_EQ(elder->GetPosition(), Vec3(2, 0, 9)) << skips;
    }

    // The dead don't walk.
    chief->ChangeState(AS_DEATH);
    // The walk would begin at 1 and the skip comes at 0.1. For a living actor the skip would carry
    // out the move and put it at the gate; the dead chief has to stay at Home, where the cases
    // above left it.
    Show(move("MoveToClip", 1, 2003, "Gate") + kGate);
    Scenes().SkipCutScene();
    EXPECT_EQ(chief->GetPosition(), Vec3(2, 0, 9));

    // When the server removes the actors, nobody is moved.
    player->SetPosition(Vec3(0));
    Show(tracks);
    // At 0.1 the player's clip, which starts at 2, hasn't run. A skip at this point would put the
    // player at (8, 0, 5), as in the cases above, while this event must leave the position alone.
    Fire(GE_OBJ_CLEAR);
    EXPECT_EQ(player->GetPosition(), Vec3(0));
}

// A boss would repeat its gesture until somebody hits it. At the end clip, the pose is what the author wants.
TEST_F(Clips, OnlyASkipEndsTheGesturesOfOthers) {
    for (const bool skips : {true, false}) {
        Show(Track("FindActorPlayAnimClip", 0, R"("ConfigID": 2003, "AnimName": "hit001", "IsLoop": true)") + "," +
                 Track("TimelineDestroy", 1),
             0.5);
        if (skips) Scenes().SkipCutScene();
        // Goes on to 1.5, past the end clip at 1, so without a skip the cutscene has ended by its
        // own clip when the state is checked.
        Step(1);
        EXPECT_EQ(chief->curActorState(), skips ? AS_STAND : AS_STORY_PLAY_ANIM_LOOP);
    }
}

// However it is moved, a model plays "run" on its way and "stand" where it rests.
TEST_F(Clips, WalkersRunAndThenStand) {
    ShipClip("stand", 1, true);
    auto* elder = NewActor<CNpcObject>(AT_NPC);
    elder->m_ConfigID = 3001;
    elder->m_BaseAttr->SetSpeed(4);
    // The end lies at 3, after the last check of a case at 1.8 (0.1 in Show, then 0.2 and 1.5), so
    // arrival is observed while the cutscene still runs.
    const std::string kEnd = Track("TimelineDestroy", 3) + ",";
    const auto walk = [&](const char* clip, int actor) {
        Show(Track(clip, 0, engine::Format(R"("ConfigID": {0}, "DstPos": {"node": "Gate"})", actor)) + "," + kEnd +
             kGate);
    };
    // A plain object of the scene with its own ClipPlayer and no actor behind it. It lists both
    // clips, since the move clips play "run" and "stand" on it by name.
    const std::string figure =
        R"({"name": "Monk", "pos": [5, 0, 5], "components": [{"class": "ClipPlayer", "fields": {"clips": [
            {"asset": "Model/hero/run", "kind": "clip"}, {"asset": "Model/hero/stand", "kind": "clip"}]}}]},)";
    const auto walkFigure = [&](const char* clip) {
        Show(figure + Track(clip, 0, R"("AffectedObject": {"node": "Monk"}, "DstPos": {"node": "Gate"})") + "," +
             kEnd + kGate);
    };
    // Each case starts a walk from (5, 0, 5) to (8, 0, 5) in another way: by the server's move, by
    // navigation, or by a clip of a cutscene. The same checks then hold for all of them.
    const struct {
        CActorObject* actor;  // null: the figure
        std::function<void()> begins;
    } kCases[] = {
        {elder,
         [&] {
             elder->Get<ServerPlayerMove>()->OnMoveTo({5, 5}, {8, 5});
         }},
        {elder,
         [&] {
             // The server's walk leads to (5, 9) in x and z. The navigation that follows has to
             // replace it, as the check expects the elder at (8, 0, 5).
             elder->Get<ServerPlayerMove>()->OnMoveTo({5, 5}, {5, 9});
             elder->NavigateTo({8, 0, 5});
         }},
        {elder, [&] { walk("MoveToClip", 3001); }},
        {elder, [&] { walk("StoryMoveTo", 3001); }},
        {elder,
         [&] {
             elder->Get<ServerPlayerMove>()->OnMoveTo({5, 5}, {8, 5});
         }},  // after the cutscenes
        {chief, [&] { walk("MoveToClip", 2003); }},
        {chief, [&] { walk("StoryMoveTo", 2003); }},
        {nullptr, [&] { walkFigure("SceneObjectMoveToClip"); }},
        {nullptr, [&] { walkFigure("StorySceneObjectMoveTo"); }},
        {player,
         [&] {
             player->NavigateTo({8, 0, 5});
         }},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(&c - kCases);
        if (c.actor) c.actor->SetPosition(Vec3(5, 0, 5));
        c.begins();
        const SceneObject* model = c.actor ? c.actor->object() : engine::Find("Monk");
        Step(0.2);
        EXPECT_TRUE(model->Get<engine::ClipPlayer>()->IsPlaying("run"));
        // Shows real movement and not just the right animation. The elder, at speed 4, covers
        // about 0.8 in 0.2 seconds and is then near 5.8.
        EXPECT_GT(model->node()->position().x, 5.2f);
        Step(1.5);
        EXPECT_NEAR(engine::Distance(model->node()->position(), {8, 0, 5}), 0, 0.01);
        // An actor in the state AS_STORY_STAND rests with "idle"; those in other states, and the
        // figures, rest with "stand".
        EXPECT_TRUE(model->Get<engine::ClipPlayer>()->IsPlaying(
            c.actor && c.actor->curActorState() == AS_STORY_STAND ? "idle" : "stand"));
        // The way runs along x, which is a turn of 90 degrees. Figures take the gate's 200
        // instead.
        EXPECT_NEAR(model->node()->eulerAngles().y, c.actor ? 90 : 200, 5);  // figures turn on their arrival
        Scenes().SkipCutScene();
        Step(0.2);
    }
}

// A script that moves an NPC by itself also sets what the NPC plays.
TEST_F(Clips, NpcsKeepTheClipOfScriptsUntilTheyWalk) {
    ShipClip("stand", 1, true);
    auto* elder = NewActor<CNpcObject>(AT_NPC);
    const auto plays = [&](const char* clip) { return elder->Get<engine::ClipPlayer>()->IsPlaying(clip); };
    // The second round proves that the flag can be set again after a walk has cleared it.
    for (int times = 0; times < 2; ++times) {
        elder->SetNavGate(true);
        Step(0.5);
        EXPECT_TRUE(elder->NavGate() && plays("run"));
        // The target is relative, because the first round leaves the elder three units further on.
        elder->NavigateTo(elder->GetPosition() + Vec3(3, 0, 0));
        Step(0.2);
        EXPECT_TRUE(elder->NavGate() && plays("run"));
        Step(1.5);
        // Arrival ends both: the flag is cleared and "run" stops. Before the walk, the flag alone
        // kept "run" playing on a standing NPC.
        EXPECT_FALSE(elder->NavGate() || plays("run"));
    }
}

// A boss that is placed somewhere doesn't go on to where it was running.
TEST_F(Clips, PlacedActorsEndTheirWalk) {
    Show(Track("MoveToClip", 0, R"("ConfigID": 2003, "DstPos": {"node": "Gate"})") + "," +
             Track("SetPositoinClip", 0.3, R"("ConfigID": 2003, "DstPos": {"node": "Home"})") + "," + kGate +
             R"(, {"name": "Home", "pos": [2, 0, 9]})",
         2);
    EXPECT_EQ(chief->GetPosition(), Vec3(2, 0, 9));
    EXPECT_EQ(chief->curActorState(), AS_STAND);

    bool walks = false;
    Show(Track("SetPositoinClip", 0.3, R"("DstPos": {"node": "Gate"})") + "," + kGate);
    player->isRideAni = true;  // an order that an earlier clip gives now waits
    // While isRideAni is set the order returns false and so stays pending. If it outlived the
    // placement at 0.3, it would run once the flag is cleared and set walks to true.
    player->TakeOrder([&] { return walks = !player->isRideAni; });
    EXPECT_TRUE(player->HasOrder());
    Step(0.3);
    player->isRideAni = false;
    Step(0.2);
    EXPECT_FALSE(walks);
}

TEST_F(Clips, LogMissingObjectsAndGoOn) {
    // Seven errors are expected in total, and six of the texts are looked up below. One more or
    // one fewer means that a clip reports too often or not at all.
    ExpectErrors(7);
    Show(Track("SetPositoinClip", 0, R"("ConfigID": 77)") + "," + Track("MoveToClip", 0, R"("ConfigID": 2003)") +
         "," + Track("PlayAnimation", 0, R"("animationClip": {"asset": "Model/hero/run", "kind": "clip"})") + "," +
         kGate + "," + Track("TimeMachineClip", 0, R"("action": 3, "markerToJumpTo": "nowhere")") + "," +
         Track("SceneObjectMoveToClip", 0, R"("DstPos": {"node": "Monk"})") +
         R"(,{"name": "Monk", "components": [{"class": "ClipPlayer"}]},)" +
         Track("SceneObjectMoveToClip", 0, R"("AffectedObject": {"node": "Monk"}, "DstPos": {"node": "Monk"})") +
         "," + Track("Story.SetInStory", 0, R"("IsIn": true)"));
    // The first text says that the actor with the id 77 wasn't found. The quoted names are those
    // of the objects that carry the clips, and Track() names these after the class of the clip.
    for (const char* line :
         {"播放动画，找不到角色 cfgid:77", "MoveToClip on \"MoveToClip\": DstPos isn't set",
          "PlayAnimation on \"PlayAnimation\": target isn't set", "the track has no marker \"nowhere\"",
          "AffectedObject isn't set", "the ClipPlayer of Monk lists no clip \"run\""})
        EXPECT_TRUE(Logged(line)) << line;
    // The clip that sets this is the last one in the scene, so the failures before it didn't stop
    // the others. The id checked next shows that the cutscene is still the current one.
    EXPECT_TRUE(StoryMgr::Instance()->IsInStory);
    EXPECT_EQ(Scenes().CurID(), 1);
}

TEST_F(Clips, ActivateTheObjectForTheProfessionAndPlayAnimations) {
    PlayerData::Instance()->BaseAttr.SetProf(2);
    SceneObject* scene = Show(
        R"({"name": "One"}, {"name": "Two", "active": false},)" +
        Track("JobActivation", 0, R"("jobSceneObject1": {"node": "One"}, "jobSceneObject2": {"node": "Two"})") +
        "," +
        Track(
            "PlayAnimation", 0,
            R"("target": {"node": "One"}, "wrapMode": 1, "animationClip": {"asset": "Model/hero/run", "kind": "clip"})") +
        "," + Track("OpenWindow", 5));
    // For profession 2 the clip activates the second object and deactivates the first, so both
    // start in the opposite state.
    EXPECT_FALSE(scene->node()->Child("One")->Owner()->ActiveSelf());
    EXPECT_TRUE(scene->node()->Child("Two")->Owner()->Active());
    // The object was shipped without a ClipPlayer, so the animation clip has to add one, with
    // exactly one entry, looped because of wrapMode 1.
    auto* clips = scene->node()->Child("One")->Get<engine::ClipPlayer>();
    ASSERT_TRUE(clips);
    ASSERT_EQ(clips->Each().size(), 1u);
    EXPECT_EQ(clips->Each()[0]->wrap, engine::ClipWrap::Loop);
    Step(1);
    clips->StopAll();
    // Moves the playhead back by hand, so the next step passes the start of the clip again. The
    // player was stopped before, so anything playing afterwards would have been started a second
    // time.
    scene->Get<engine::Timeline>()->time = 0;
    Step(0.1);
    EXPECT_FALSE(clips->IsPlaying()) << "a repeated part doesn't play it again";
}

TEST_F(Clips, SuspendAutoFightAndQuestsOnRequest) {
    // With its default fields the clip suspends the automatic fight and lets quests be followed.
    // Setting both fields to false gives the reverse of both.
    const struct {
        const char* fields;
        bool fights, followsQuests;
    } kCases[] = {{"", false, true}, {R"("isAutoCombat": false, "isAutoTask": false)", true, false}};
    for (const auto& c : kCases) {
        Show(Track("AutoCombatAndTask", 0, c.fields), 0.2);
        EXPECT_EQ(CoreEntry::gAutoAIMgr()->IsSuspend(), !c.fights) << c.fields;
        EXPECT_EQ(ScriptGlobals().GetOr<bool>("followsQuests"), c.followsQuests) << c.fields;
    }
}

// ---- masks

TEST_F(Clips, RestoreCameraMasksOnlyWhenRequested) {
    const auto mask = [](double start, int value, bool back) {
        return Track("CameraCullingMask", start,
                     engine::Format(R"("isSceneCamera": true, "sceneCullingMask": {0}{1})", value,
                                    back ? R"(, "isEndReduction": true)" : ""));
    };
    const std::string end = "," + Track("TimelineDestroy", 0.5);
    // The starting mask is 9. A clip with isEndReduction gives back the mask it found, which
    // needn't be 9: in the fourth case the first clip leaves 1 for good, so the second restores 1.
    // In the third, both restore, so they must undo their changes in reverse order, 2 to 1 to 9.
    const struct {
        std::string tracks;
        std::uint32_t after;
    } kCases[] = {
        {mask(0, 1, true) + end, 9},
        {mask(0, 1, false) + end, 1},
        {mask(0, 1, true) + "," + mask(0.1, 2, true) + end, 9},
        {mask(0, 1, false) + "," + mask(0.1, 2, true) + end, 1},
        // The panel lets the playhead jump back to 0, so the mask is set twice.
        {mask(0, 1, true) + "," + Track("OpenDialog", 0.2, R"("windowName": "Ask", "action": 2)") + end, 9},
    };
    for (const auto& c : kCases) {
        camera->cullingMask = 9;
        Show(c.tracks, 0.3);
        EXPECT_NE(camera->cullingMask, 9u);
        // Only the last case shows this panel. Its jump leads back to 0, where the mask clip
        // starts again and finds its own value 1. It must keep the 9 from its first start, or the
        // mask would end as 1.
        if (PanelBase* ask = Panels().GetLoadedPanel("Ask"); ask && ask->IsShown()) {
            ask->GetEnvTable()
                .Get<std::shared_ptr<OpenDialogBehaviour>>("timeLineBehaviour")
                ->SetJumpToTargetFrame();
            Step(0.3);
        }
        Step(0.7);
        EXPECT_EQ(camera->cullingMask, c.after) << &c - kCases;
    }
}

// ---- panels

TEST_F(Clips, ACutsceneWaitsForThePanelsScript) {
    // The playhead repeats the part from 0.2 to 0.8 until the panel's script requests the jump to "out".
    SceneObject* scene =
        Show(R"({"name": "Talk", "components": [)" +
                 Clip("OpenDialog", 0.2,
                      R"("windowName": "Ask", "configID": 12, "action": 3, "markerToJumpTo": "out")") +
                 "," + Clip("OpenDialog", 1.4, R"("action": 1, "markerLabel": "other")") + "," +
                 Clip("OpenDialog", 2, R"("action": 4, "markerLabel": "out", "windowName": "Wait")") + "]}," +
                 R"({"name": "Round", "components": [)" +
                 Clip("TimeMachineClip", 0.2, R"("action": 1, "markerLabel": "again")") + "," +
                 Clip("TimeMachineClip", 0.8, R"("action": 3, "markerToJumpTo": "again")") + "]}," +
                 Track("TimelineDestroy", 2.4),
             5);
    auto* timeline = scene->Get<engine::Timeline>();
    // Five seconds have passed, yet the playhead is still below 0.9, because the clip at 0.8 sends
    // it back to the marker "again" at 0.2.
    EXPECT_LT(timeline->time, 0.9);
    // The panel's script received the configID of the clip.
    EXPECT_EQ(ScriptGlobals().GetOr<int>("asked"), 12);
    LuaMgr::DoString(
        "MainPanelMgr.Instance:GetPanel 'Ask':GetEnvTable().timeLineBehaviour:SetJumpToTargetFrame()");
    // Empties the record, so the last check sees only what is told from here on.
    TakeTold();
    while (timeline->time < 1) Step();
    // The loop above stops at the first time that isn't below 1. Being at 2 already means the
    // playhead went straight to "out" and neither ran through the part between nor stopped at
    // "other" at 1.4.
    EXPECT_NEAR(timeline->time, 2, 0.05);
    Step();
    EXPECT_TRUE(Panels().IsShow("Wait"));
    // Passes the end clip at 2.4, so the record also holds what the end of the cutscene tells.
    Step(0.5);
    EXPECT_EQ(TakeTold(), "stick on, end 1, called, ");
}

// A panel whose script fails, or that doesn't exist, can't request the jump, so the clip jumps at once.
TEST_F(Clips, ACutsceneGoesOnWithoutItsPanel) {
    // Replaces the function that hands the clip's data to the panel by one that raises an error.
    // "Nowhere" needs no such preparation, as there is no panel of that name.
    LuaMgr::DoString(R"(
        for _, panel in pairs {'Ask', 'Album'} do
            MainPanelMgr.Instance:GetPanel(panel):GetEnvTable().InitData = function() error('broken') end
        end)");
    ExpectErrors(2);
    for (const char* window : {"Ask", "Album", "Nowhere"}) {
        SceneObject* scene =
            Show(Track("OpenDialog", 0.1,
                       engine::Format(R"("windowName": "{0}", "action": 2, "timeToJumpTo": 3)", window)) +
                     "," + Track("TimeMachineClip", 0.2, R"("action": 2, "timeToJumpTo": 0.1)") + "," +
                     Track("OpenWindow", 5),
                 1);
        // The clip at 0.2 leads back to 0.1 and would hold the playhead there, so a time beyond 3
        // after one second can only come from the dialog's own jump.
        EXPECT_GT(scene->Get<engine::Timeline>()->time, 3) << window;
        EXPECT_FALSE(Panels().IsShow(window)) << window;  // it would show the words of somebody else
        EXPECT_TRUE(Panels().IsShow("UIMain")) << window;
    }
}

// Players of another profession don't see the panel, so the clip jumps at once, unless they see another panel at
// this time. That one makes the jump.
TEST_F(Clips, ACutsceneGoesOnWithoutAPanelForOthers) {
    PlayerData::Instance()->BaseAttr.SetProf(2);
    const auto talk = [](double start, const char* fields) {
        return Track("OpenDialog", start, engine::Format(R"("windowName": "Ask", {0})", fields)) + ",";
    };
    const char *of1 = R"("targetJob": 1, "action": 2, "timeToJumpTo": 3)",
               *of2 = R"("targetJob": 2, "action": 2, "timeToJumpTo": 3)",
               *ofAll = R"("action": 2, "timeToJumpTo": 3)", *marker = R"("action": 1, "markerLabel": "here")";
    // The player has profession 2, and the first dialog is for 1. The playhead waits only if a
    // dialog which the player sees and which can jump is on at the same time. A marker (action 1)
    // can't jump, and the dialog at 0.7 lies beyond the loop from 0.3 to 0.4, so neither holds the
    // player.
    const struct {
        std::string others;
        bool waits;
    } kCases[] = {{"", false},
                  {talk(0.2, of1), false},
                  {talk(0.2, of2), true},
                  {talk(0.2, ofAll), true},
                  {talk(0.2, marker), false},
                  {talk(0.7, of2), false}};
    for (const auto& c : kCases) {
        const SceneObject* scene =
            Show(talk(0.1, of1) + c.others + Track("TimeMachineClip", 0.4, R"("action": 2, "timeToJumpTo": 0.3)") +
                     "," + Track("OpenWindow", 5),
                 1);
        // A waiting playhead stays in the loop below 1, and one that jumped is at 3 or later, so 1
        // separates the two.
        EXPECT_EQ(scene->Get<engine::Timeline>()->time < 1, c.waits) << &c - kCases;
    }
}

// The player reads a line; the next one, or the one before, is for others. The track "Wait" repeats a part of each
// line. The first clip reaches into the second, which may also begin while the player still reads.
TEST_F(Clips, TheLineOfOthersDoesntHoldThePlayer) {
    PlayerData::Instance()->BaseAttr.SetProf(1);
    // Takes the end instead of the length, because these cases depend on how the clips overlap.
    // Each clip built here jumps to a time (action 2).
    const auto clip = [](const char* kind, double start, double end, double target, std::string fields = "") {
        return engine::Format(R"({"class": "{0}", "fields": {"start": {1}, "duration": {2}, "action": 2,
                                  "timeToJumpTo": {3}{4}}})",
                              kind, start, end - start, target, fields);
    };
    const auto line = [&](double start, double end, double target, int job) {
        return clip("OpenDialog", start, end, target,
                    engine::Format(R"(, "windowName": "Ask", "targetJob": {0})", job));
    };
    // The player has profession 1, so 0 stands for a line the player sees and 2 for one of others.
    // Held is the end of the loop in which the playhead has to wait: 0.9 during the first line,
    // 1.9 during the second.
    const struct {
        int first, second;  // professions
        double start, held;
    } kCases[] = {{0, 2, 1.5, 0.9}, {0, 2, 0.25, 0.9}, {2, 0, 1.5, 1.9}};
    for (const auto& c : kCases) {
        SCOPED_TRACE(&c - kCases);
        const SceneObject* scene = Show(
            engine::Format(
                R"({"name": "First", "components": [{0}]}, {"name": "Second", "components": [{1}]},
                   {"name": "Wait", "components": [{2}, {3}]}, {4})",
                line(0.1, 2, 1, c.first), line(c.start, 3, 4, c.second), clip("TimeMachineClip", 0.8, 0.9, 0.2),
                clip("TimeMachineClip", 1.8, 1.9, 1.6), Track("TimelineDestroy", 5)),
            3);
        const auto* timeline = scene->Get<engine::Timeline>();
        while (timeline->time < 0.75) Step();
        // One long frame leads from 0.75 to about 1.08, beyond the loop's end at 0.9 and the
        // line's target at 1. The loop has to catch the playhead all the same, since nobody has
        // requested the jump.
        Step(0.33, 0.33);  // passes the end of the loop and the target of the jump
        Step();
        EXPECT_LT(timeline->time, c.held);
        LuaMgr::DoString(
            "MainPanelMgr.Instance:GetPanel 'Ask':GetEnvTable().timeLineBehaviour:SetJumpToTargetFrame()");
        Step(0.8);
        // In the first case the jump leads to 1. Half a second later the line of others begins at
        // 1.5 and jumps to 4 at once, which the step of 0.8 covers. In the last case the jump
        // leads to 4 directly.
        EXPECT_GE(timeline->time, 4);
    }
}

// The panels of two professions are shown at the same time, and both lead to the same place, which their clips
// reach.
TEST_F(Clips, OnlyThePanelThatThePlayerSeesJumps) {
    PlayerData::Instance()->BaseAttr.SetProf(2);
    const auto talk = [](int job) {
        return Track(
            "OpenDialog", 0.1,
            engine::Format(R"("windowName": "Ask", "targetJob": {0}, "action": 2, "timeToJumpTo": 0.4)", job));
    };
    const SceneObject* scene = Show(talk(1) + "," + talk(2) + "," + Track("OpenWindow", 5), 0.2);
    LuaMgr::DoString(
        "MainPanelMgr.Instance:GetPanel 'Ask':GetEnvTable().timeLineBehaviour:SetJumpToTargetFrame()");
    Step(0.1);
    // This is the target 0.4 plus 0.08 of the step of 0.1. If the clip of the other profession
    // jumped as well, the playhead would be set back to 0.4 and end lower.
    EXPECT_NEAR(scene->Get<engine::Timeline>()->time, 0.48, 0.001);
}

// Without the panel's jump, the loop would move the playhead back in the same frame.
TEST_F(Clips, APanelsJumpTakesPrecedenceOverALoop) {
    SceneObject* scene = Show(Track("OpenDialog", 0.1, R"("windowName": "Ask", "action": 2, "timeToJumpTo": 3)") +
                                  "," + Track("TimeMachineClip", 0.2, R"("action": 2, "timeToJumpTo": 0.3)") +
                                  "," + Track("OpenWindow", 5),
                              1);
    auto* timeline = scene->Get<engine::Timeline>();
    // The target is held as a float, so the playhead has the value of 0.3f, which differs from the
    // double 0.3 by more than this comparison tolerates.
    EXPECT_DOUBLE_EQ(timeline->time, 0.3f);
    LuaMgr::DoString(
        "MainPanelMgr.Instance:GetPanel 'Ask':GetEnvTable().timeLineBehaviour.isExecutedJumpFlag = true");
    Step();
    // Exactly 3 after a single step: the jump was made, the loop didn't pull the playhead back to
    // 0.3, and the frame's time wasn't added.
    EXPECT_EQ(timeline->time, 3);
}

TEST_F(Clips, PanelsOpenForTheirProfessionAndClose) {
    PlayerData::Instance()->BaseAttr.SetProf(2);
    // Both dialogs start at 0 and differ in their profession, so only "Wait" may open for a player
    // of profession 2. OpenWindow reads its panel from WindowName, CloseWindow from WondowName.
    Show(Track("OpenDialog", 0, R"("windowName": "Ask", "targetJob": 1)") + "," +
         Track("OpenDialog", 0, R"("windowName": "Wait", "targetJob": 2)") + "," +
         Track("OpenWindow", 0.2, R"("WindowName": "Album")") + "," +
         Track("CloseWindow", 0.4, R"("WondowName": "Album")"));
    EXPECT_FALSE(Panels().IsShow("Ask"));
    EXPECT_TRUE(Panels().IsShow("Wait"));
    Step(0.2);
    EXPECT_TRUE(Panels().IsShow("Album"));
    Step(0.2);
    EXPECT_FALSE(Panels().IsShow("Album"));
    EXPECT_TRUE(Panels().IsShow("UIMain"));
    // Opens and closes the other panel in a cutscene of its own, which shows that closing gives
    // the main panel back here too.
    Show(Track("OpenWindow", 0, R"("WindowName": "Wait")") + "," +
         Track("CloseWindow", 0.2, R"("WondowName": "Wait")"));
    EXPECT_TRUE(Panels().IsShow("Wait"));
    Step(0.2);
    EXPECT_FALSE(Panels().IsShow("Wait"));
    EXPECT_TRUE(Panels().IsShow("UIMain"));
}

TEST_F(Clips, TheBannerOfAChapterAppearsAndGivesTheScreenBack) {
    for (const char* clip : {"zhangjiekaiqi", "zhangjiekaiqi_1"}) ShipClip(clip, 1, false);
    auto* banner = engine::NewObject("banner");
    auto* clips = banner->Add<engine::ClipPlayer>();
    for (const char* clip : {"zhangjiekaiqi", "zhangjiekaiqi_1"})
        clips->Add(CoreEntry::gResLoader()->Load<engine::Clip>(engine::Format("Model/hero/{0}", clip)), clip);
    auto* chapter = banner->Add<VRN_ChapterComponent>();
    // Another panel covers the main one first, so that the click at the end has something to close
    // and the return of "UIMain" proves something.
    Panels().ShowPanel("Album");
    chapter->ShowOpenAnimation();
    EXPECT_TRUE(clips->IsPlaying("zhangjiekaiqi"));
    chapter->ShowCloseAnimation();
    EXPECT_TRUE(clips->IsPlaying("zhangjiekaiqi_1"));
    chapter->CloseClick();
    EXPECT_TRUE(Panels().IsShow("UIMain"));
    EXPECT_FALSE(Panels().IsShow("Album"));
}

// ---- sequences

class Sequences : public Clips {
protected:
    // Makes a new instance under the same scene name and returns its timeline without starting it.
    // The caller calls Play() or leaves the start to a trigger. The second text adds components to
    // the object that carries the timeline.
    engine::Timeline* Sequence(const std::string& events, const std::string& components = {}) {
        ShipScene("sequence", events, components);
        return ResLoader::Make("scene/sequence")->Get<engine::Timeline>();
    }
    // Searches below the chief only, so an effect attached to the player isn't found. Returns null
    // when there is none, which the tests use to check removal.
    SceneObject* Effect() const {
        auto* glow = chief->node()->DeepFindChild("glow(Clone)");
        return glow ? glow->Owner() : nullptr;
    }
};

TEST_F(Sequences, EffectsStayUntilACutsceneEnds) {
    // The shipped effect is inactive, off its origin and three times as large, so the checks below
    // show that attaching activates it and resets its local place and scale.
    ShipFile("fx/glow.sceneobject", R"({"name": "glow", "pos": [1, 1, 1], "scale": [3, 3, 3], "active": false})");
    const auto add = [](int actor, const char* path, const char* place) {
        return Track(
            "StoryAddActorEffect", 0,
            engine::Format(R"("ConfigId": {0}, "EffectPath": "{1}", "AttachPath": "{2}")", actor, path, place));
    };
    Sequence(add(2003, "fx/glow", "E_top") + "," + Track("StoryEnableJoyStick", 0, R"("IsEnable": false)"))
        ->Play();
    Step(0.1);
    const engine::Ref<SceneObject> first = Effect();
    ASSERT_TRUE(first && first->Active());
    EXPECT_EQ(first->node()->Parent()->Name(), "E_top");
    EXPECT_EQ(first->node()->localPosition(), Vec3(0));
    EXPECT_EQ(first->node()->localScale(), Vec3(1));
    // An unknown attach path isn't an error for an actor that exists: the effect goes to the
    // actor's root. The new effect also replaces the first, whose reference turns false.
    Sequence(add(2003, "fx/glow", "nowhere"))->Play();
    Step(0.1);
    EXPECT_FALSE(first);
    EXPECT_EQ(Effect()->node()->Parent(), chief->node());
    Sequence(Track("StoryAddActorEffect", 0, R"("EffectPath": "fx/glow")"))->Play();
    Step(0.1);
    EXPECT_TRUE(player->node()->DeepFindChild("glow(Clone)")) << "without an id, the player gets it";
    Fire(GE_CC_StoryEnd, 1);
    Step();
    // Searches all objects, so the effects of both the chief and the player have to be gone.
    EXPECT_FALSE(engine::Find("glow(Clone)"));

    Sequence(add(2003, "fx/glow", "") + "," + Track("StoryRemoveActorEffect", 0.2, R"("ConfigId": 2003)"))->Play();
    Step(0.1);
    EXPECT_TRUE(Effect());
    Step(0.2);
    EXPECT_FALSE(Effect());

    Sequence(add(2003, "fx/glow", ""))->Play();
    Step(0.1);
    // Another actor takes over the model of the removed one. The effect must not stay on it, or
    // the new actor would wear it.
    chief = NextOn(*chief);
    Step();
    EXPECT_FALSE(Effect());
    // The new actor needs the id so that the clip finds it and fails over the missing effect file,
    // not over a missing actor. No actor has the id 77, so the second clip has nowhere to attach
    // its effect.
    chief->m_ConfigID = 2003;
    ExpectErrors(2);
    Sequence(add(2003, "fx/lost", "") + "," + add(77, "fx/glow", "E_top"))->Play();
    Step(0.1);
    EXPECT_TRUE(Logged("Effect resource is invalid, path:fx/lost"));
    EXPECT_TRUE(Logged("Effect parent can't find attach path:E_top"));
    EXPECT_FALSE(engine::Find("glow(Clone)"));
}

TEST_F(Sequences, FiguresPlayTheirClipAtTheGivenSpeed) {
    auto* sequence = Sequence(
        R"({"name": "Monk", "components": [{"class": "ClipPlayer", "fields": {"clips": [
            {"asset": "Model/hero/run", "kind": "clip"}]}}]},)" +
        Track("StorySceneObjectPlayAnimEvent", 0, R"("AffectedObject": {"node": "Monk"}, "playbackSpeed": 0.5,
                                                     "animationClip": {"asset": "Model/hero/run", "kind": "clip"})"));
    sequence->Play();
    // At half speed the clip of one second takes two, so it still plays at 1.8 and has ended at
    // 2.2.
    Step(1.8);  // the clip is one second long
    const auto* monk = sequence->node()->Child("Monk")->Get<engine::ClipPlayer>();
    EXPECT_TRUE(monk->IsPlaying("run"));
    Step(0.4);
    EXPECT_FALSE(monk->IsPlaying("run"));
}

TEST_F(Sequences, AnActorStandsStillOnArrival) {
    const std::string events =
        Track("StoryMoveTo", 0, R"("ConfigID": 2003, "DstPos": {"node": "Gate"})") + "," + kGate;
    Sequence(events)->Play();
    Step(0.1);
    EXPECT_NE(chief->curActorState(), AS_STORY_STAND);
    Step(2);
    EXPECT_EQ(chief->curActorState(), AS_STORY_STAND);
    EXPECT_TRUE(Logged("starts walking") && Logged("has arrived"));

    // The server sends it past this place, to another one.
    chief->SetPosition({5, 0, 5});
    Sequence(events)->Play();
    Step(0.1);
    // The new target lies behind the gate on the same line, so the chief passes x = 8 on its way
    // to 12. Passing isn't arriving: it ends in the ordinary standing state, not in the story's.
    chief->Get<ServerPlayerMove>()->OnMonsterMoveTo({12, 5});
    Step(3);
    EXPECT_EQ(chief->GetPosition(), Vec3(12, 0, 5));
    EXPECT_EQ(chief->curActorState(), AS_STAND);

    // An actor that was removed doesn't arrive, even when another one gets its model and stands there.
    chief->SetPosition({0, 0, 0});
    Sequence(events)->Play();
    Step(0.1);
    // The next actor gets the model right at the gate. A check by model or position alone would
    // take this for the arrival of the one that was sent there.
    chief = NextOn(*chief, {8, 0, 5});
    Step(0.1);
    EXPECT_NE(chief->curActorState(), AS_STORY_STAND);
}

TEST_F(Sequences, PlaceActors) {
    Sequence(Track("StorySetPositoin", 0, R"("ConfigID": 2003, "DstPos": {"node": "Gate"})") + "," + kGate)
        ->Play();
    Step(0.1);
    EXPECT_EQ(chief->GetPosition(), Vec3(8, 0, 5));
}

TEST_F(Sequences, CountedSequencesPlayOncePerAccount) {
    // Has no play counter, so it shows that the event arrives each time, while the other sequence
    // stops at one play.
    auto* always = Sequence(Track("StoryBossName", 0));
    auto* once =
        Sequence(Track("StoryBossName", 0), R"({"class": "StoryTriggerOnBossBorn"}, {"class": "StoryPlayCountSave",
                                                        "fields": {"StoryName": "chief"}})");
    always->object()->Add<StoryTriggerOnBossBorn>();
    // This doesn't fit into 32 bits, whose largest value is 4294967295, so the key below is right
    // only if the id is stored and printed in full.
    RoleMgr::Instance()->GUID = 5000000000;
    StoryTriggerOnBossBorn::CheckRegister();
    // Registering again must do no harm: one event still counts as one play, as the saved 1 shows.
    StoryTriggerOnBossBorn::CheckRegister();
    // Fires the event, notes which of the two play, and stops both, so the next call reports only
    // what its own event started.
    const auto appears = [&] {
        Fire(GE_FuBen_BossRefresh);
        const std::string plays = engine::Format("{0} {1}", always->IsPlaying(), once->IsPlaying());
        always->Stop();
        once->Stop();
        return plays;
    };
    EXPECT_EQ(appears(), "True True");
    EXPECT_EQ(engine::Prefs::GetInt("5000000000-StoryPlayCount-chief", 0), 1);
    EXPECT_EQ(appears(), "True False");
    // The count belongs to the account, so another one sees the sequence again.
    RoleMgr::Instance()->GUID = 6;
    EXPECT_EQ(appears(), "True True");
    engine::DestroyNow(always->object());
    // No check follows: the event just has to pass without reaching the trigger of the destroyed
    // object.
    Fire(GE_FuBen_BossRefresh);
}

TEST(Story, ArrivalToleratesDifferencesInHeight) {
    // Height and ground distance have separate limits, about 1 and 0.1. The last case shows that
    // the ground distance isn't taken for each axis: 0.08 on both gives the root of 0.0128, about
    // 0.113, which is too far.
    const struct {
        Vec3 at;
        bool arrived;
    } kCases[] = {
        {{0.09f, 0, 0}, true}, {{0, 0.99f, 0.09f}, true}, {{0, 1.01f, 0}, false}, {{0.08f, 0, 0.08f}, false}};
    for (const auto& c : kCases) EXPECT_EQ(StoryMgr::IsMoveTo(Vec3(0), c.at), c.arrived);
}

}  // namespace
