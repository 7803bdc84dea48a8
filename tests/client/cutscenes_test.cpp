// Cutscenes and sequences in the running game.
#include "assets/resource_loader.h"
#include "client/play.h"
#include "combat/skill_cast_mgr.h"
#include "core/module_mgr.h"
#include "core/ui_tips.h"
#include "cutscene/plot_ani_mgr.h"
#include "engine/show/timeline.h"
#include "features/growth/ride_data.h"
#include "messages/growth.h"
#include "messages/quests.h"
#include "navigation/paths/auto_path_find_mgr.h"
#include "ui/panels/panel_mgr.h"

namespace {

// The sample player rests, and owns a mount.
struct Stories : Play {
    void SetUp() override {
        Play::SetUp();
        // Plays when the player enters the second map. The player bows, and is still bowing at the end.
        Ship("Arrival", R"({"name": "Bow", "components": [{"class": "FindActorPlayAnimClip", "fields": {
                            "start": 0.2, "AnimName": "hit001", "IsLoop": true}}]},
                        {"name": "End", "components": [{"class": "TimelineDestroy", "fields": {"start": 2}}]})");
        Ship("Short",
             R"({"name": "End", "components": [{"class": "TimelineDestroy", "fields": {"start": 0.5}}]})");
        Ship("Away", R"({"name": "There", "pos": [69, 0, 66]}, {"name": "Dancer", "components": [
                         {"class": "MoveToClip", "fields": {"ConfigID": 3005, "DstPos": {"node": "There"}}}]},
                        {"name": "End", "components": [{"class": "TimelineDestroy", "fields": {"start": 12}}]})");
        Ship("Gate", R"({"name": "There", "pos": [24, 0, 44]}, {"name": "Player", "components": [
                         {"class": "SetPositoinClip", "fields": {"start": 0.2, "DstPos": {"node": "There"}}}]},
                        {"name": "End", "components": [{"class": "TimelineDestroy", "fields": {"start": 1}}]})");
        Ship("Passage", R"({"name": "Behind", "pos": [92, 0, 47]}, {"name": "In", "pos": [92, 0, 41]},
                        {"name": "There", "components": [
                            {"class": "MoveToClip", "fields": {"DstPos": {"node": "Behind"}}}]},
                        {"name": "Back", "components": [
                            {"class": "MoveToClip", "fields": {"start": 4, "DstPos": {"node": "In"}}}]},
                        {"name": "End", "components": [{"class": "TimelineDestroy", "fields": {"start": 7}}]})");
        Ship("Past", R"({"name": "Behind", "pos": [92, 0, 47]},
                        {"name": "There", "components": [
                            {"class": "MoveToClip", "fields": {"DstPos": {"node": "Behind"}}}]},
                        {"name": "End", "components": [{"class": "TimelineDestroy", "fields": {"start": 5}}]})");
        // Lets the player walk, and waits for ever.
        Ship("Free",
             R"({"name": "Stick", "components": [{"class": "EnableJoyStickClip", "fields": {"IsEnable": true}}]},
                        {"name": "Wait", "components": [
                            {"class": "TimeMachineClip", "fields": {"start": 1, "action": 1, "markerLabel": "again"}},
                            {"class": "TimeMachineClip", "fields": {
                                "start": 1.8, "duration": 0.1, "action": 3, "markerToJumpTo": "again"}}]})");
        Ship("Tour", R"({"name": "There", "pos": [69, 0, 66]}, {"name": "Dancer", "components": [
                         {"class": "StoryMoveTo", "fields": {"ConfigID": 3005, "DstPos": {"node": "There"}}}]})");
        Ship("Bow", R"({"name": "Bow", "components": [{"class": "StoryPlayAnim", "fields": {
                        "AnimName": "hit001"}}]})");
        Ship("Speech", R"({"name": "Words", "components": [{"class": "OpenDialog", "fields": {
                            "start": 0, "duration": 9, "windowName": "UIStoryTalk", "configID": 9, "action": 2,
                            "timeToJumpTo": 9}}]},
                        {"name": "End", "components": [{"class": "TimelineDestroy", "fields": {"start": 9}}]})");
        Replace(
            "Lua/Config/t_animation.lua", "return {\n",
            "return {\n[9] = Scene(9, \"Arrival\", \"Arrival\", {sceneid = 1002, scene = 1, time = 2}),\n"
            "[10] = Scene(10, \"Speech\", \"Speech\", {questid = 3, quest = 1, time = 1}),\n"
            "[94] = Scene(94, \"Wolf\", \"Short\", {sceneid = 1002, monsterid = 2001, monster = 1, time = 2}),\n"
            "[95] = Scene(95, \"Entrance\", \"Short\", {sceneid = 1002, scene = 2, positionid = 2, time = 2}),\n"
            "[90] = Scene(90, \"Away\", \"Away\", {time = 2}),\n"
            "[91] = Scene(91, \"Gate\", \"Gate\", {time = 2}),\n"
            "[92] = Scene(92, \"Passage\", \"Passage\", {time = 2}),\n"
            "[93] = Scene(93, \"Past\", \"Past\", {time = 2}),\n"
            "[96] = Scene(96, \"Free\", \"Free\", {time = 2}),\n");
        Replace("Lua/Config/t_position.lua", "return {\n", "return {\n[2] = {id = 2, pos = \"1002,10,50,5\"},\n");
        Replace("Lua/Config/t_storytalk.lua", "return {\n",
                "return {\n[9] = {npc = 0, words = \"I will help\"},\n");
        engine::Assets::SetFolder(folder / "resources");  // finds the new files
        Rest();
    }
    void Ship(const char* name, const std::string& tracks) {
        ASSERT_TRUE(engine::WriteFileAtomically(
            folder / "resources/Scene/Story" / (std::string(name) + ".sceneobject"),
            R"({"components": [{"class": "Timeline"}], "children": [)" + tracks + "]}"));
    }
    void Mount() {
        world.With([id = Me().id](sample::GameWorld& w) { w.players.at(id).level = 30; });
        MsgData_sRideInfo info;
        info.Stage = info.RideID = 1;
        Tell(info);
        ASSERT_TRUE(Until([] { return PlayerData::Instance()->RideData().RideID == 1; }, 5));
        PlayerData::Instance()->RideData().SendChangeRideStateRequest(1);
        ASSERT_TRUE(Until([] { return Player()->IsRiding(); }, 5));
        Wait(2);  // until the player has mounted
    }
};

TEST_F(Stories, ARiderWhoArrivesInOneBowsOnFoot) {
    Mount();
    Send(kRidge);
    ASSERT_TRUE(Until([&] { return PlotAniMgr::Instance()->CurID() == 9 && IsInMap(kRidge); }, 30)) << Lines();
    Wait(0.5);
    EXPECT_EQ(Player()->curActorState(), AS_STORY_PLAY_ANIM_LOOP);
    EXPECT_FALSE(Player()->IsRiding());
    EXPECT_EQ(Me().mount, 0);
    ASSERT_TRUE(Until([] { return PlotAniMgr::Instance()->CurID() == 0; }, 5));
    Wait(0.5);
    EXPECT_EQ(Player()->curActorState(), AS_STAND);
    EXPECT_FALSE(Player()->IsRiding());
}

// The map's own cutscene, that of the wolves in sight and that of the entrance play one after another.
TEST_F(Stories, AJourneyWaitsForTheCutscenesOfTheNextMap) {
    world.With([id = Me().id](sample::GameWorld& w) { w.PutAt(w.objects.at(id), {84, 40}); });
    Wait(1);
    const engine::Vec3 goal(16, 0, 50);
    CoreEntry::gAutoPathFindMgr()->AutoMoveToPos(goal, kRidge, nullptr, nullptr, 1.5f, false);
    ASSERT_TRUE(Until([&] { return PlotAniMgr::Instance()->CurID() == 9 && IsInMap(kRidge); }, 30)) << Lines();
    Wait(1);
    EXPECT_EQ(Player()->curActorState(), AS_STORY_PLAY_ANIM_LOOP);
    std::vector<int> played{9};
    const engine::Vec3 entrance = Player()->GetPosition();
    const auto isOver = [&] {
        const int id = PlotAniMgr::Instance()->CurID();
        if (id && id != played.back()) played.push_back(id);
        return !id;
    };
    EXPECT_TRUE(Until(isOver, 10));
    EXPECT_EQ(played, (std::vector{9, 94, 95}));
    EXPECT_EQ(Player()->GetPosition(), entrance);
    EXPECT_TRUE(Until([&] { return engine::Distance(Player()->GetPosition(), goal) < 2; }, 10));
}

// As when a dungeon begins anew.
TEST_F(Stories, TheCutsceneOfAnEntrancePlaysOnEachArrival) {
    for (int visit = 0; visit < 2; ++visit) {
        Send(kRidge);
        EXPECT_TRUE(Until([] { return PlotAniMgr::Instance()->CurID() == 95; }, 20)) << visit;
        EXPECT_TRUE(Until([] { return PlotAniMgr::Instance()->IsIdle(); }, 5));
    }
}

TEST_F(Stories, APortalTakesThePlayerOnlyAfterTheEnd) {
    world.With([id = Me().id](sample::GameWorld& w) { w.PutAt(w.objects.at(id), {92, 34}); });
    Wait(1);
    PlotAniMgr::PlayCutScene(92, {});
    Wait(3.5);
    EXPECT_GT(Body().at.y, 46);
    ASSERT_TRUE(Until([] { return PlotAniMgr::Instance()->CurID() == 0; }, 5));
    EXPECT_TRUE(IsInMap(kQingyun));
    EXPECT_TRUE(Until([&] { return IsInMap(kRidge); }, 10)) << Lines();
}

// Otherwise the cutscene of the arrival would send the player back again and again.
TEST_F(Stories, APlayerWhoArrivedInAPortalStaysWhenOneLeadsOutAndBack) {
    world.With([id = Me().id](sample::GameWorld& w) { w.PutAt(w.objects.at(id), {92, 41}); });
    Wait(1);
    PlotAniMgr::PlayCutScene(92, {});
    Wait(3.5);
    EXPECT_GT(Body().at.y, 46);
    ASSERT_TRUE(Until([] { return PlotAniMgr::Instance()->CurID() == 0; }, 5));
    Wait(2);
    ASSERT_TRUE(IsInMap(kQingyun)) << Lines();
    Player()->MoveToPos({92, 0, 47}, true);
    Wait(2);
    Player()->MoveToPos({92, 0, 41}, true);
    EXPECT_TRUE(Until([&] { return IsInMap(kRidge); }, 10)) << Lines();
}

TEST_F(Stories, APlayerWhoMayWalkCanUseAPortal) {
    world.With([id = Me().id](sample::GameWorld& w) { w.PutAt(w.objects.at(id), {92, 34}); });
    Wait(1);
    PlotAniMgr::PlayCutScene(96, {});
    Wait(1);
    Player()->MoveToPos({92, 0, 41}, true);
    EXPECT_TRUE(Until([&] { return IsInMap(kRidge); }, 10)) << Lines();
    EXPECT_EQ(PlotAniMgr::Instance()->CurID(), 9) << "the cutscene of the next map";
}

// The portal must notice in time that the player only passes through.
TEST_F(Stories, APlayerWhoBowsInAPortalOnTheWayStaysOnTheMap) {
    for (const double later : {0.0, 0.1}) {
        world.With([id = Me().id](sample::GameWorld& w) { w.PutAt(w.objects.at(id), {92, 30}); });
        Wait(1);
        CoreEntry::gAutoPathFindMgr()->AutoMoveToPos({92, 0, 50}, kQingyun, nullptr, nullptr, 1.5f, false);
        ASSERT_TRUE(Until([] { return Player()->GetPosition().z > 37.3f; }, 5, 0.02));
        Wait(later);
        PlotAniMgr::PlayCutScene(9, {});
        Wait(5);
        ASSERT_TRUE(IsInMap(kQingyun)) << later;
    }
}

TEST_F(Stories, APlayerWhoSkipsOneIsLedPastAPortal) {
    constexpr int kCharge = 10301;
    for (const bool casts : {false, true}) {  // the walk begins after the cast
        world.With([id = Me().id](sample::GameWorld& w) { w.PutAt(w.objects.at(id), {92, 34}); });
        Wait(1);
        if (casts) VRN_ModuleMgr::MM()->GSkillCastMgr->CastSkill(kCharge);
        PlotAniMgr::PlayCutScene(93, {});
        Wait(0.2);
        PlotAniMgr::Instance()->SkipCutScene();
        Wait(3);
        ASSERT_TRUE(IsInMap(kQingyun) && Body().at.y > 46) << Lines();
    }
}

TEST_F(Stories, TheServerKnowsWhereACutsceneHasPutThePlayer) {
    constexpr int kCharge = 10301;
    Mount();
    const std::function<void()> kBefore[] = {[&] { Wait(3); }, [&] { Wait(0.3); },
                                             [&] {  // the dash is still going on when the player is put there
                                                 Wait(3);
                                                 VRN_ModuleMgr::MM()->GSkillCastMgr->CastSkill(kCharge);
                                             }};
    for (const auto& before : kBefore) {
        SCOPED_TRACE(&before - kBefore);
        Player()->MoveToPos({16, 0, 40}, true);
        before();
        PlotAniMgr::PlayCutScene(91, {});
        Wait(3);
        const engine::Vec3 seen = Player()->GetPosition();
        for (const engine::Vec2& at : {engine::Vec2(seen.x, seen.z), Body().at})
            EXPECT_LT(glm::distance(at, engine::Vec2(24, 44)), 0.1f) << at.x << " " << at.y;
        EXPECT_EQ(Me().mount, 0);
        EXPECT_FALSE(Player()->IsRiding());
    }
}

TEST_F(Stories, ThePlayerAnswersAQuestThatWasOfferedDuringALoad) {
    const auto runs = [](int id) { return [id] { return PlotAniMgr::Instance()->CurID() == id; }; };
    Send(kRidge);
    ASSERT_TRUE(Until([] { return MapMgr::Instance()->IsLoading; }, 5));
    MsgData_sQueryAdd offer;
    offer.id = 3;
    Tell(offer);
    ASSERT_TRUE(Until(runs(9), 30)) << Lines();  // the map's own cutscene
    ASSERT_TRUE(Until(runs(10), 5));
    EXPECT_TRUE(IsInMap(kRidge));
    Wait(0.5);
    const PanelBase* talk = MainPanelMgr::Instance()->GetLoadedPanel("UIStoryTalk");
    ASSERT_TRUE(talk && talk->IsShown());
    EXPECT_EQ(talk->node()->DeepFindChild("Name")->Get<engine::Text>()->text, Own().Name);
    ASSERT_TRUE(Until(runs(0), 5));
    EXPECT_FALSE(talk->IsShown());
}

TEST_F(Stories, TheirLinesAndTipsWaitForTheEndOfAPhoneCall) {
    const auto seen = [] {
        MainPanelMgr& panels = *MainPanelMgr::Instance();
        return int(panels.IsShow("UIStoryTalk")) + int(panels.IsShow("UIHint"));
    };
    MsgData_sQueryAdd offer;
    offer.id = 3;
    Tell(offer);
    ASSERT_TRUE(Until([&] { return seen() == 1; }, 5)) << Lines();
    UITips::ShowTips("Somebody calls");
    engine::SetPaused(true);
    Wait(20);
    engine::SetPaused(false);
    Wait(1.5);
    EXPECT_EQ(seen(), 2);
    Wait(2);
    EXPECT_EQ(seen(), 0);
}

TEST_F(Stories, TheServerKnowsThatARiderDismountsForAGesture) {
    Mount();
    ResLoader::Make("Scene/Story/Bow")->Get<engine::Timeline>()->Play();
    Wait(1);
    EXPECT_FALSE(Player()->IsRiding());
    EXPECT_EQ(Me().mount, 0);
    EXPECT_EQ(PlayerData::Instance()->RideData().RideState, 0);
}

// The server sends the fairground's dancer to and fro.
TEST_F(Stories, ACutsceneOrSequenceLeadsAnNpcAlone) {
    constexpr int kFairground = 1005, kDancer = 3005;
    world.With([id = Me().id](sample::GameWorld& w) { w.Send(w.players.at(id), kFairground, {69, 52}); });
    const auto dancer = [] { return CoreEntry::gActorMgr()->GetActorByConfigID(kDancer); };
    const auto isAt = [&](engine::Vec2 place) {
        const engine::Vec3 at = dancer()->GetPosition();
        return glm::distance(engine::Vec2(at.x, at.z), place) < 1;
    };
    const auto server = [&] {
        return world.With([id = dancer()->serverID](sample::GameWorld& w) { return w.objects.at(id); });
    };
    const auto isOnItsWay = [&] { return IsInMap(kFairground) && dancer() && std::abs(server().at.x - 69) < 2; };
    constexpr engine::Vec2 kThere{69, 66};

    ASSERT_TRUE(Until(isOnItsWay, 60)) << Lines();
    PlotAniMgr::PlayCutScene(90, {});
    EXPECT_TRUE(Until([&] { return isAt(kThere); }, 3));
    EXPECT_FALSE(Until([&] { return !isAt(kThere); }, 8));  // the server has sent it back meanwhile
    EXPECT_TRUE(Until([&] { return isAt(server().at); }, 15));

    ASSERT_TRUE(Until(isOnItsWay, 20));
    ResLoader::Make("Scene/Story/Tour")->Get<engine::Timeline>()->Play();
    EXPECT_TRUE(Until([&] { return isAt(kThere); }, 3));
    EXPECT_TRUE(Until([&] { return Told("has arrived"); }, 1));
    EXPECT_TRUE(Until([&] { return isAt(server().at); }, 15));

    // After the skip, the server puts it elsewhere: first while it still walks, then before it follows an order
    // that has waited for the end.
    for (const double seconds : {0.5, 8.0}) {
        constexpr engine::Vec2 kElsewhere{69, 50};
        ASSERT_TRUE(Until(isOnItsWay, 30));
        PlotAniMgr::PlayCutScene(90, {});
        Wait(seconds);
        PlotAniMgr::Instance()->SkipCutScene();
        world.With([&, id = dancer()->serverID](sample::GameWorld& w) { w.PutAt(w.objects.at(id), kElsewhere); });
        Wait(1);
        EXPECT_TRUE(isAt(kElsewhere)) << seconds;
    }
}

// The player has just killed a monster with it, for example.
TEST_F(Stories, APlayerBowsAfterALongSkill) {
    constexpr int kWhirlwind = 10201;
    for (const bool skips : {false, true}) {
        VRN_ModuleMgr::MM()->GSkillCastMgr->CastSkill(kWhirlwind);
        Wait(0.1);
        ASSERT_TRUE(Player()->IsInEndure());
        PlotAniMgr::PlayCutScene(9, {});
        Wait(0.5);
        EXPECT_EQ(Player()->curActorState(), AS_ATTACK);
        if (skips) PlotAniMgr::Instance()->SkipCutScene();
        Wait(1);
        EXPECT_EQ(Player()->curActorState() == AS_STORY_PLAY_ANIM_LOOP, !skips);
        Wait(10);  // until the player can cast the skill again
    }
}

}  // namespace
