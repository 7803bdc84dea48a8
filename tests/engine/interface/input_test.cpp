#include "engine/interface/input.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

class InputTest : public ::testing::Test {
protected:
    InputTest() { Input::Reset(); }
    ~InputTest() override { Input::Reset(); }
};

TEST_F(InputTest, AQuickTapShowsEachPhaseForOneFrame) {
    Input::FeedTouch(3, TouchPhase::Began, {10, 20});
    Input::FeedTouch(3, TouchPhase::Moved, {11, 20});
    Input::FeedTouch(3, TouchPhase::Moved, {15, 22});
    Input::FeedTouch(3, TouchPhase::Ended, {15, 23});
    Input::FeedTouch(3, TouchPhase::Began, {50, 50});
    EXPECT_TRUE(Input::Touches().empty());

    Input::NextFrame();
    ASSERT_EQ(Input::Touches().size(), 1u);
    EXPECT_EQ(Input::Touches()[0].phase, TouchPhase::Began);
    EXPECT_EQ(Input::Pointer(), Vec2(10, 20));
    EXPECT_TRUE(Input::ButtonWentDown(0));
    EXPECT_TRUE(Input::ButtonHeld(0));

    Input::NextFrame();
    ASSERT_EQ(Input::Touches().size(), 1u);
    EXPECT_EQ(Input::Touches()[0].phase, TouchPhase::Ended);
    EXPECT_EQ(Input::Touches()[0].movement, Vec2(5, 3));
    EXPECT_TRUE(Input::ButtonWentUp(0));
    EXPECT_FALSE(Input::ButtonHeld(0));

    Input::NextFrame();
    ASSERT_EQ(Input::Touches().size(), 1u);
    EXPECT_EQ(Input::Touches()[0].phase, TouchPhase::Began);
    Input::NextFrame();
    EXPECT_EQ(Input::Touches()[0].phase, TouchPhase::Stationary);
    EXPECT_FALSE(Input::ButtonWentDown(0));
    EXPECT_TRUE(Input::ButtonHeld(0));
}

// At a low frame rate, a whole swipe may fall between two frames.
TEST_F(InputTest, ASwipeShowsItsMovementBeforeItsEnd) {
    using enum TouchPhase;
    for (const TouchPhase end : {Ended, Canceled}) {
        for (const int finger : {0, 1}) Input::FeedTouch(finger, Began, {10, 10});
        Input::NextFrame();
        Input::FeedTouch(0, Moved, {60, 10});
        Input::FeedTouch(0, end, {60, 10});
        Input::FeedTouch(1, end, {10, 10});
        Input::NextFrame();
        EXPECT_EQ(Input::Touches()[0].phase, end == Ended ? Moved : Canceled);
        EXPECT_EQ(Input::Touches()[0].movement, Vec2(50, 0));
        if (end == Ended) Input::NextFrame();
        for (const Touch& touch : Input::Touches()) EXPECT_EQ(touch.phase, end) << "both fingers of a pinch lift";
        Input::NextFrame();
        EXPECT_TRUE(Input::Touches().empty());
    }
}

TEST_F(InputTest, OnlyTheFirstFingerMovesThePointer) {
    Input::FeedTouch(0, TouchPhase::Began, {1, 1});
    Input::FeedTouch(1, TouchPhase::Began, {2, 2});
    Input::NextFrame();
    Input::FeedTouch(1, TouchPhase::Moved, {9, 9});
    Input::FeedTouch(0, TouchPhase::Canceled, {1, 1});
    Input::NextFrame();
    EXPECT_EQ(Input::Pointer(), Vec2(1, 1));
    EXPECT_TRUE(Input::ButtonWentUp(0));
    Input::NextFrame();
    ASSERT_EQ(Input::Touches().size(), 1u);
    EXPECT_EQ(Input::Touches()[0].finger, 1);
    EXPECT_FALSE(Input::ButtonHeld(0));
}

TEST_F(InputTest, KeysGoDownStayAndGoUp) {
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
