/*
 * Drives the player's input from end to end: simulated touches, keys and game events go in, frames
 * run, and the tests read the player's state, the visible parts of the interface, counted events
 * and the tips that a Lua stub collects. The joystick's geometry is checked first, without a
 * scene. The later fixtures build on one that sets up a player, a camera and a canvas. Touch
 * positions are pixels of a 1920 by 1080 screen unless a test changes its size. Event counts and
 * tips pile up until they are read, so a leftover from one step changes a later expectation.
 */
#include "activities/arena/arena_mgr.h"
#include "activities/quests/task_mgr.h"
#include "actor/actor_object_mgr.h"
#include "actor/kinds/npc_object.h"
#include "actor/kinds/other_player.h"
#include "actor/kinds/pet_object.h"
#include "actor/role_data.h"
#include "actor/states/actor_state.h"
#include "assets/resource_loader.h"
#include "combat/combat_records.h"
#include "combat/skill_cast_mgr.h"
#include "combat/skill_data.h"
#include "combat/skill_mgr.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/interface/canvas.h"
#include "engine/interface/input.h"
#include "engine/objects/class.h"
#include "engine/show/renderer.h"
#include "features/growth/tranform_mgr.h"
#include "kit/map_actors.h"
#include "messages/quests.h"
#include "messages/scene.h"
#include "messages/skills.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "navigation/paths/cross_scene_path_finder.h"
#include "ui/panels/panel_mgr.h"
#include "view/camera/obstacle_fader.h"
#include "view/controls/camera_control.h"
#include "view/controls/game_pad_mgr.h"
#include "view/controls/game_pad_panel.h"
#include "view/controls/skill_bar.h"
#include "view/controls/touch_mgr.h"
#include "world/actor_loader.h"
#include "world/entity_mgr.h"
#include "world/things/collection_object.h"
#include "world/things/status_object.h"

namespace {

using engine::SceneObject;
using engine::TouchPhase;
using engine::Vec2;
using engine::Vec3;

// Compares by distance, because the values come out of float arithmetic. The first argument is
// expanded three times, but the two in the message are evaluated on a failure alone, so a call
// with side effects such as turn(...) runs once while the check holds.
#define EXPECT_AT(a, b) EXPECT_LT(glm::distance(a, b), 0.01f) << a.x << " " << a.y

// ---- the joystick's geometry, in pixels

class Sticks : public Client {
protected:
    // The order matters: FitScreen derives the stick's sizes from the screen's size, so it has to
    // run after the size is set, and again after a change.
    void SetScreen(int width, int height) {
        engine::Device().SetScreenSize(width, height);
        stick.FitScreen();
    }
    Joystick stick;
    const ScreenInstance& screen = *ScreenInstance::Instance();
};

// A wide screen keeps a height of 640 units: 1080 / 640 = 1.6875 pixels per unit, and 1920 /
// 1.6875 = 1137.78 units of width. The narrower screen keeps a width of 1136 instead, which gives
// 1136 * 768 / 1024 = 852 units of height.
TEST_F(Sticks, FitTheScreen) {
    SetScreen(1920, 1080);
    EXPECT_NEAR(screen.RealWidth(), 1137.78, 0.01);
    EXPECT_EQ(screen.RealHeight(), 640);
    EXPECT_FLOAT_EQ(screen.SreenDivRealWidth(), 1.6875f);
    EXPECT_FLOAT_EQ(screen.ScreenDivRealHeight(), 1.6875f);
    // In units these are round numbers: (100, 130) for the resting place and 55 for the rim, both
    // times 1.6875. The thumb's 54 pixels are 32 units.
    EXPECT_AT(stick.initPos, Vec2(168.75f, 219.375f));
    EXPECT_FLOAT_EQ(stick.thumbMaxOffDistance, 92.8125f);
    EXPECT_EQ(stick.thumbSize, 54);
    // The stick's area is the left third and the lower half of the screen, 1920 / 3 = 640 and 1080
    // / 2 = 540, with the border included.
    EXPECT_TRUE(stick.Covers({640, 540}));
    EXPECT_FALSE(stick.Covers({641, 540}) || stick.Covers({640, 541}));

    SetScreen(1024, 768);
    EXPECT_EQ(screen.RealWidth(), 1136);
    EXPECT_FLOAT_EQ(screen.RealHeight(), 852);
    // The thumb follows the height here: 32 * 768 / 640 = 38.4, cut to 38. A third of the width is
    // 341.33, so 341 is inside and 342 is outside.
    EXPECT_EQ(stick.thumbSize, 38);
    EXPECT_TRUE(stick.Covers({341, 384}));
    EXPECT_FALSE(stick.Covers({342, 384}));
}

TEST_F(Sticks, FollowTheFinger) {
    SetScreen(1920, 1080);
    // kRim is the thumb's largest distance from the base's center. kMargin adds the thumb's size,
    // 92.8125 + 54, and is the least distance between that center and the edge of the area, which
    // leaves room for a thumb on the rim.
    constexpr float kMargin = 146.8125f, kRim = 92.8125f;
    const Vec2 corner(kMargin), ten(10);
    // A press 10 pixels from the corner can't center the base under the finger. The base moves in
    // to the margin, and the thumb sits on the rim on the finger's side.
    stick.Press(ten);
    EXPECT_AT(stick.stickCenterPos, corner);
    EXPECT_AT(stick.thumbPos, corner + glm::normalize(ten - corner) * kRim);

    // Away from the edges the base is centered under the finger, so there is no direction until
    // the finger moves.
    stick.Press({300, 300});
    EXPECT_EQ(stick.Direction(), Vec2(0));
    // A sixtieth of a second allows 20 pixels, so the thumb stands at 320 although the finger is
    // at 800 already. The direction has its full length all the same.
    stick.Drag({800, 300}, 1 / 60.0f);  // the thumb moves at most 1200 pixels per second
    EXPECT_AT(stick.thumbPos, Vec2(320, 300));
    EXPECT_AT(stick.Direction(), Vec2(1, 0));
    // A whole second is enough for the thumb to reach 450. That is farther from the base at 300
    // than the rim allows, so the base trails 92.8125 pixels behind the thumb, at 357.1875.
    stick.Drag({450, 300}, 1);  // the thumb pulls the base along
    EXPECT_AT(stick.stickCenterPos, Vec2(450 - kRim, 300));
    stick.Drag({1900, 1000}, 10);  // but the base stays within its area
    EXPECT_AT(stick.stickCenterPos, Vec2(640, 540) - kMargin);
    EXPECT_NEAR(glm::distance(stick.thumbPos, stick.stickCenterPos), kRim, 0.01);
    // (630, 530) is closer to the far corner than the margin allows, so the base's center lies at
    // about (493, 393), below and to the left of the finger. The expected direction still follows
    // the 30 pixels that the finger moved. The line from that center to the finger would point up
    // and right instead.
    for (const Vec2& way : {Vec2(-1, 0), Vec2(0, -1)}) {  // a short pull away from the edge of the area
        stick.Press({630, 530});
        stick.Drag(Vec2(630, 530) + way * 30.0f, 1);
        EXPECT_AT(stick.Direction(), way);
    }
    stick.Release();
    EXPECT_EQ(stick.thumbPos, stick.initPos);
}

// ---- a player, a camera that looks north, and an interface

class Controls : public MapActors {
protected:
    // Calls the base first, because the player whose server id is copied here comes from it.
    void SetUp() override {
        MapActors::SetUp();
        RoleData::Instance()->serverID = player->serverID;
        camera = engine::NewObject("MainCamera")->Add<engine::Camera>();
        camera->object()->tag = "MainCamera";
        // From a height of 12 with a pitch of 45 degrees, the line of sight meets the ground 12
        // units ahead, at (5, 0, 4). On the ground, right on the screen is +x and up is +z, and
        // the directions that the tests expect rely on this.
        camera->node()->SetPosition({5, 12, -8});
        camera->node()->SetEulerAngles({45, 0, 0});
        canvas = engine::NewObject("canvas", std::make_unique<engine::RectNode>());
        canvas->layer = engine::LayerOf("UI");
        canvas->Add<engine::Canvas>();
        canvas->Add<engine::Raycaster>();
        for (const char* name : {"Main/SkillButton", "Main/UIGamePad", "root/Dialog", "root/Canvas"})
            ShipSample(std::string("UI/Templates/") + name + ".sceneobject");
        ShipSample("UI/Templates/Parts");
        ShipSample("UI/Atlas/Icon");
        // Replaces the Lua side of the interface with functions that write into one string. A text
        // becomes its id, a colon and its parameter, so text 1301 without a parameter reads "1301:
        // ". The progress bar keeps its callback in answer and doesn't call it, so a gathering
        // isn't completed through the bar.
        LuaMgr::DoString(R"(
            tips = ""
            function Common.GetDoc(id, param) return id .. ":" .. (param or "") end
            function Common.ShowTips(text) tips = tips .. text .. " " end
            function Common.TipHeroModelShow() tips = tips .. "no hero " end
            function Common.ShowSliderProgress(title, time, done) tips, answer = tips .. title .. " ", done end
            ModelManager = {PlayerModel = {PlayerRevive = function() tips = tips .. "revive " end}})");
        // Counts these events by kind. A test reads a count, or takes and resets it, and so sees
        // whether an input had an effect without knowing who fired the event.
        for (const GameEvent ge : {GE_JOYSTICK_DOWN, GE_JOYSTICK_UP, GE_CC_MyTakeAction, GE_CLICK_STATUS,
                                   GE_TOUCH_BONFIRE, GE_NOTIFY_CAST_SKILL, GE_SHOW_BATTER, GE_AUTO_FIGHT})
            CoreEntry::gEventMgr()->AddListener(
                ge, EventMgr::EventFunction([this](GameEvent heard, EventArg) { ++events[heard]; }));
        Step();
    }
    // The input state belongs to the engine and outlives a fixture. Without the reset, a finger or
    // key that a test leaves down would still be down in the next one.
    void TearDown() override {
        MapActors::TearDown();
        engine::Input::Reset();
    }
    SceneObject* Make(const std::string& path, engine::Node* parent) {
        return engine::Instantiate(CoreEntry::gResLoader()->Load(path)->Root(), {.parent = parent});
    }
    // Runs a frame after the touch, so the code under test sees one phase at a time. A test that
    // needs two phases within a frame has to call FeedTouch itself.
    void Touch(TouchPhase phase, Vec2 at, int finger = 0) {
        engine::Input::FeedTouch(finger, phase, at);
        Step();
    }
    // Projects with the camera's current position and drops the depth. After the camera moves, the
    // same place gives another point, so a finger that stays put needs the stored value.
    Vec2 OnScreen(Vec3 place) const { return Vec2(camera->WorldToScreen(place)); }
    // Takes the tips since the last call: reads the Lua string and empties it, so that the next
    // expectation sees just what came later.
    std::string TakeTips() {
        const auto tips = ScriptGlobals().Get<std::string>("tips");
        LuaMgr::DoString("tips = ''");
        return tips;
    }

    engine::Camera* camera = nullptr;
    SceneObject* canvas = nullptr;
    std::map<GameEvent, int> events;
};

// ---- the joystick

class Steering : public Controls {
protected:
    void SetUp() override {
        Controls::SetUp();
        panel = Make("UI/Templates/Main/UIGamePad", nullptr)->Get<VRN_UIGamePad>();
        panel->mCfg = std::make_shared<UIPanelConfig>();
        panel->mCfg->ignoreguide = true;
        panel->Show();
        SetHidden(false);
    }
    // Fires the event that hides or shows the stick. With slides the stick moves there over some
    // frames, otherwise it is there at once.
    static void SetHidden(bool hidden, bool slides = false) {
        Fire(GE_JOYSTICK_STATE, [&](EventParameter& p) { p.intParameter = hidden, p.intParameter1 = slides; });
    }
    // Running alone isn't enough, since an ordered walk has the same state. The second flag tells
    // that the stick is what moves the player.
    bool Runs() const { return player->curActorState() == AS_RUN && player->m_isJoystickMove; }
    engine::RectNode* Part(const char* name) const { return panel->node()->Child(name)->AsRect(); }

    VRN_GamePadMgr& stick = *CoreEntry::gJoystickMgr();
    engine::Ref<VRN_UIGamePad> panel;
    // Both moves are 80 pixels long, less than the rim's 92.8125, so the base stays where the
    // finger came down.
    const Vec2 down{300, 300}, up{300, 380}, right{380, 300};
};

TEST_F(Steering, AFingerMovesThePlayer) {
    // Auto-fight is on so that the touch has something to end.
    CoreEntry::gAutoAIMgr()->SetAutoFight(true);
    Touch(TouchPhase::Began, down);
    EXPECT_EQ(events[GE_JOYSTICK_DOWN], 1);
    EXPECT_FALSE(CoreEntry::gAutoAIMgr()->AutoFight());
    EXPECT_TRUE(stick.IsTouch());
    Step(0.1);
    EXPECT_FALSE(Runs()) << "a finger that rests gives no direction";
    EXPECT_TRUE(Part("Thumb")->Owner()->Active());
    EXPECT_FALSE(Part("Static")->Owner()->Active());

    const Vec3 start = player->GetPosition();
    Touch(TouchPhase::Moved, up);
    Touch(TouchPhase::Began, {100, 100}, 1);  // a second finger doesn't matter
    Step(0.5);
    EXPECT_TRUE(Runs());
    EXPECT_GT(player->GetPosition().z, start.z + 1);
    EXPECT_NEAR(player->GetPosition().x, start.x, 0.01);
    // The arrow's angle counts from the right, so up is 90 degrees. Positions on the panel are in
    // units, hence the division by 1.6875 pixels per unit.
    EXPECT_NEAR(Part("Direction")->localEulerAngles().z, 90, 0.01);
    EXPECT_AT(Part("Thumb")->anchoredPosition(), up / 1.6875f);
    EXPECT_AT(Part("Background")->anchoredPosition(), down / 1.6875f);
    const float arrow = Part("Direction")->anchoredPosition().y - Part("Background")->anchoredPosition().y;
    EXPECT_GT(arrow, Part("Background")->size().y / 2);  // on the rim of the base
    EXPECT_LT(arrow, Part("Background")->size().y / 2 + 15);

    Touch(TouchPhase::Ended, up);
    EXPECT_EQ(events[GE_JOYSTICK_UP], 1);
    EXPECT_FALSE(Runs());
    EXPECT_FALSE(CoreEntry::gAutoAIMgr()->AutoFight());
    EXPECT_TRUE(Part("Static")->Owner()->Active());
    Step();
    EXPECT_FALSE(stick.IsTouch());  // the second finger was down already, so it doesn't take over

    const Vec3 before = player->GetPosition();
    // The first touch ended auto-fight and may have been counted, so the count starts again here.
    // A touch while auto-fight is off mustn't fire the event.
    events[GE_AUTO_FIGHT] = 0;
    Touch(TouchPhase::Began, down);
    EXPECT_EQ(events[GE_AUTO_FIGHT], 0);  // it was off already
    // 60 and 60 make a diagonal of about 85 pixels, still within the rim. With a camera that looks
    // north, the run must cover equal parts of x and z.
    Touch(TouchPhase::Moved, down + Vec2(60, 60));
    Step(0.5);
    Touch(TouchPhase::Ended, down);
    const Vec3 way = player->GetPosition() - before;
    EXPECT_GT(way.x, 1);
    EXPECT_NEAR(way.x, way.z, 0.01);

    Touch(TouchPhase::Began, down);
    Touch(TouchPhase::Moved, up);
    Step(0.1);
    // (18, 78) is about 80.05 long, so its x part is 18 / 80.05 = 0.225, a turn of roughly 13
    // degrees.
    Touch(TouchPhase::Moved, down + Vec2(18, 78));
    Step(0.1);
    EXPECT_NEAR(player->node()->forward().x, 0.225, 0.01) << "the player follows a small turn of the thumb";
    const Vec3 ahead = player->node()->forward();
    // With the clock at zero the touch still arrives, but the player must keep facing the old way.
    // The scale is restored before the finger lifts.
    engine::Clock::SetScale(0);
    Touch(TouchPhase::Moved, right);
    EXPECT_EQ(player->node()->forward(), ahead) << "while the game is paused";
    engine::Clock::SetScale(1);
    Touch(TouchPhase::Ended, down);

    // An order moves the player here, with no finger on the stick. Hiding the stick ends a steered
    // run, but it must leave this walk alone.
    player->MoveToPos(before, true);
    for (const bool hidden : {true, false, true}) {
        SetHidden(hidden);
        Step(0.05);
        EXPECT_EQ(player->curActorState(), AS_RUN) << "an ordered walk goes on without the stick";
    }
}

TEST_F(Steering, KeysPushTheStickLikeAFinger) {
    using engine::Key;
    // Presses or releases a key, lets 0.3 seconds pass and returns the way the player faces, or
    // zero when the stick doesn't move the player. Keys stay down between calls, so the
    // expectations below build on one another.
    const auto turn = [&](Key key, bool down) {
        engine::Input::FeedKey(key, down);
        Step(0.3);
        return Runs() ? player->node()->forward() : Vec3(0);
    };
    EXPECT_AT(turn(Key::W, true), Vec3(0, 0, 1));
    EXPECT_AT(turn(Key::Right, true), engine::Normalized(Vec3(1, 0, 1)));
    EXPECT_AT(turn(Key::W, false), Vec3(1, 0, 0));
    EXPECT_AT(turn(Key::A, true), Vec3(1, 0, 0)) << "opposite keys change nothing";
    EXPECT_AT(turn(Key::Right, false), Vec3(-1, 0, 0));
    // A is still down. The finger's press and lift must neither stop the run nor add events, so
    // the whole series of keys ends with one down and one up.
    Touch(TouchPhase::Began, down);
    Touch(TouchPhase::Ended, down);
    EXPECT_TRUE(Runs()) << "a finger doesn't take the stick";
    EXPECT_AT(turn(Key::A, false), Vec3(0));
    EXPECT_EQ(events[GE_JOYSTICK_DOWN], 1);
    EXPECT_EQ(events[GE_JOYSTICK_UP], 1);

    // An image over the whole screen stands for an open panel and keeps the keys from the stick. S
    // stays down meanwhile, so once the shade is gone, D gives the diagonal of both keys.
    SceneObject* shade = engine::NewObject("shade", std::make_unique<engine::RectNode>(), canvas->node());
    shade->Add<engine::Image>();
    shade->node()->AsRect()->SetSize({5000, 5000});
    EXPECT_AT(turn(Key::S, true), Vec3(0)) << "under a panel";
    engine::Destroy(shade);
    Step();
    EXPECT_AT(turn(Key::D, true), engine::Normalized(Vec3(1, 0, -1)));
}

TEST_F(Steering, StopsThePlayerAlsoAfterAWalkOfAScript) {
    // The script's walk gets two seconds before the stick takes over. After the lift, the position
    // must not change for a second, so nothing of the older walk may resume.
    player->NavigateTo({1.5f, 0, 5});
    Step(2);
    player->SetNavGate(false);
    Touch(TouchPhase::Began, down);
    Touch(TouchPhase::Moved, right);
    Step(0.5);
    EXPECT_TRUE(Runs());
    Touch(TouchPhase::Ended, right);
    const Vec3 end = player->GetPosition();
    Step(1);
    EXPECT_AT(player->GetPosition(), end);
}

// At a low frame rate, the thumb may be down again before the next frame. So may another finger, elsewhere, which
// then has the thumb's number.
TEST_F(Steering, EndsWithTheTouchAndNotWithTheFinger) {
    // Feeds the end without running a frame, so the next touch begins before a frame has passed
    // with the finger up. The other ending pauses and resumes the application, and the test feeds
    // no Ended for it.
    const auto lift = [&] { engine::Input::FeedTouch(0, TouchPhase::Ended, up); };
    const auto answerCall = [] { engine::SetPaused(true), engine::SetPaused(false); };
    for (const std::function<void()>& end : {std::function<void()>(lift), std::function<void()>(answerCall)})
        for (const Vec2& next : {down, Vec2(1500, 900)}) {
            Touch(TouchPhase::Began, down);
            Touch(TouchPhase::Moved, up);
            EXPECT_TRUE(Runs());
            end();
            // The new touch has the number 0 as well. It must stop the run at once, and it may
            // steer only if it began within the stick's own area: (300, 300) lies in it, (1500,
            // 900) doesn't.
            Touch(TouchPhase::Began, next);
            EXPECT_FALSE(Runs());
            Touch(TouchPhase::Moved, next + Vec2(80, 0));
            EXPECT_EQ(Runs(), next == down);
            Touch(TouchPhase::Ended, next);
            EXPECT_FALSE(Runs());
        }
}

TEST_F(Steering, BeginsOnItsAreaAndNotOverButtons) {
    // Tells whether a touch at this place takes the stick, and lifts the finger again so that the
    // next call begins with no finger down.
    const auto takes = [&](Vec2 at) {
        Touch(TouchPhase::Began, at);
        const bool taken = stick.IsTouch();
        Touch(TouchPhase::Ended, at);
        return taken;
    };
    EXPECT_TRUE(takes({600, 500}));
    EXPECT_FALSE(takes({700, 500}));
    // The area follows the screen's size: a third of 2400 is 800, so x = 700 is inside, and it is
    // outside again when the width is back at 1920.
    engine::Device().SetScreenSize(2400, 1080);  // a phone is unfolded
    EXPECT_TRUE(takes({700, 500}));
    engine::Device().SetScreenSize(1920, 1080);
    EXPECT_FALSE(takes({700, 500}));
    // The image covers the whole screen and keeps touches from the stick, until it gets the tag
    // "UI", which lets them through.
    SceneObject* button = engine::NewObject("button", std::make_unique<engine::RectNode>(), canvas->node());
    button->Add<engine::Image>();
    button->node()->AsRect()->SetSize({5000, 5000});
    EXPECT_FALSE(takes({600, 500}));
    button->tag = "UI";
    EXPECT_TRUE(takes({600, 500}));
    // The stick must also take a touch while there is no main player.
    CoreEntry::gActorMgr()->MainPlayer = nullptr;
    EXPECT_TRUE(takes({600, 500}));
}

// Whatever hides the stick under a finger, the player stops, and no event is fired.
TEST_F(Steering, StopsWhenTheStickIsHidden) {
    // The ways of hiding differ in who keeps the finger. After the event or the manager's switch,
    // the touch still belongs to the stick, so it can steer again later. Closing the panel gives
    // the finger up, and showing the panel again doesn't bring it back.
    const struct {
        const char* how;
        std::function<void()> hide, show;
        bool goesOn;  // the same finger steers again when the stick is back
    } kCases[] = {
        {"event", [] { SetHidden(true); }, [] { SetHidden(false); }, true},
        {"manager", [&] { stick.SetEnabled(false); }, [&] { stick.SetEnabled(true); }, true},
        {"panel", [&] { panel->Hide(); }, [&] { panel->Show(); }, false},
    };
    for (const auto& c : kCases) {
        Touch(TouchPhase::Began, down);
        Touch(TouchPhase::Moved, up);
        ASSERT_TRUE(Runs()) << c.how;
        // Drops the events of the press, so that the sum below sees just what hiding and showing
        // fire.
        events.clear();
        c.hide();
        EXPECT_FALSE(Runs()) << c.how;
        Touch(TouchPhase::Moved, right);
        EXPECT_FALSE(Runs()) << c.how;
        EXPECT_EQ(stick.IsHeldBy(0), c.goesOn) << c.how << ": otherwise the finger may turn the camera";
        c.show();
        Touch(TouchPhase::Moved, up);
        EXPECT_EQ(Runs(), c.goesOn) << c.how;
        EXPECT_EQ(events[GE_JOYSTICK_DOWN] + events[GE_JOYSTICK_UP], 0) << c.how;
        // The resting picture gives way to the moving parts while the finger steers again. It is
        // back where the finger has lost the stick.
        EXPECT_EQ(Part("Static")->Owner()->Active(), !c.goesOn) << c.how;
        Touch(TouchPhase::Ended, up);
        Step();
    }
}

TEST_F(Steering, EndsWhenTheFingerLeavesAHiddenStick) {
    // A hidden stick keeps its finger until the finger lifts. If it kept it longer, the later
    // touch at (1500, 900), which has the same number, would steer as soon as the stick is shown.
    Touch(TouchPhase::Began, down);
    SetHidden(true);
    EXPECT_TRUE(stick.IsTouch());
    Touch(TouchPhase::Ended, down);
    EXPECT_FALSE(stick.IsTouch());
    EXPECT_FALSE(Part("Thumb")->Owner()->Active());
    Touch(TouchPhase::Began, {1500, 900});  // the same finger, outside of the stick's area
    SetHidden(false);
    Touch(TouchPhase::Moved, {1600, 900});
    EXPECT_FALSE(stick.IsTouch());
}

TEST_F(Steering, AHiddenStickSlidesOutOfTheScreen) {
    // A slide changes x between 100 and -100 and leaves y at 130. After 0.2 seconds it must be
    // under way, and after 0.7 it must have arrived exactly.
    EXPECT_EQ(Part("Static")->anchoredPosition(), Vec2(100, 130));
    SetHidden(true, true);
    Step(0.2);
    EXPECT_LT(Part("Static")->anchoredPosition().x, 100);
    EXPECT_GT(Part("Static")->anchoredPosition().x, -100);
    Step(0.5);
    EXPECT_EQ(Part("Static")->anchoredPosition(), Vec2(-100, 130));
    // Starts a slide back into the screen and breaks it off after 0.2 seconds. The later half
    // second shows that the old slide doesn't go on moving the stick.
    SetHidden(false, true);
    Step(0.2);
    SetHidden(true);  // ends the slide
    Step(0.5);
    EXPECT_EQ(Part("Static")->anchoredPosition(), Vec2(-100, 130));
    for (const bool hidden : {false, true, false}) {  // also while the panel is closed
        panel->Hide();
        SetHidden(hidden);
        panel->Show();
        EXPECT_EQ(Part("Static")->anchoredPosition(), Vec2(hidden ? -100 : 100, 130));
    }
}

// ---- taps on the scene

class Taps : public Controls {
protected:
    // A tap on the ground is ignored while the stick isn't shown, so the stick is switched on for
    // these tests.
    void SetUp() override {
        Controls::SetUp();
        CoreEntry::gJoystickMgr()->SetIsShow(true);
        LuaMgr::DoString("ConfigData.ConstsConfig.NameToValue = {mountDistance = {val1 = 100}}");
        Step(1);
    }
    // The two phases fall into separate frames, and the place is projected anew for the second. If
    // the camera is to move in between, a test has to send both touches itself with a stored
    // position.
    void Tap(Vec3 place) {
        Touch(TouchPhase::Began, OnScreen(place));
        Touch(TouchPhase::Ended, OnScreen(place));
    }
    // Taps through `CameraControl`, which fires this event when a finger lifts.
    void TapOnArea(Vec3 place) {
        engine::Input::FeedPointer(OnScreen(place));
        Step();
        Fire(GE_TOUCH_CLICK_OUT_UI, EventParameter::Get());
    }
    // A tap treats what it hits by its tag, so the tag is a parameter of its own: the same monster
    // class stands here as "monster" or as "boss".
    template <class T>
    T* Stand(const char* tag, Vec3 at, ActorType type = AT_MONSTER) {
        T* actor = NewActor<T>(type, at);
        actor->object()->tag = tag;
        Step();
        return actor;
    }
    // Makes an object with a collider, which a tap needs to hit it, and puts the component on the
    // same object. With a collider class as T, the result has a tag but no script, like the
    // pedestal and the bonfire below.
    template <class T>
    T* Thing(const char* tag, Vec3 at) {
        SceneObject* object = engine::NewObject("thing");
        object->node()->SetPosition(at);
        object->Add<engine::SphereCollider>();
        object->tag = tag;
        return object->Add<T>();
    }
    // Takes the number of taps that were carried out and resets it, so an expectation covers the
    // taps since the last call.
    int Actions() { return std::exchange(events[GE_CC_MyTakeAction], 0); }
};

TEST_F(Taps, OnTheGroundMakeThePlayerWalk) {
    // The first three taps must not count: one on the wall, one with the stick hidden and one
    // during an arena fight. A single count at the end covers them, and the settings are put back
    // in between so that one tap's reason doesn't hide another's.
    const Vec3 goal(4.5f, 0, 3.5f), wall(10.5f, 0, 3.5f);
    Tap(wall);
    CoreEntry::gJoystickMgr()->SetIsShow(false);
    Tap(goal);
    CoreEntry::gJoystickMgr()->SetIsShow(true);
    ArenaMgr::Instance()->SetIsArenaFight(true);
    Tap(goal);
    ArenaMgr::Instance()->SetIsArenaFight(false);
    EXPECT_EQ(Actions(), 0);

    // The marker on the ground is shipped as an object with just a tag, by which the test finds it
    // and reads where the tap put it.
    ShipFile("Effect/scence/uf_zhilingjiantou.sceneobject", R"({"tag": "arrow"})");
    const auto arrow = [] { return engine::FindTagged("arrow")->node()->position(); };
    CoreEntry::gAutoAIMgr()->SetAutoFight(true);
    Tap(goal);
    EXPECT_EQ(Actions(), 1);
    EXPECT_FALSE(CoreEntry::gAutoAIMgr()->AutoFight());
    EXPECT_TRUE(player->AutoPathFind());
    EXPECT_LT(engine::Distance(arrow(), goal), 0.1f);
    const Vec3 other(2.5f, 0, 2.5f);
    Tap(other);  // corrects the walk
    EXPECT_EQ(Actions(), 1);
    EXPECT_LT(engine::Distance(arrow(), other), 0.1f);
    // Only the second tap ends the run to a quest, also when `CameraControl` forwards the taps.
    TaskMgr::Instance()->MoveToPos(goal, 0);
    canvas->Add<engine::Image>();
    canvas->Add<CameraControl>();
    Tap(other);
    EXPECT_EQ(Actions(), 0);
    EXPECT_EQ(TakeTips(), "1301: ");
    // Sets the flag so that the second tap has something to clear. The first tap gave the warning
    // and did nothing else.
    TaskMgr::Instance()->bRunAndTasking = true;
    Tap(other);
    EXPECT_EQ(Actions(), 1);
    EXPECT_FALSE(TaskMgr::Instance()->bRunAndTasking);
    Step(3);
    EXPECT_LT(engine::Distance(player->GetPosition(), other), 1);  // in the tapped cell
    // After a press of a button, the next tap shows the warning again.
    TaskMgr::Instance()->MoveToPos(goal, 0);
    SceneObject* button = engine::NewObject("button", std::make_unique<engine::RectNode>(), canvas->node());
    button->Add<engine::Image>();
    button->Add<engine::Button>();
    button->node()->AsRect()->SetSize({5000, 5000});
    // The ground is tapped twice, with a press of the button before both taps. Without the reset
    // by the button, the second of them would pass as the confirming tap: no tip, and one action.
    for (const bool onButton : {true, false, true, false}) {
        button->SetActive(onButton);
        Tap({6.5f, 0, 1.5f});
        EXPECT_EQ(TakeTips(), onButton ? "" : "1301: ");
    }
    EXPECT_EQ(Actions(), 0);
    auto* wolf = Stand<CMonsterObject>("monster", {4, 0, 4});  // so does a tap on a monster
    Tap(wolf->GetPosition() + Vec3(0, 1, 0));
    Tap({6.5f, 0, 1.5f});
    EXPECT_EQ(TakeTips(), "1301: ");
    // The one action is the tap on the monster. The tap on the ground gave the warning instead.
    EXPECT_EQ(Actions(), 1);

    // A dead player can't walk. The tap still counts as an action, but it leads to PlayerRevive.
    player->OnDead(0, nullptr);
    Tap(goal);
    EXPECT_EQ(TakeTips(), "revive ");
    EXPECT_EQ(Actions(), 1);
    player->StartRevive();  // the next run to a quest has its own warning
    Step(2);
    TaskMgr::Instance()->MoveToPos(other, 0);
    Tap(goal);
    EXPECT_EQ(TakeTips(), "1301: ");
    CoreEntry::gJoystickMgr()->isTouching = true;  // so does a run after the player has steered
    Step();
    CoreEntry::gJoystickMgr()->isTouching = false;
    Tap(goal);
    EXPECT_EQ(TakeTips(), "1301: ");
}

TEST_F(Taps, EndAJourneyToAnotherMap) {
    ShipFile(
        "Data/MapData/1.xml",
        R"(<root><First><portal><p id="7" wave_index="0" index="0" x="8" y="0" z="8"/></portal></First></root>)");
    Row("GetPortalCfg", 7, "targetMap = 2");
    VRN_CrossScenePathFinder& journey = *VRN_CrossScenePathFinder::Instance();
    // The journey to map 2 leads through portal 7, the one portal in the shipped data of map 1.
    // The first tap must warn and leave the journey in place. The second ends it and gives no
    // further tip.
    journey.StartPathFinder(2, {}, false);
    for (const bool warned : {false, true}) {
        EXPECT_TRUE(journey.NextPortal());
        Tap({4.5f, 0, 3.5f});
        EXPECT_EQ(TakeTips(), warned ? "" : "1301: ");
    }
    EXPECT_FALSE(journey.NextPortal()) << "or it would go on from the next map";
}

TEST_F(Taps, OnFightersSelectThem) {
    auto* wolf = Stand<CMonsterObject>("monster", {4, 0, 4});
    auto* friendly = Stand<CMonsterObject>("boss", {6, 0, 4});
    auto* other = Stand<VRN_COtherPlayer>("player", {2, 0, 5}, AT_REMOTE_PLAYER);
    // The chained assignment gives the boss and the player's own data the same faction. That makes
    // the boss an ally: a tap on it is carried out, but the wolf stays the target.
    friendly->mFaction = PlayerData::Instance()->BaseAttr.Faction = 14;
    const Vec3 chest(0, 1, 0);
    Tap(wolf->GetPosition() + chest);
    EXPECT_EQ(player->m_SelectTargetObject.Get(), wolf);
    CoreEntry::gAutoAIMgr()->SetAutoFight(true);
    Tap(wolf->GetPosition() + chest);  // a second tap on the target ends auto-fight
    EXPECT_EQ(player->m_SelectTargetObject.Get(), wolf);
    EXPECT_FALSE(CoreEntry::gAutoAIMgr()->AutoFight());
    Tap(friendly->GetPosition() + chest);
    EXPECT_EQ(player->m_SelectTargetObject.Get(), wolf);
    Tap(other->GetPosition() + chest);
    EXPECT_EQ(player->m_SelectTargetObject.Get(), other);
    // Two taps on the wolf, one on the ally and one on the other player. A tap that selects
    // nothing new still counts.
    EXPECT_EQ(Actions(), 4);
    // Without a main player there is nobody to select for, yet the tap must still be reported.
    CoreEntry::gActorMgr()->MainPlayer = nullptr;
    Tap(wolf->GetPosition() + chest);
    EXPECT_EQ(Actions(), 1);

    CoreEntry::gActorMgr()->MainPlayer = player;
    // The statue shares the tag "player" with other players, so the script on it has to decide.
    // The pedestal below has the tag and a collider but no script, and a tap on it must find the
    // statue through its parent.
    auto* statue = Thing<StatusObject>("player", {7, 0.5f, 7});
    statue->m_ConfigID = 3;
    statue->node()->SetParent(engine::NewObject("square")->node());
    Tap({7, 0.5f, 7});
    EXPECT_EQ(events[GE_CLICK_STATUS], 1);
    Thing<engine::BoxCollider>("player", {1, 0.5f, 7})->node()->SetParent(statue->node());  // its pedestal
    Tap({1, 0.5f, 7});
    EXPECT_EQ(events[GE_CLICK_STATUS], 2);
    Thing<engine::BoxCollider>("bonfire", {3, 0.5f, 8});
    Tap({3, 0.5f, 8});
    EXPECT_EQ(events[GE_TOUCH_BONFIRE], 1);
    Thing<engine::BoxCollider>("player", {6, 0.5f, 2});  // made up by the client
    Tap({6, 0.5f, 2});
    // There is neither an actor nor a statue to find on the last object, so the tap ends in a
    // walk.
    EXPECT_TRUE(player->AutoPathFind());
}

// The animal may be larger than the actor, and its pooled model may have belonged to a monster.
TEST_F(Taps, OnAPolymorphedActorSelectIt) {
    constexpr int kPig = 50;
    // The capsule reaches from the ground to a height of 2, with a radius of 0.8, and the model
    // brings the tag "monster" itself. A tap therefore hits the animal and has to be led back to
    // the actor that wears its shape.
    ShipFile("Model/pig.sceneobject", R"({"tag": "monster", "components": [
        {"class": "CapsuleCollider", "fields": {"radius": 0.8, "height": 2, "center": [0, 1, 0]}}]})");
    Row("GetModel", kPig, "skl = 'Model/pig', scaleX = 1, scaleY = 1, scaleZ = 1");
    auto* wolf = Stand<CMonsterObject>("monster", {4, 0, 4});
    for (const bool wasMonster : {false, true}) {
        SCOPED_TRACE(wasMonster);
        // Uses the model for a monster once and recycles it. The polymorph below may then get a
        // pooled object to which a CMonsterObject was added, and a tap must select the wolf and
        // not that leftover.
        if (wasMonster) {
            SceneObject* pig = CoreEntry::gSceneLoader()->CreateSceneObject(kPig);
            auto* monster = pig->Add<CMonsterObject>();
            monster->Init(kPig, 1, 77, "");
            Step();
            monster->RecycleObj();
        }
        auto polymorph = std::make_shared<VRN_SheepParam>();
        polymorph->iResID = kPig, polymorph->iState = 1, polymorph->keepTime = 500;
        wolf->OnEnterSheep(polymorph);
        Step(0.1);
        player->SelectTarget(nullptr);
        Tap(wolf->GetPosition() + Vec3(0, 1, 0));
        EXPECT_EQ(player->m_SelectTargetObject.Get(), wolf);
        Step(1);
    }
}

// While the player runs, the camera moves on before the finger lifts.
TEST_F(Taps, ReachTheThingThatTheFingerTouched) {
    canvas->Add<engine::Image>();
    canvas->Add<CameraControl>();
    auto* wolf = Stand<CMonsterObject>("monster", {4, 0, 4});
    for (const bool dies : {false, true}) {
        // The point is computed once and serves both phases, while the camera moves 2 units to the
        // side in between. The lift then points beside the wolf, so the target has to come from
        // the beginning of the touch.
        const Vec2 at = OnScreen(wolf->GetPosition() + Vec3(0, 1, 0));
        player->SelectTarget(nullptr);
        Touch(TouchPhase::Began, at);
        camera->node()->Translate({2, 0, 0});
        // If the wolf dies before the finger lifts, the tap must neither select it nor start a
        // walk to the ground behind it.
        if (dies) wolf->OnDead(0, nullptr);
        Touch(TouchPhase::Ended, at);
        EXPECT_EQ(player->m_SelectTargetObject.Get() == wolf, !dies);
        EXPECT_FALSE(player->AutoPathFind());
    }
}

// Somebody stands between the camera and a boss, or on the ground.
TEST_F(Taps, InACrowdReachWhatThePlayerSees) {
    auto* boss = Stand<CMonsterObject>("boss", {4, 0, 4});
    // This place lies on the line from the camera at (5, 12, -8) to the boss's chest at (4, 1, 4).
    // At z = 3.1 the line has covered 11.1 / 12 = 0.925 of its way, so it is at x = 4.075 and y =
    // 1.825 and meets whoever stands here near the head.
    auto* other = Stand<VRN_COtherPlayer>("player", {4.05f, 0, 3.1f}, AT_REMOTE_PLAYER);
    // The pet and the summoned monster wait far away, at (20, 0, 20), until their cases move them
    // in.
    auto* pet = Stand<CPetObject>("Untagged", {20, 0, 20}, AT_PET);
    auto* summoned = Stand<CMonsterObject>("monster", {20, 0, 20});
    summoned->m_bSummonMonster = true;
    const Vec3 chest(0, 1, 0), there = other->GetPosition();
    const struct {
        const char* what;
        std::function<void()> begin, end;
        bool bossIsHit, standsAlone;  // selected when there is only ground behind
    } kCases[] = {
        {"seen", [] {}, [] {}, false, true},
        {"hidden", [&] { other->HideModel(); }, [&] { other->ShowModel(); }, true, true},
        {"in stealth", [&] { other->OnStealthState(true, true); }, [&] { other->OnStealthState(false, true); },
         true, false},
        {"dead", [&] { other->OnDead(0, nullptr); }, [&] { other->ForceToRevive(); }, true, false},
        {"a pet",
         [&] {
             pet->SetPosition(there), other->SetPosition({20, 0, 20});
         },
         [&] {
             pet->SetPosition({20, 0, 20});
         },
         true, false},
        {"a summoned ally", [&] { summoned->SetPosition(there); }, [] {}, true, false},
    };
    // begin sets a case up, and end undoes it. The pet's case leaves the other player at (20, 0,
    // 20), which the last case relies on: there the summoned monster has the place to itself. The
    // cases can't be reordered freely.
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.what);
        c.begin();
        player->SelectTarget(nullptr);
        Tap(boss->GetPosition() + chest);
        EXPECT_EQ(player->m_SelectTargetObject.Get() == boss, c.bossIsHit);
        // In the second half the boss is out of the way and just the ground lies behind. A player
        // whose model is hidden can still be selected then. With stealth, death, a pet or a
        // summoned ally, the tap goes through to the ground and starts a walk.
        boss->SetPosition({20, 0, 20});
        player->SelectTarget(nullptr);
        player->StopMove(true);
        Tap(there + chest);
        EXPECT_EQ(player->m_SelectTargetObject.Get() == other, c.standsAlone);
        EXPECT_EQ(player->AutoPathFind(), !c.standsAlone) << "a walk to the ground behind";
        boss->SetPosition({4, 0, 4});
        c.end();
    }
}

// Two pieces show a long wall, of which only the one in front of the player fades.
TEST_F(Taps, ReachWhatIsBehindAFadedPieceOfAWall) {
    // Makes a box 4 high and half a unit thick. The material belongs to this box alone, so one
    // piece can fade without the others.
    const auto add = [](const char* layer, Vec3 at, float width) {
        SceneObject* object = engine::NewObject(layer);
        object->layer = engine::LayerOf(layer);
        object->node()->SetPosition(at);
        object->Add<engine::BoxCollider>()->size = {width, 4, 0.5f};
        object->Add<engine::MeshRenderer>()->materials = {std::make_shared<engine::Material>()};
    };
    // The player stands at z = 5 between two long boxes at z = 3 and z = 8. The two "tree" pieces
    // lie in the front box and cover x from 3 to 7 and from 7.5 to 11.5. The gate, a little behind
    // the first piece, covers x from 6.1 to 6.9.
    player->SetPosition({5, 0, 5});
    for (const float z : {3.0f, 8.0f}) add("wall", {7, 2, z}, 12);
    for (const float x : {5.0f, 9.5f}) add("tree", {x, 2, 3}, 4);
    add("wall", {6.5f, 2, 4}, 0.8f);
    const auto layerAt = [&](Vec3 place) { return VRN_TouchMgr::HitAt(OnScreen(place))->object->layer; };
    const int ground = engine::LayerOf("ground"), wall = engine::LayerOf("wall");
    // The third pass shows that BringBack undoes the fading for taps as well: the ground behind
    // the piece is out of reach again.
    for (const bool hasFaded : {false, true, false}) {
        ObstacleFader::BringBack();
        if (hasFaded)
            ObstacleFader::Check(camera->node()->position(), player->GetPosition() + engine::kUp, Vec3(0), false);
        // The ray to (5, 0, 4.5) crosses z = 3 at a height of 1.44, below the wall's top at 4, so
        // it reaches the ground just when the faded piece lets it through. The ray to (6.5, 0,
        // 4.5) crosses the same piece, at x = 6.32, but then meets the gate at a height of 0.48.
        EXPECT_EQ(layerAt({5, 0, 4.5f}), hasFaded ? ground : wall);
        EXPECT_EQ(layerAt({9.5f, 0, 4.5f}), wall) << "the other piece";
        EXPECT_EQ(layerAt({6.5f, 0, 4.5f}), wall) << "a closed gate between it and the player";
        EXPECT_EQ(layerAt({5, 0.2f, 7.75f}), wall) << "behind the player";
    }
}

TEST_F(Taps, DoNothingDuringACutscene) {
    const Vec3 chest(0, 1, 0);
    auto* wolf = Stand<CMonsterObject>("monster", {5, 0, 5});
    // The same tap is sent during and after the story, so the story alone makes the difference
    // between no action and one.
    Fire(GE_CC_StoryStart, 1);
    Tap(wolf->GetPosition() + chest);
    EXPECT_EQ(Actions(), 0);
    Fire(GE_CC_StoryEnd, 1);
    Tap(wolf->GetPosition() + chest);
    EXPECT_EQ(Actions(), 1);
}

TEST_F(Taps, OnAPlantGatherIt) {
    Row("GetCollectCfg", 5, "click = 1, distance = 2, cast_time = 1500, tips = 'Herb'");
    auto* plant = Thing<VRN_CCollectionObject>("collect", {6, 0.5f, 1.5f});
    plant->m_ConfigID = 5;
    const Vec3 there = plant->GetPosition();
    // The plant is farther away than its gathering distance of 2, so the tap starts a run to it
    // instead of the gathering. It also ends auto-fight, as a tap on the ground does.
    CoreEntry::gAutoAIMgr()->SetAutoFight(true);
    Tap(there);
    EXPECT_TRUE(player->m_bRunToCollect);
    EXPECT_FALSE(CoreEntry::gAutoAIMgr()->AutoFight());
    // Undoes the run by hand, so that the next tap finds a standing player with no plant to run
    // to.
    player->StopMove(true);
    player->RequestChangeState(NewState(AS_STAND));
    player->m_bRunToCollect = false;

    plant->node()->SetPosition({3, 0.5f, 1.5f});
    Tap(plant->GetPosition());
    EXPECT_EQ(TakeTips(), "Herb ");
    EXPECT_EQ(player->curActorState(), AS_COLLECT);
    // The table's 1500 milliseconds become 1.5 seconds.
    EXPECT_EQ(player->collectTime, 1.5f);
    // A second tap while the player gathers mustn't start the progress bar again, so no tip
    // appears.
    Tap(plant->GetPosition());
    EXPECT_EQ(TakeTips(), "");
    player->RequestChangeState(NewState(AS_STAND));
    std::vector<std::int64_t> requested;
    // Records the ids that are sent to the server. Both passes below start a gathering on the
    // client, but only the id 77 may be requested.
    CoreEntry::gEventMgr()->AddListener(
        GE_CS_SEND_COLLECT, [&](GameEvent, EventArg event) { requested.push_back(event->longParameter); });
    for (const int id : {0, 77}) {  // the server doesn't know plants that scripts place, which have no id
        plant->serverID = id;
        Tap(plant->GetPosition());
        EXPECT_EQ(TakeTips(), "Herb ");
        EXPECT_EQ(player->curActorState(), AS_COLLECT);
        player->RequestChangeState(NewState(AS_STAND));
    }
    EXPECT_EQ(requested, std::vector<std::int64_t>{77});
    player->OnDead(0, nullptr);
    Tap(plant->GetPosition());
    EXPECT_EQ(TakeTips(), "revive ");
}

TEST_F(Taps, OnAChestDoNothingMoreOnceItIsRefusedOrGone) {
    for (const char* ring : {"fx_select", "fx_select_lv"})
        ShipFile(engine::Format("Effect/common/{0}.sceneobject", ring), "{}");
    // 9000 milliseconds are far more than the few frames of a case, so the opening doesn't run out
    // by itself and its end comes from the case.
    Row("GetCollectCfg", 5, "click = 1, distance = 2, cast_time = 9000, tips = 'Opening'");
    Fighter* wolf = Stand<Fighter>("monster", {4, 0, 4});
    // Asks for both kinds of ring and takes a yes to either as a ring on this entity.
    const auto hasRing = [](const CEntity& entity) {
        const VRN_SkillMgr& skills = *CoreEntry::gSkillMgr();
        return skills.IsRingWrong(*entity.node(), true) || skills.IsRingWrong(*entity.node(), false);
    };
    for (CActorObject* selected : {static_cast<CActorObject*>(nullptr), static_cast<CActorObject*>(wolf)})
        for (const char* end : {"refused", "gone", "stunned"}) {
            SCOPED_TRACE(end);
            auto* chest = Thing<VRN_CCollectionObject>("collect", {3, 0.5f, 1.5f});
            chest->m_ConfigID = 5, chest->serverID = 77;
            // The server's answer names the chest by its id 77, so the chest has to be registered
            // to be found.
            CoreEntry::gEntityMgr()->AddCollection(chest);
            player->SelectTarget(selected);
            Tap(chest->GetPosition());
            EXPECT_EQ(player->curActorState(), AS_COLLECT);
            EXPECT_TRUE(hasRing(*chest));
            MsgData_sStructDefResult answer;
            answer.cID = 77, answer.result = -1;
            // The comparison goes through std::string, as == between two char pointers would
            // compare addresses and not the text.
            if (end == std::string("refused")) TaskMgr::Instance()->OnStructResult(answer);
            if (end == std::string("gone")) chest->RecycleObj();
            if (end == std::string("stunned")) player->ChangeState(AS_STAND);
            Step();
            EXPECT_EQ(player->curActorState(), AS_STAND);
            // The chest's ring must not outlast the opening. The ring has to return to the wolf,
            // but just in the passes in which the wolf was selected before the tap.
            EXPECT_EQ(hasRing(*wolf), selected == wolf);
            CoreEntry::gEntityMgr()->RemoveCollectionByServerID(77);
            // A recycled chest has been given back already, so it isn't destroyed here a second
            // time.
            if (end != std::string("gone")) engine::DestroyNow(chest->object());
        }
}

// A player who strikes, lands, or poses in a new shape can't walk. The last order is carried out afterwards.
TEST_F(Taps, WaitUntilThePlayerCanWalk) {
    Row("GetSkillTable", 7, "showtype = 1");
    Row("GetCollectCfg", 5, "click = 1, distance = 2, cast_time = 1500, tips = 'Herb'");
    auto* plant = Thing<VRN_CCollectionObject>("collect", {7.5f, 0.5f, 1.5f});
    plant->m_ConfigID = 5;
    const Vec3 start(1.5f, 0, 1.5f), goal(4.5f, 0, 5.5f);
    // The ways of being busy share one form: true begins and false ends. The blow lasts as long as
    // m_isEndure is set, so the test ends it directly, whereas landing and posing also need half a
    // second to pass.
    const auto strike = [&](bool begins) {
        if (begins) player->RequestChangeState(NewState(AS_ATTACK, 7));
        player->mActorState()->m_isEndure = begins;
    };
    const auto land = [&](bool begins) {
        begins ? player->ShowEnterEfx() : Step(0.5);
        MapMgr::Instance()->IsSwtichMap = begins;
    };
    // end is where the player should be three seconds after the busy time, and an end equal to
    // start means that the order was dropped. For the plant at x = 7.5 it is x = 5.5, since the
    // player may gather from a distance of 2.
    const struct {
        const char* name;
        std::function<void()> gives;
        Vec3 end;
    } kOrders[] = {
        {"a tap on the ground", [&] { Tap(goal); }, goal},
        {"a tap on a plant", [&] { Tap(plant->GetPosition()); }, {5.5f, 0, 1.5f}},
        {"a walk to a quest", [&] { TaskMgr::Instance()->MoveToPos(goal, 0); }, goal},
        {"the last of two",
         [&] {
             Tap({3, 0, 3}), Tap(goal);
         },
         goal},
        {"a stop", [&] { Tap(goal), player->StopMove(true); }, start},
        {"a cutscene", [&] { Tap(goal), Fire(GE_CC_StoryStart, 1), Fire(GE_CC_StoryEnd, 1); }, start},
    };
    // Both branches of the conditional need the same type, so the result of ChangeState is cast to
    // void to match Step.
    const auto pose = [&](bool begins) { begins ? (void)player->ChangeState(AS_FIT) : Step(0.5); };
    for (const std::function<void(bool)>& busy :
         {std::function<void(bool)>(strike), std::function<void(bool)>(land), std::function<void(bool)>(pose)})
        for (const auto& order : kOrders) {
            SCOPED_TRACE(order.name);
            player->ChangeState(AS_STAND);
            player->SetPosition(start);
            busy(true);
            order.gives();
            Step(0.1);
            // While the player is busy, the position must stay exactly the same. A waiting walk
            // already counts as finding a path, which tells it apart from a dropped one.
            EXPECT_EQ(player->GetPosition(), start);
            EXPECT_EQ(player->AutoPathFind(), order.end != start);
            busy(false);
            Step(3);
            // The tolerance of 2.2 still tells the outcomes apart. A player who stayed at start
            // would be 5 units from the goal on the ground and 4 from the plant's, and one who
            // followed just the first of two taps would be about 2.9 away.
            EXPECT_LT(engine::Distance(player->GetPosition(), order.end), 2.2f);
            EXPECT_FALSE(player->AutoPathFind());
        }
}

TEST_F(Taps, OnAnNpcStartATalkOrAWalk) {
    Row("GetNPCCfg", 1, "id = 1, open_dialog = 1, type = 1");
    ShipFile("Effect/common/fx_select_lv.sceneobject", R"({"tag": "ring"})");
    auto* npc = Stand<CNpcObject>("npc", {4.5f, 0, 1.5f}, AT_NPC);
    // The sign of a talk is that the NPC has itself as its target. SetTarget(nullptr) removes the
    // sign before the next tap.
    const auto talks = [&] { return npc->m_SelectTargetObject.Get() == npc; };
    CoreEntry::gAutoAIMgr()->SetAutoFight(true);
    player->MoveToPos({7, 0, 1.5f}, true);
    Tap(npc->GetPosition() + Vec3(0, 1, 0));  // the player stops for the talk
    EXPECT_TRUE(talks());
    EXPECT_FALSE(CoreEntry::gAutoAIMgr()->AutoFight());
    EXPECT_FALSE(player->AutoPathFind());

    // Within a second after a tap on an NPC, only taps through `CameraControl` count.
    npc->SetTarget(nullptr);
    Tap(npc->GetPosition() + Vec3(0, 1, 0));
    EXPECT_FALSE(talks());
    TapOnArea(npc->GetPosition() + Vec3(0, 1, 0));
    EXPECT_TRUE(talks());
    EXPECT_TRUE(engine::FindTagged("ring"));
    // Once the NPC is far away, its ring has to be gone from the scene, not just left behind.
    npc->node()->SetPosition({90, 0, 90});
    Step();
    EXPECT_FALSE(engine::FindTagged("ring"));

    npc->SetTarget(nullptr);
    npc->node()->SetPosition({7, 0, 7});
    // The second lets the pause after the last tap on an NPC run out, so that a plain tap counts
    // again. From here (7, 0, 7) is too far for a talk, so the player walks there first.
    Step(1);
    Tap(npc->GetPosition() + Vec3(0, 1, 0));
    EXPECT_FALSE(talks());
    Step(3);
    EXPECT_LT(engine::Distance(player->GetPosition(), npc->GetPosition()), 3);

    npc->node()->SetPosition({2, 0, 2});
    Tap(npc->GetPosition() + Vec3(0, 1, 0));
    Step(0.2);
    // Drops the action of the tap on the NPC, so the count below belongs to the tap that follows.
    Actions();
    TapOnArea({6, 0, 2});  // the player changes their mind
    EXPECT_EQ(Actions(), 1);
}

TEST_F(Taps, CloseTheLevelUpGuide) {
    // When a touch begins, the tag of what lies under the finger decides, on both platforms: "UI"
    // closes the guide, and "levelupGuild" leaves it open.
    const struct {
        engine::Platform platform;
        const char* tag;
        bool closes;
    } kCases[] = {{engine::Platform::Android, "UI", true},
                  {engine::Platform::Android, "levelupGuild", false},
                  {engine::Platform::Editor, "UI", true},
                  {engine::Platform::Editor, "levelupGuild", false}};
    canvas->Add<engine::Image>();
    for (const auto& c : kCases) {
        engine::Device().platform = c.platform;
        canvas->tag = c.tag;
        // The reference turns false once its object is destroyed, which is how the test sees that
        // the guide has closed.
        const engine::Ref<SceneObject> guide = engine::NewObject("guide");
        guide->Add<VRN_LevelUpGuildTouch>();
        Step();
        EXPECT_TRUE(guide);
        Touch(TouchPhase::Began, {500, 500});
        EXPECT_EQ(!guide, c.closes) << c.tag;
        Touch(TouchPhase::Stationary, {500, 500});  // on a phone, a touch that stays closes it in any case
        EXPECT_EQ(!guide, c.closes || c.platform == engine::Platform::Android) << c.tag;
        Touch(TouchPhase::Ended, {500, 500});
        if (guide) engine::DestroyNow(guide.Get());
    }
}

TEST_F(Taps, OnTheGroundReachTheCallbackOfTouchMove) {
    std::vector<Vec3> goals;
    auto* mover = engine::NewObject("mover")->Add<VRN_TouchMove>();
    // The callback must find m_bAutoMove cleared already, although the frame before the tap had
    // set it.
    mover->SetCallbackMoveFun([&](Vec3 goal, bool changesState) {
        goals.push_back(goal);
        EXPECT_TRUE(changesState);
        EXPECT_FALSE(player->m_bAutoMove);
    });
    // With the stick hidden, a tap isn't carried out as an ordinary walk, so a goal can reach just
    // this callback. Outside of the main city it isn't called either. The first frame within the
    // city sets m_bAutoMove, and from then on a tap goes through.
    CoreEntry::gJoystickMgr()->SetIsShow(false);
    Tap({3, 0, 3});
    EXPECT_TRUE(goals.empty());
    MapMgr::Instance()->InMainCity = true;
    Step();
    EXPECT_TRUE(player->m_bAutoMove);
    Tap({3, 0, 3});
    ASSERT_EQ(goals.size(), 1u);
    EXPECT_LT(engine::Distance(goals[0], {3, 0, 3}), 0.01f);
}

// ---- skill buttons

constexpr const char* kBar =
    R"({"name": "Skills", "rect": {}, "components": [{"class": "VRN_SkillUIParentImpl", "fields": {
    "SillUI": {"node": "Normal"}, "SillUIHiti": {"node": "Changed"},
    "SkillButton": [{"node": "Normal/2", "class": "VRN_SkillButtonImpl"}, {"node": "Normal/3", "class": "VRN_SkillButtonImpl"},
                    {"node": "Normal/4", "class": "VRN_SkillButtonImpl"}],
    "SkillHetiButton": [null, {"node": "Changed/1001", "class": "VRN_SkillButtonImpl"}],
    "SkillCell_Morph": {"node": "Morph", "class": "VRN_SkillButtonImpl"}}}],
  "children": [
    {"name": "Normal", "rect": {}, "children": [
      {"template": "UI/Templates/Main/SkillButton", "name": "1", "components": [{"class": "VRN_SkillButtonImpl", "fields": {"buttonindex": 1}}]},
      {"template": "UI/Templates/Main/SkillButton", "name": "2", "rect": {"pos": [100, 0]},
       "components": [{"class": "GuideElement"}, {"class": "VRN_SkillButtonImpl", "fields": {"buttonindex": 2,
         "guidewidget": {"node": "Normal/2", "class": "GuideElement"}}}]},
      {"template": "UI/Templates/Main/SkillButton", "name": "3", "components": [{"class": "VRN_SkillButtonImpl", "fields": {"buttonindex": 3}}]},
      {"template": "UI/Templates/Main/SkillButton", "name": "4", "components": [{"class": "VRN_SkillButtonImpl", "fields": {"buttonindex": 4}}]}]},
    {"name": "Changed", "rect": {}, "children": [
      {"template": "UI/Templates/Main/SkillButton", "name": "1001", "components": [{"class": "VRN_SkillButtonImpl", "fields": {"buttonindex": 1001}}]}]},
    {"name": "AttackBtn", "rect": {"pos": [0, 200]}, "components": [{"class": "Image"}, {"class": "Button"}]},
    {"template": "UI/Templates/Main/SkillButton", "name": "Morph", "components": [{"class": "GuideElement"}, {"class": "VRN_SkillButtonImpl", "fields": {
       "buttonindex": 6, "EnergyBall": {"node": "Morph/Ball"}, "guidewidget": {"node": "Morph", "class": "GuideElement"}}}],
     "children": [
       {"name": "CellEffect", "rect": {}}, {"name": "ImageBeautyLock", "rect": {}},
       {"name": "Ball", "rect": {}, "children": [
         {"name": "qiu", "components": [{"class": "MeshRenderer", "fields": {"materials": [{"asset": "Model/hero/skin", "kind": "material"}]}}]}]}]}]})";

// Builds a bar whose buttons and skills are tied by numbers: button 2 has the group 102 and the
// skill 10200, the group "Changed" holds button 1001, and the morph button is number 6. Button 4
// starts without a skill. The bar reads shared tables and player data, so a test changes a row or
// the skill list first and then fires the event that makes the buttons look again.
class SkillButtons : public Controls {
protected:
    void SetUp() override {
        Controls::SetUp();
        Row("GetMapCfg", 1, "path = 'grid', type = 1, can_change = true, name = 'Field'");
        const struct {
            int group, button;
            const char* more;
        } kSkills[] = {{101, 1, ""},
                       {102, 2, "group_cd_id = 9, needLvl = 5,"},
                       {103, 3, "group_cd_id = 9,"},
                       {106, 6, ""},
                       {111, 1001, ""}};
        // Rows and skills are in place before the bar is made, so its buttons can show them
        // without a further event. The skills 10200 and 10300 share the cooldown group 9.
        for (const auto& s : kSkills) {
            PlayerData::Instance()->SkillData().Skills[s.group] = s.group * 100;
            Row("GetSkillGroupIndexTable", s.group, engine::Format("bindSkillButtonID = {0}", s.button));
            Row("GetSkillTable", s.group * 100,
                std::string(s.more) + "showtype = 1, min_dis = 2, icon = 'Skill:x'");
        }
        Row("GetSkilllimitTable", 0, "limit_levels = '1#1#1#1#1#5#10#20'");
        // At level 9 the entries 10 and 20 of the list above are still ahead, which leaves button
        // 4 locked and gives the tests two levels to reach.
        PlayerData::Instance()->BaseAttr.SetLevel(9);
        LuaMgr::DoString("t_MainPanelUI = {}");
        ShipFile("ui/bar.sceneobject", kBar);
        bar = Make("ui/bar", canvas->node());
        Step(0.06);
        ClearLog();
    }
    // Paths are relative to the bar. The part has to exist, since the helpers below use the result
    // at once. The expectation puts a wrong path into the report before that.
    engine::Node* Find(const std::string& path) const {
        engine::Node* found = bar->node()->Child(path);
        EXPECT_TRUE(found) << path;
        return found;
    }
    VRN_SkillButtonImpl& Button(const std::string& path) const { return *Find(path)->Get<VRN_SkillButtonImpl>(); }
    engine::Image& Mask(const std::string& path) const { return *Find(path + "/Image_Cd")->Get<engine::Image>(); }
    engine::Text& Countdown(const std::string& path) const {
        return *Find(path + "/Label_CD")->Get<engine::Text>();
    }
    // Returns the names of the button's visible parts.
    std::string Seen(const std::string& path) const {
        std::string parts;
        for (const auto& part : Find(path)->Children()) {
            // A part without a graphic, such as Ball, counts as visible when it is active. One
            // with a graphic must be enabled as well, since the mask and the countdown can be
            // switched off that way while their objects stay active.
            const auto* graphic = part->Get<engine::Graphic>();
            if (part->Owner()->Active() && (!graphic || graphic->enabled())) parts += part->Name() + " ";
        }
        return parts;
    }
    // Looks at the part's own flag, so the answer doesn't depend on whether the group around the
    // button is shown.
    bool Locked(const std::string& path) const { return Find(path + "/Image_Disable")->Owner()->ActiveSelf(); }
    // Starts cooldowns, as the server's answer to a cast does.
    void Cool(int skill, int milliseconds, int group = 0, int groupTime = 0) {
        auto cooldown = std::make_shared<MsgData_sCooldown>();
        // The message names the player as the caster. Both times are in milliseconds, and the
        // defaults send no group.
        cooldown->CasterID = player->serverID;
        cooldown->SkillID = skill;
        cooldown->CD = milliseconds;
        cooldown->GroupID = group;
        cooldown->GroupCD = groupTime;
        Fire(GE_SKILL_MAGICCOLLDOWN, cooldown);
    }
    int Casts() { return std::exchange(events[GE_NOTIFY_CAST_SKILL], 0); }
    // The event carries the level before the change, so that level is read before the new one is
    // set. Listeners find the new level in the player's data.
    void LevelUp(int to) {
        const int before = PlayerData::Instance()->BaseAttr.Level();
        PlayerData::Instance()->BaseAttr.SetLevel(to);
        Fire(GE_PLAYER_LV, before);
    }
    // The middle of the screen, where a part with position 0 stands. An offset in the template is
    // the same number of pixels here, so Center() + (100, 0) touches button 2.
    Vec2 Center() const { return {960, 540}; }

    SceneObject* bar = nullptr;
};

TEST_F(SkillButtons, ShowOnlyWhatThePlayerCanUse) {
    // Runs a frame and lists the visible parts of five buttons in one string, separated by bars.
    // The order of the buttons is fixed, and a button without visible parts leaves just its bar.
    const auto looks = [&] {
        Step();
        std::string all;
        for (const char* button : {"Normal/2", "Normal/3", "Normal/4", "Changed/1001", "Morph"})
            all += Seen(button) + "| ";
        return all;
    };
    EXPECT_EQ(looks(),
              "Image_SkillIcon | Image_SkillIcon | Image_Disable OpenLevel | Image_SkillIcon | "
              "Image_SkillIcon Image_Cd CellEffect Ball | ");
    // A cooldown adds mask and countdown to button 2. The morph button showed its mask before, so
    // it gains just the countdown and loses CellEffect until it is ready again.
    Cool(10200, 5000);
    Cool(10600, 5000);
    EXPECT_EQ(looks(),
              "Image_SkillIcon Image_Cd Label_CD | Image_SkillIcon | Image_Disable OpenLevel | Image_SkillIcon | "
              "Image_SkillIcon Image_Cd Label_CD Ball | ");
    // On a map that doesn't allow changing, button 1001 and the morph button lock, while the
    // ordinary buttons stay as they were. The event makes the bar look at the new row.
    Row("GetMapCfg", 1, "path = 'grid', type = 1, can_change = false");
    Fire(GE_SKILL_LIST, EventParameter::Get());
    EXPECT_EQ(looks(),
              "Image_SkillIcon Image_Cd Label_CD | Image_SkillIcon | Image_Disable OpenLevel | Image_Disable | "
              "Image_Cd Image_Disable ImageBeautyLock | ");
    // Another role has no skills yet for some buttons, and one whose level it hasn't reached.
    Row("GetMapCfg", 1, "path = 'grid', type = 1, can_change = true");
    Fire(GE_SKILL_LIST, EventParameter::Get());
    EXPECT_TRUE(looks().ends_with("| Image_SkillIcon Image_Cd Label_CD Ball | "));
    auto& skills = PlayerData::Instance()->SkillData().Skills;
    skills.erase(102), skills.erase(106), skills.erase(111), skills[104] = 10400;
    Row("GetSkillGroupIndexTable", 104, "bindSkillButtonID = 4");
    Row("GetSkillTable", 10400, "showtype = 1, min_dis = 2, icon = 'Skill:x', needLvl = 10");
    Fire(GE_SKILL_LIST, EventParameter::Get());
    EXPECT_EQ(
        looks(),
        "| Image_SkillIcon | Image_SkillIcon Image_Disable OpenLevel | Image_Disable | Image_Cd Image_Disable | ");
    // Button 4 now has the skill 10400, which shows its icon but needs level 10 while the player
    // has 9. Neither holding nor lifting may cast it.
    Button("Normal/4").OnPress(true);
    Step(0.5);
    Button("Normal/4").OnPress(false);
    EXPECT_EQ(Casts(), 0);
    Button("Morph").OnClick();
    EXPECT_EQ(TakeTips(), "no hero ");
    // The tables have no opening levels for its profession.
    Row("GetSkilllimitTable", 2, "limit_levels = '1#1'");
    PlayerData::Instance()->BaseAttr.SetProf(2);
    Fire(GE_SKILL_LIST, EventParameter::Get());
    // This profession's list has two entries and none for button 4, so nothing keeps the button
    // locked.
    EXPECT_FALSE(Locked("Normal/4"));
}

TEST_F(SkillButtons, TheTargetButtonSelectsAnEnemyNearby) {
    const auto tap = [&] {
        for (const TouchPhase phase : {TouchPhase::Began, TouchPhase::Ended})
            Touch(phase, Center() + Vec2(0, 200));
        return player->m_SelectTargetObject.Get();
    };
    Row("GetCampCfg", 1, "faction1 = 1, faction2 = 2");
    // At a distance of 11 the enemy is out of the button's reach. Two units closer, at 9, a tap
    // selects it.
    Fighter* wolf = NewActor(AT_MONSTER, player->GetPosition() + Vec3(0, 0, 11));
    player->mFaction = 1, wolf->mFaction = 2;
    EXPECT_FALSE(tap());
    wolf->node()->Translate({0, 0, -2});
    EXPECT_EQ(tap(), wolf);
}

TEST_F(SkillButtons, ATapCastsAndHoldingRepeats) {
    const Vec2 second = Center() + Vec2(100, 0);
    Touch(TouchPhase::Began, second);
    // The press alone casts nothing, as a short tap casts when the finger lifts. Until then the
    // button is drawn at 0.95 of its size.
    EXPECT_EQ(Casts(), 0);
    EXPECT_FLOAT_EQ(Find("Normal/2")->localScale().x, 0.95f);
    Touch(TouchPhase::Ended, second);
    EXPECT_EQ(Casts(), 1);
    EXPECT_EQ(Find("Normal/2")->localScale().x, 1);
    // The check above has reset the count, so the one cast expected here belongs to the attack
    // button, whose press and lift are called directly.
    for (const bool pressed : {true, false}) Button("Normal/1").OnPress(pressed);
    EXPECT_EQ(Casts(), 1) << "the attack button";

    Touch(TouchPhase::Began, second);
    Step(1);
    // A held button casts about every 0.1 seconds, hence ten times in a second, give or take one.
    EXPECT_NEAR(Casts(), 10, 1);
    // 1500 milliseconds are cut to one second. After 0.5 the button must be quiet. Another 1.5
    // seconds later, the same press must have begun to repeat by itself.
    Cool(10200, 1500);
    Step(0.5);
    EXPECT_EQ(Casts(), 0);
    Step(1.5);
    EXPECT_GT(Casts(), 2);
    // A press ends when its button is hidden, or when the system cancels the touch.
    bar->SetActive(false);
    bar->SetActive(true);
    Step(0.5);
    EXPECT_EQ(Casts(), 0);
    Touch(TouchPhase::Ended, second);
    Touch(TouchPhase::Began, second);
    // Empties the count, so that the check after the cancel shows whether the cancel itself casts,
    // as a lift would.
    Casts();
    Touch(TouchPhase::Canceled, second);
    EXPECT_EQ(Casts(), 0);
    EXPECT_EQ(Find("Normal/2")->localScale().x, 1);
    // So does a cutscene, in which the player may be free to strike.
    Touch(TouchPhase::Began, second);
    Fire(GE_CC_StoryStart, 1);
    Casts();
    Step(0.5);
    EXPECT_EQ(Casts(), 0);
    Touch(TouchPhase::Ended, second);
    EXPECT_EQ(Casts(), 0);
    // The story hasn't ended, yet a new press repeats as usual. The start of the story dropped
    // just the press that was under way.
    Touch(TouchPhase::Began, second);
    Step(0.5);
    EXPECT_GT(Casts(), 2);
}

TEST_F(SkillButtons, StayHeldUntilTheLastFingerLifts) {
    const Vec2 second = Center() + Vec2(100, 0);
    Touch(TouchPhase::Began, second, 1);
    Touch(TouchPhase::Began, second, 2);
    Touch(TouchPhase::Ended, second, 2);
    // Empties the count after the second finger's lift, so the casts that follow come from the
    // finger that is still down.
    Casts();
    Step(0.5);
    EXPECT_GT(Casts(), 2);
    EXPECT_FLOAT_EQ(Find("Normal/2")->localScale().x, 0.95f);
    Touch(TouchPhase::Ended, second, 1);
    Casts();
    Step(0.5);
    EXPECT_EQ(Casts(), 0);

    // A finger whose press ended with the bar no longer counts.
    Touch(TouchPhase::Began, second, 1);
    bar->SetActive(false);
    bar->SetActive(true);
    // Finger 1 is still on the screen, but its press was dropped with the bar. The lift of finger
    // 2 is therefore the last one: it casts once, and nothing repeats afterwards.
    Touch(TouchPhase::Began, second, 2);
    Touch(TouchPhase::Ended, second, 2);
    EXPECT_EQ(Casts(), 1);
    Step(0.5);
    EXPECT_EQ(Casts(), 0);
}

// On a slow network, a second tap or a held button must not cast the skill again before the server's answer.
TEST_F(SkillButtons, CastASkillOnceForEachAnswer) {
    const auto refuse = [] {
        auto failed = std::make_shared<MsgData_sCastMagic>();
        failed->SkillID = 10200;
        Fire(GE_SC_CASTSKILL, failed);
    };
    // casts is what a tap gives once the answer has come. Without an answer it is 0, because the
    // skill is still waiting for one. A plain attack, or a skill whose cooldown is 0, doesn't wait
    // and can be cast again at once.
    const struct {
        const char* name;
        int showType, cooldown;
        std::function<void()> answer;
        int casts;
    } kCases[] = {
        {"no answer", 1, 5000, [] {}, 0},
        {"refused", 1, 5000, refuse, 1},
        {"confirmed without a cooldown", 1, 5000, [&] { Cool(10200, 0); }, 1},
        {"lost with the connection", 1, 5000, [&] { Step(2); }, 1},
        {"a plain attack", 2, 5000, [] {}, 1},
        {"a skill without a cooldown", 1, 0, [] {}, 1},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        // Forgets what the case before left waiting, so a case doesn't depend on its neighbors.
        VRN_ModuleMgr::MM()->GSkillCastMgr->OnCleanupUserData();
        Row("GetSkillTable", 10200,
            engine::Format("showtype = {0}, cd = {1}, min_dis = 2, icon = 'Skill:x'", c.showType, c.cooldown));
        // Puts the skill into the state right after a cast by the client: from here on it waits
        // for the server.
        VRN_ModuleMgr::MM()->GSkillCastMgr->UpdateClientCDTime(10200);
        // For the lost connection the answer is two seconds of time. The waiting has to end within
        // them, or the skill would stay blocked.
        c.answer();
        Touch(TouchPhase::Began, Center() + Vec2(100, 0));
        Touch(TouchPhase::Ended, Center() + Vec2(100, 0));
        EXPECT_EQ(Casts(), c.casts);
        player->ChangeState(AS_STAND);
    }
}

TEST_F(SkillButtons, LetASkillWaitForTheEndOfABlow) {
    const Vec2 second = Center() + Vec2(100, 0);
    // A blow that lasts until the test ends it. While m_isEndure is set, an ordinary skill has to
    // wait, and after it is cleared the waiting order runs in one of the next frames.
    const auto strike = [&](bool begins) {
        if (begins) player->RequestChangeState(NewState(AS_ATTACK, 10100));
        player->mActorState()->m_isEndure = begins;
    };
    const auto showType = [](int type) {
        Row("GetSkillTable", 10200, engine::Format("showtype = {0}, min_dis = 2, icon = 'Skill:x'", type));
    };
    const auto nothing = [] {};
    constexpr int kMagicKey = 63, kBreaksOthers = 97;
    // before prepares the skill, and after happens while the order waits. atOnce counts the casts
    // during the blow, later those after it. Steering that goes on and taps on the attack button
    // leave the order in place, whereas another order, a cutscene or a new touch of the joystick
    // drops it.
    const struct {
        const char* name;
        std::function<void()> before, after;
        int atOnce, later;
    } kCases[] = {
        {"a skill", nothing, nothing, 0, 1},
        {"steering goes on", nothing,
         [&] {
             player->PlayerMoveToDir({0, 0, 1}), player->PlayerStopMove();
         },
         0, 1},
        {"the attack button is tapped on", nothing,
         [] {
             VRN_ModuleMgr::MM()->GSkillCastMgr->PressingButton(1);
             VRN_ModuleMgr::MM()->GSkillCastMgr->PressedButton(1);
         },
         0, 1},
        {"another order", nothing, [&] { player->TakeOrder([] { return false; }); }, 0, 0},
        {"a cutscene", nothing, [&] { Fire(GE_CC_StoryStart, 1), Fire(GE_CC_StoryEnd, 1); }, 0, 0},
        {"a new touch of the joystick", nothing, [] { Fire(GE_JOYSTICK_DOWN); }, 0, 0},
        {"a magic key", [&] { showType(kMagicKey); }, nothing, 1, 0},
        {"a skill that ends the blow", [&] { showType(kBreaksOthers); }, nothing, 1, 0},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        showType(1);
        c.before();
        strike(true);
        Touch(TouchPhase::Began, second);
        Touch(TouchPhase::Ended, second);
        EXPECT_EQ(Casts(), c.atOnce);
        c.after();
        Step(0.1);
        strike(false);
        Step(0.1);
        EXPECT_EQ(Casts(), c.later);
        const bool isMagicKey = player->GetCurSkillDesc(10200).GetOr<int>("showtype") == kMagicKey;
        // The sum is 1 when the skill was cast in one of the two phases, and then it must be the
        // player's current skill. A magic key is the exception: it is cast without becoming the
        // current skill.
        EXPECT_EQ(player->m_curCastSkillID == 10200, c.atOnce + c.later == 1 && !isMagicKey);
        player->ChangeState(AS_STAND);
    }

    // Of several skills, the player casts the last one.
    showType(1);
    strike(true);
    // Both taps fall into the same blow. The second order replaces the first, so one cast remains,
    // and it is that of 10300.
    for (const char* button : {"Normal/2", "Normal/3"})
        for (const bool pressed : {true, false}) Button(button).OnPress(pressed);
    strike(false);
    Step(0.1);
    EXPECT_EQ(Casts(), 1);
    EXPECT_EQ(player->m_curCastSkillID, 10300);
    player->ChangeState(AS_STAND);

    // The button is held long enough to begin the blow: lifting the finger orders no second one.
    showType(1);
    Touch(TouchPhase::Began, second);
    // 0.11 seconds is just past the first repeat at 0.1, so the press has cast once before the
    // finger lifts.
    Step(0.11);
    EXPECT_EQ(Casts(), 1);
    player->mActorState()->m_isEndure = true;
    Touch(TouchPhase::Ended, second);
    strike(false);
    Step(0.1);
    EXPECT_EQ(Casts(), 0);
    strike(true);
    Touch(TouchPhase::Began, second);
    Step(0.5);
    EXPECT_EQ(Casts(), 0) << "a held button waits for the end of the blow";
    // The cancel ends the held press without leaving an order, so the cast expected below can come
    // only from the tap that follows.
    Touch(TouchPhase::Canceled, second);
    Touch(TouchPhase::Began, second);  // but another tap does
    Touch(TouchPhase::Ended, second);
    strike(false);
    Step(0.1);
    EXPECT_EQ(Casts(), 1);

    // A tap on a skill without a cooldown casts it once, although the player can't move at first.
    player->ChangeState(AS_STAND);
    Listeners stiffens;
    // Locks the player in the moment of the cast. If the lift had also left an order waiting, it
    // would be carried out when the lock is gone, and the count would be 2.
    stiffens.On(GE_NOTIFY_CAST_SKILL, [&](GameEvent, EventArg) { player->mActorState()->m_isEndure = true; });
    Touch(TouchPhase::Began, second);
    Touch(TouchPhase::Ended, second);
    stiffens.Clear();
    strike(false);
    Step(0.1);
    EXPECT_EQ(Casts(), 1);

    // These don't replace an order that waits.
    const std::pair<const char*, std::function<void()>> kOthers[] = {
        {"a magic key", [&] { showType(kMagicKey); }},
        {"a skill whose cooldown the server hasn't confirmed yet",
         [] {
             Row("GetSkillTable", 10200, "showtype = 1, cd = 5000, icon = 'Skill:x'");
             VRN_ModuleMgr::MM()->GSkillCastMgr->UpdateClientCDTime(10200);
         }},
        {"a skill that cools down", [&] { Cool(10200, 5000); }},
    };
    for (const auto& [name, prepare] : kOthers) {
        SCOPED_TRACE(name);
        strike(true);
        bool walks = false;
        // The order notes whether it was called with the player out of the blow. A call during the
        // blow returns false and leaves walks false, so the check at the end proves that this
        // order was still there when the blow ended.
        player->TakeOrder([&] { return walks = !player->IsInEndure(); });
        prepare();
        Touch(TouchPhase::Began, second);
        Touch(TouchPhase::Ended, second);
        strike(false);
        Step();
        EXPECT_TRUE(walks);
    }
}

TEST_F(SkillButtons, TellAGuideOnceOfEachTap) {
    auto* panel = canvas->Add<PanelBase>();
    panel->SetPanelName("Main");
    std::string clicks;
    // The event's text holds the panel's name and that of the touched widget, so this string shows
    // the number of clicks as well as their order.
    CoreEntry::gEventMgr()->AddListener(GE_UI_GUIDE_CLICK, EventMgr::EventFunction([&](GameEvent, EventArg e) {
                                            clicks += e->stringParameter + " ";
                                        }));
    Find("Morph")->AsRect()->SetAnchoredPosition({-100, 0});
    // At 100 stands button 2, at -100 the morph button that was moved there above. A finger that
    // slides 15 pixels between press and lift still makes one tap, with one event for the guide
    // and one cast.
    for (const float x : {100, -100})
        for (const float slide : {0, 15}) {
            Touch(TouchPhase::Began, Center() + Vec2(x, 0));
            Touch(TouchPhase::Moved, Center() + Vec2(x + slide, 0));
            Touch(TouchPhase::Ended, Center() + Vec2(x + slide, 0));
        }
    EXPECT_EQ(clicks, "Main,2 Main,2 Main,Morph Main,Morph ");
    EXPECT_EQ(Casts(), 4);
}

// Skills arrive when the player learns them, or when the server adds them.
TEST_F(SkillButtons, TakeNewSkills) {
    for (const GameEvent ge : {GE_SKILL_LEARN, GE_SKILL_ADD}) {
        // Learning fills button 4 from group 104, and adding fills button 5 from group 105, so the
        // second event can't pass on the strength of the first.
        const int button = ge == GE_SKILL_LEARN ? 4 : 5, group = 100 + button;
        EXPECT_FALSE(player->m_skillBindsDict.contains(button));
        PlayerData::Instance()->SkillData().Skills[group] = group * 100;
        Row("GetSkillGroupIndexTable", group, engine::Format("bindSkillButtonID = {0}", button));
        Row("GetSkillTable", group * 100, "showtype = 1, min_dis = 2, icon = 'Skill:x'");
        // The data and the rows come first, since the event carries just the id of the skill and
        // the button's number has to be looked up.
        Fire(ge, group * 100);
        EXPECT_EQ(player->m_skillBindsDict[button], group * 100);
    }
    PlayerData::Instance()->SkillData().Skills[103] = 10301;  // the next level of a skill
    Row("GetSkillTable", 10301, "showtype = 1, min_dis = 2, icon = 'Skill:x'");
    Fire(GE_SKILL_UPGRADE, 10301);
    EXPECT_EQ(Button("Normal/3").skillID, 10301);
    VRN_SkillCastMgr& casts = *VRN_ModuleMgr::MM()->GSkillCastMgr;
    casts.PressButton(2);
    EXPECT_EQ(Casts(), 1);
    // The skill leaves the data before the event is fired. A binding that stayed would still cast
    // 10200 when button 2 is pressed.
    PlayerData::Instance()->SkillData().Skills.erase(102);
    Fire(GE_SKILL_REMOVE, 10200);
    casts.PressButton(2);
    EXPECT_EQ(Casts(), 0);
    EXPECT_FALSE(player->m_skillBindsDict.contains(2));
}

TEST_F(SkillButtons, ShowIconsAndThoseOfTransferredSkills) {
    // The stub turns a skill into the one with the next id, so 10200 becomes 10201. There are rows
    // for 10101 and 10201 below, but none for 10301 or 10601.
    LuaMgr::DoString(
        "ModelManager.TransformModel = {GetTranSkillID = function(role, skill) return skill + 1 end}");
    ShipSample("UI/Atlas");
    for (const int skill : {10101, 10201}) Row("GetPassiveSkillTable", skill, "icon = 'Skill:roar'");
    for (const int skill : {10100, 10200, 10300, 10600}) Row("GetSkillTable", skill, "icon = 'Skill:blade'");
    Fire(GE_EU_SKILL_UPDATEICON);
    const auto icon = [&](const std::string& button) {
        return Find(button + "/Image_SkillIcon")->Get<engine::Image>()->sprite->name;
    };
    // The attack button keeps its own icon, although 10101 has a row with another one. Button 2
    // takes the icon of the skill that it became.
    EXPECT_EQ(icon("Normal/1"), "blade");
    EXPECT_EQ(icon("Normal/2"), "roar");
    EXPECT_EQ(icon("Normal/3"), "blade");  // became a skill without a row
    EXPECT_EQ(icon("Morph"), "blade");
    for (const int skill : {10100, 10600}) Row("GetSkillTable", skill, "icon = 'Skill:whirl'");
    Fire(GE_SKILL_LIST, EventParameter::Get());
    for (const char* button : {"Normal/1", "Morph"}) EXPECT_EQ(icon(button), "whirl");
    Row("GetSkillTable", 10300, "showtype = 1");
    Fire(GE_EU_SKILL_UPDATEICON);
    EXPECT_EQ(Seen("Normal/3"), "") << "not the icon of another skill";
}

TEST_F(SkillButtons, AlsoCastWhenTheCastModulePressesThem) {
    VRN_SkillCastMgr& casts = *VRN_ModuleMgr::MM()->GSkillCastMgr;
    // PressButton is a whole tap in one call. PressingButton and PressedButton are its two halves,
    // and the pair gives one cast as well.
    casts.PressButton(2);
    EXPECT_EQ(Casts(), 1);
    EXPECT_TRUE(casts.IsPressButtonHandled());
    casts.PressButton(4);  // the button has no skill
    EXPECT_EQ(Casts(), 0);
    casts.PressingButton(2);
    casts.PressedButton(2);
    EXPECT_EQ(Casts(), 1);

    // Holding button 2 leaves the flag set, whereas holding button 1 clears it until the button is
    // released.
    casts.PressingButton(2);
    EXPECT_TRUE(player->CanBeControlledByInputFromNormalAttack);
    casts.PressedButton(2);
    casts.PressingButton(1);  // the joystick can't interrupt a normal attack
    Step(1.5);
    EXPECT_FALSE(player->CanBeControlledByInputFromNormalAttack);
    casts.PressedButton(1);
    EXPECT_TRUE(player->CanBeControlledByInputFromNormalAttack);
}

TEST_F(SkillButtons, ShowTheCooldown) {
    EXPECT_FALSE(Mask("Normal/2").enabled() || Countdown("Normal/2").enabled());
    EXPECT_FALSE(Find("Normal/2/CooolEffect")->Owner()->ActiveSelf());  // new skills don't flash
    Cool(10200, 4500);
    EXPECT_EQ(Countdown("Normal/2").text, "4");
    Step(1.5);  // a cooldown is cut to whole seconds: 2.5 of 4 are left
    EXPECT_EQ(Countdown("Normal/2").text, "2");
    EXPECT_NEAR(Mask("Normal/2").fillAmount, 2.5 / 4, 0.02);
    // 1.5 + 2.52 = 4.02 seconds, just past the end of the 4. The flash begins there and must be
    // over 0.6 seconds later.
    Step(2.52);
    EXPECT_FALSE(Mask("Normal/2").enabled() || Countdown("Normal/2").enabled());
    EXPECT_TRUE(Find("Normal/2/CooolEffect")->Owner()->ActiveSelf());
    Step(0.6);
    EXPECT_FALSE(Find("Normal/2/CooolEffect")->Owner()->ActiveSelf());

    // The longer cooldown counts: here that of the group, which applies to the group's other skill, too.
    Row("GetSkillTable", 10200, "group_cd_id = 9, group_cd = 3000, showtype = 1, icon = 'Skill:x'");
    // The skill's own cooldown is 1 second and the group's is 3. The message doesn't name 10300,
    // but its row has the group 9 too, so both buttons count down from 3. The attack button
    // belongs to no group and stays as it was.
    Cool(10200, 1000, 9, 3000);
    EXPECT_EQ(Countdown("Normal/3").text, "3");
    Step(1);
    EXPECT_EQ(Countdown("Normal/2").text, "2");
    EXPECT_EQ(Countdown("Normal/3").text, "2");
    EXPECT_FALSE(Countdown("Normal/1").enabled());
    // The order of the ids matters: cancelling 10300 must leave button 2 cooling down, and
    // cancelling 10200 then ends its countdown.
    for (const int skill : {10300, 10200}) {  // a script reports that a cooldown was cancelled
        Fire(GE_EU_ONCANCELSKILLCOOL,
             [&](EventParameter& p) { p.intParameter1 = skill, p.intParameter2 = player->m_nEntity; });
        EXPECT_EQ(Countdown("Normal/2").enabled(), skill == 10300);
    }
}

// A template may lack parts, and may show those that appear later.
TEST_F(SkillButtons, WorkWithTheirPartsInAnyTemplate) {
    const auto parts = {"Image_SkillIcon", "Image_Cd", "Label_CD", "Image_Disable", "OpenLevel", "CooolEffect"};
    for (const std::string missing : {"nothing", "Image_SkillIcon", "Label_CD", "Image_Disable", "OpenLevel",
                                      "CooolEffect", "Image_Cd, Label_CD, Image_Disable"}) {
        SCOPED_TRACE(missing);
        engine::DestroyNow(bar);
        bar = engine::NewObject("bar", std::make_unique<engine::RectNode>(), canvas->node());
        // The parent stays inactive until the button has its index, so the button belongs to skill
        // 10200 from its first active frame.
        bar->SetActive(false);
        Make("UI/Templates/Main/SkillButton", bar->node())->name = "SkillButton";
        // Gives a part's name as Seen would print it, or nothing if this pass leaves the part out.
        // It searches the text in missing, which may name several parts at once.
        const auto unlessMissing = [&](const std::string& part) {
            return missing.find(part) == std::string::npos ? part + " " : "";
        };
        for (const char* part : parts) {
            SceneObject* object = Find(std::string("SkillButton/") + part)->Owner();
            // Switches on even the parts that belong to a cooldown or a lock, so the button has to
            // hide them by itself.
            object->SetActive(true);
            if (unlessMissing(part).empty()) engine::DestroyNow(object);
        }
        const std::string icon = unlessMissing("Image_SkillIcon");
        const std::string countdown = unlessMissing("Image_Cd") + unlessMissing("Label_CD");
        auto* button = Find("SkillButton")->Owner()->Add<VRN_SkillButtonImpl>();
        button->buttonindex = 2;
        bar->SetActive(true);
        Step();
        player->RebindSkillButton();
        button->OpenAtLevel(1);
        EXPECT_EQ(Seen("SkillButton"), icon);
        Cool(10200, 1000);
        Step();
        EXPECT_EQ(Seen("SkillButton"), icon + countdown);
        // Two seconds cover the cooldown of one second and the flash after it, so just the icon
        // may be left.
        Step(2);
        EXPECT_EQ(Seen("SkillButton"), icon);
    }
}

TEST_F(SkillButtons, UnlockAtThePlayersLevel) {
    EXPECT_FALSE(Locked("Normal/2"));
    EXPECT_FALSE(Locked("Normal/3"));
    EXPECT_TRUE(Locked("Normal/4"));
    // The text comes from the Lua stub: 127 is the id of the text, and the number after the colon
    // is the level that opens the button.
    EXPECT_EQ(Find("Normal/2/OpenLevel")->Get<engine::Text>()->text, "127:5");
    EXPECT_EQ(Find("Normal/4/OpenLevel")->Get<engine::Text>()->text, "127:10");  // has no skill yet
    ShipSample("UI/Templates/root");
    // Registers the note as a panel with a sample template. InitBase comes afterwards, since the
    // entry has to be in the table when the panels are set up.
    LuaMgr::DoString(
        "t_MainPanelUI = {{panelName = 'UISkillOpenTips', type = 2, "
        "templatePath = 'UI/Templates/root/Panel'}}");
    MainPanelMgr::Instance()->InitBase();
    const auto isTold = [] {
        const PanelBase* note = MainPanelMgr::Instance()->GetDialog("UISkillOpenTips");
        return note && note->IsShown();
    };
    // From 9 to 10 the player reaches an entry of the level list. The note stays for about four
    // seconds, with the checks at 3.9 and 4.1, and the button opens when the note goes.
    LevelUp(10);
    EXPECT_EQ(events[GE_SHOW_BATTER], 1);
    Step(3.9);
    EXPECT_TRUE(Locked("Normal/4"));
    EXPECT_TRUE(isTold());
    Step(0.2);
    EXPECT_FALSE(Locked("Normal/4"));
    EXPECT_FALSE(isTold());
    // No entry of the list lies between 11 and 19, so this rise is silent. The entry 20 brings the
    // second event.
    LevelUp(19);
    EXPECT_EQ(events[GE_SHOW_BATTER], 1);
    LevelUp(20);
    EXPECT_EQ(events[GE_SHOW_BATTER], 2);
    Step(5);
    EXPECT_FALSE(isTold());
}

TEST_F(SkillButtons, ChangeWhileThePlayerIsMorphed) {
    Row("GetChangeCfg", 1, "model_id = 1, scale = 1");
    Button("Morph");
    Cool(10600, 3000);
    Step();
    // The morph button shows minutes and seconds, unlike the bare seconds of the other buttons.
    EXPECT_EQ(Countdown("Morph").text, "00:03");
    Step(3);
    // The two groups trade places during a morph: the one that isn't in use stands 400 to the
    // side.
    const auto x = [&](const char* group) { return Find(group)->AsRect()->anchoredPosition().x; };
    EXPECT_EQ(x("Normal"), 0);
    EXPECT_EQ(x("Changed"), 400);
    auto begin = std::make_shared<MsgData_sChangeBegin>();
    begin->ID = player->serverID;
    begin->ChangeID = 1;
    begin->ChangeTime = 10000;
    TranformMgr& morph = *CoreEntry::gMorphMgr();
    morph.OnChangeBegin(begin);
    ExpectErrors(2);  // the test ships no sounds
    // The main player is read anew after a begin or an end, since the actor that stands for the
    // player may be another one by then.
    player = CoreEntry::gActorMgr()->MainPlayer.Get();
    EXPECT_EQ(x("Normal"), 400);
    EXPECT_EQ(x("Changed"), 0);

    // The mask drains while the player is morphed, then fills again.
    const auto energy = [&] {
        return Find("Morph/Ball/qiu")->Get<engine::Renderer>()->OwnMaterial()->GetFloat("_offect");
    };
    EXPECT_EQ(energy(), 1);
    Cool(10600, 60000);
    Step(5);
    // 5 of the morph's 10 seconds have passed, so half of the mask is left. The cooldown of 60
    // seconds runs already, but its countdown stays hidden until the morph is over.
    EXPECT_NEAR(Mask("Morph").fillAmount, 0.5, 0.02);
    EXPECT_NEAR(energy(), 0.55, 0.02);
    EXPECT_FALSE(Countdown("Morph").enabled());
    EXPECT_FALSE(Find("Morph/CellEffect")->Owner()->ActiveSelf());
    Step(5);
    auto end = std::make_shared<MsgData_sChangeEnd>();
    end->ID = player->serverID;
    morph.OnChangeEnd(end);
    player = CoreEntry::gActorMgr()->MainPlayer.Get();
    EXPECT_EQ(x("Normal"), 0);
    Step(25, 0.1);
    // The morph took 10 of the 60 seconds, so 50 were left at its end. The 25 since then are half
    // of those, and the expected text is half of the whole 60, not the 25 seconds that really
    // remain.
    EXPECT_EQ(Countdown("Morph").text, "00:30");
    Button("Morph").OnClick();
    EXPECT_EQ(TakeTips(), "1502: ");
    // Together with the 25 before, 51 seconds have passed since the morph ended, more than the 50
    // that were left. The skill is ready, so the next click brings no tip.
    Step(26, 0.1);
    EXPECT_EQ(Mask("Morph").fillAmount, 1);
    Button("Morph").OnClick();
    EXPECT_EQ(TakeTips(), "");
    EXPECT_EQ(energy(), 1);
    Button("Morph").OnPress(true);
    Step(0.2);
    EXPECT_GT(Casts(), 0);
    // The cooldown begins under the finger. The lift that follows would look like a click on a
    // button that cools down and bring the tip 1502, if the press hadn't cast the skill itself.
    Cool(10600, 12000);
    Step();
    EXPECT_LT(Mask("Morph").fillAmount, 1);
    Button("Morph").OnPress(false);
    EXPECT_EQ(TakeTips(), "") << "this press has cast the skill";
    Step(12, 0.1);
    EXPECT_TRUE(Find("Morph/CellEffect")->Owner()->ActiveSelf());
    EXPECT_FALSE(Countdown("Morph").enabled());
    morph.OnChangeBegin(begin);  // the next one ends early
    player = CoreEntry::gActorMgr()->MainPlayer.Get();
    Cool(10600, 60000);
    // The end comes after 5 of the morph's 10 seconds, with 55 of the 60 left. The text starts
    // from the full minute here as well.
    Step(5);
    morph.OnChangeEnd(end);
    Step();
    EXPECT_EQ(Countdown("Morph").text, "01:00");

    // The tip for a map that forbids changing takes the map's name as its parameter, so the row
    // needs its name for the text "1517:Field ".
    Row("GetMapCfg", 1, "path = 'grid', type = 1, can_change = false, name = 'Field'");
    Fire(GE_SKILL_LIST, EventParameter::Get());
    EXPECT_TRUE(Locked("Morph"));
    EXPECT_TRUE(Find("Morph/ImageBeautyLock")->Owner()->ActiveSelf());
    Button("Morph").OnClick();
    EXPECT_EQ(TakeTips(), "1517:Field ");
}

}  // namespace
