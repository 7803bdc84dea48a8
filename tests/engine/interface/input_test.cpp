/*
 * Feeds raw touch, pointer and key events to the static Input class and checks what it shows from
 * one frame to the next. Fed events wait in a queue, and NextFrame makes the next portion visible,
 * so the tests alternate between feeding, stepping and checking. Merging and holding back events
 * must not lose a tap, block a finger or let a second finger take over the pointer.
 */
#include "engine/interface/input.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

class InputTest : public ::testing::Test {
protected:
    // Input's state outlives a test, so it is cleared on both sides: a finger or key that is still
    // down would otherwise change the results of the next test.
    InputTest() { Input::Reset(); }
    ~InputTest() override { Input::Reset(); }
};

// At a low frame rate, whole taps fall between two frames. Each phase is there for one frame, but the next tap, of
// the same finger or another one, doesn't wait for the end of this one: quick taps would pile up.
TEST_F(InputTest, QuickTapsShowEachPhaseForOneFrame) {
    using enum TouchPhase;
    // The next tap comes from the same finger (3) in the first pass and from another one (4) in
    // the second.
    for (const int next : {3, 4}) {
        Input::FeedTouch(3, Began, {10, 20});
        Input::FeedTouch(3, Moved, {11, 20});
        Input::FeedTouch(3, Moved, {55, 22});
        Input::FeedTouch(3, Ended, {55, 23});
        EXPECT_TRUE(Input::Touches().empty());
        Input::NextFrame();
        ASSERT_EQ(Input::Touches().size(), 1u);
        EXPECT_EQ(Input::Touches()[0].phase, Began);
        // The moves to x = 55 are already waiting, but the frame of the Began still shows where
        // the finger came down.
        EXPECT_EQ(Input::Pointer(), Vec2(10, 20));
        EXPECT_TRUE(Input::ButtonWentDown() && Input::ButtonHeld());

        Input::FeedTouch(next, Began, {50, 50});
        Input::NextFrame();
        ASSERT_EQ(Input::Touches().size(), 2u);
        EXPECT_EQ(Input::Touches()[0].phase, Ended);
        // Both moves and the end are merged and measured from the Began position: 55 - 10 = 45 and
        // 23 - 20 = 3.
        EXPECT_EQ(Input::Touches()[0].movement, Vec2(45, 3));
        EXPECT_EQ(Input::Touches()[1].phase, Began);
        EXPECT_EQ(Input::Pointer(), Vec2(50, 50));
        EXPECT_TRUE(Input::ButtonWentDown() && Input::ButtonHeld());

        Input::NextFrame();
        ASSERT_EQ(Input::Touches().size(), 1u);
        EXPECT_EQ(Input::Touches()[0].phase, Stationary);
        EXPECT_TRUE(!Input::ButtonWentDown() && Input::ButtonHeld());
        Input::FeedTouch(next, Ended, {50, 50});
        Input::NextFrame();
        EXPECT_FALSE(Input::ButtonHeld());
        // Removes the ended touch, so that the second pass starts with an empty list.
        Input::NextFrame();
    }
}

TEST_F(InputTest, TwoTapsInOneFrameAreBothSeen) {
    for (const TouchPhase phase :
         {TouchPhase::Began, TouchPhase::Ended, TouchPhase::Began, TouchPhase::Moved, TouchPhase::Ended})
        Input::FeedTouch(0, phase, {5, 5});
    int taps = 0;
    for (int frame = 0; frame < 6; ++frame) {
        Input::NextFrame();
        for (const Touch& touch : Input::Touches()) taps += touch.phase == TouchPhase::Began;
    }
    EXPECT_EQ(taps, 2);
    EXPECT_TRUE(Input::Touches().empty());
}

// After a phone call, for example, the system reports the end of a touch that the client has already cancelled.
TEST_F(InputTest, AStrayEventDoesNotBlockItsFinger) {
    using enum TouchPhase;
    // Finger 0 isn't down, so both events must be dropped. If they stayed in the queue, the Began
    // after them would show late or not at all.
    Input::FeedTouch(0, Ended, {1, 1});
    Input::FeedTouch(0, Moved, {1, 1});
    Input::FeedTouch(0, Began, {2, 2});
    Input::NextFrame();
    ASSERT_EQ(Input::Touches().size(), 1u);
    Input::NextFrame();
    // The finger is already down. This second Began must neither add a touch nor delay the end
    // that follows it.
    Input::FeedTouch(0, Began, {3, 3});
    Input::FeedTouch(0, Ended, {4, 4});
    Input::NextFrame();
    ASSERT_EQ(Input::Touches().size(), 1u);
    EXPECT_EQ(Input::Touches()[0].phase, Ended);
}

TEST_F(InputTest, OnlyTheFirstFingerMovesThePointer) {
    Input::FeedTouch(0, TouchPhase::Began, {1, 1});
    Input::FeedTouch(1, TouchPhase::Began, {2, 2});
    Input::NextFrame();
    Input::FeedTouch(1, TouchPhase::Moved, {9, 9});
    // The cancel brings no real position. If it were used, the pointer would jump and the touch
    // would report a movement.
    Input::FeedTouch(0, TouchPhase::Canceled, {});
    Input::NextFrame();
    EXPECT_EQ(Input::Pointer(), Vec2(1, 1));
    EXPECT_EQ(Input::Touches()[0].movement, Vec2(0));  // would turn the camera
    EXPECT_FALSE(Input::ButtonHeld());
    Input::NextFrame();
    ASSERT_EQ(Input::Touches().size(), 1u);
    EXPECT_EQ(Input::Touches()[0].finger, 1);
    // The finger that is left doesn't inherit the button, even after the first one has gone.
    EXPECT_FALSE(Input::ButtonHeld());
}

TEST_F(InputTest, KeysGoDownStayAndGoUp) {
    // Down and up arrive before the same frame, so the up has to wait for the next one. W isn't
    // delayed by that and goes down together with Escape.
    Input::FeedKey(Key::Escape, true);
    Input::FeedKey(Key::Escape, false);
    Input::FeedKey(Key::W, true);
    Input::NextFrame();
    EXPECT_TRUE(Input::WentDown(Key::Escape) && Input::Held(Key::Escape) && !Input::WentUp(Key::Escape));
    EXPECT_TRUE(Input::WentDown(Key::W));
    Input::NextFrame();
    EXPECT_TRUE(!Input::WentDown(Key::Escape) && !Input::Held(Key::Escape) && Input::WentUp(Key::Escape));
    EXPECT_TRUE(Input::Held(Key::W) && !Input::WentDown(Key::W));
    Input::NextFrame();
    EXPECT_FALSE(Input::WentUp(Key::Escape));
}

}  // namespace
}  // namespace engine
