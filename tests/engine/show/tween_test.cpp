#include "engine/show/tween.h"

#include <cmath>

#include "engine/interface/rect_node.h"
#include "kit/world.h"

using namespace engine;

namespace {

struct TweenTest : World {
    SceneObject* object = nullptr;
    Node* node = nullptr;
    void SetUp() override {
        World::SetUp();
        object = NewObject("x");
        node = object->node();
    }
    void Frames(int count) { Step(count * 0.25, 0.25); }
};

TEST_F(TweenTest, TweenersRespectStyleDelayAndEasing) {
    struct Case {
        TweenStyle style;
        float delay;
        bool eased;
        std::vector<float> x;  // x after each quarter of a second; it moves by 8 in one second
    };
    const Case cases[] = {
        {TweenStyle::Once, 0, false, {2, 4, 6, 8, 8}},
        {TweenStyle::Once, 0.5f, false, {0, 0, 2, 4, 6, 8}},
        {TweenStyle::Loop, 0, false, {2, 4, 6, 0, 2}},
        {TweenStyle::PingPong, 0, false, {2, 4, 6, 8, 6, 4, 2, 0, 2}},
        {TweenStyle::Once, 0, true, {1.25f, 4, 6.75f, 8}},
    };
    for (const Case& c : cases) {
        node->SetLocalPosition(Vec3(0));
        auto* tween = TweenPosition::Begin(object, 1, {8, 0, 0});
        tween->style = c.style;
        tween->delay = c.delay;
        if (c.eased) tween->easing = Curve({{0, 0}, {1, 1}});
        for (std::size_t i = 0; i < c.x.size(); ++i) {
            Frames(1);
            EXPECT_FLOAT_EQ(node->localPosition().x, c.x[i]) << "case " << &c - cases << ", frame " << i;
        }
        EXPECT_EQ(tween->enabled(), c.style != TweenStyle::Once);
    }
}

TEST_F(TweenTest, BeginReusesTheTweenerOfItsClass) {
    auto* first = TweenScale::Begin(object, 1, Vec3(3));
    first->delay = 0.25f;
    Frames(3);
    EXPECT_EQ(node->localScale(), Vec3(2));
    EXPECT_NE(static_cast<Tweener*>(TweenPosition::Begin(object, 1, Vec3(1))), first);
    EXPECT_EQ(TweenScale::Begin(object, 0, Vec3(5)), first);
    EXPECT_EQ(node->localScale(), Vec3(5));
    EXPECT_FALSE(first->enabled());
    EXPECT_EQ(TweenScale::Begin(object, 1, Vec3(1)), first);
    EXPECT_EQ(first->delay, 0.25f);
    Frames(5);
    EXPECT_EQ(node->localScale(), Vec3(1));
    EXPECT_EQ(TweenScale::Begin(nullptr, 1, Vec3(1)), nullptr);
}

// For example the entrance of a panel, each time the panel opens.
TEST_F(TweenTest, PlaysAgainWhenItIsEnabledAgain) {
    auto* tween = TweenPosition::Begin(object, 1, {8, 0, 0});
    Frames(2);
    tween->SetEnabled(false);
    tween->SetEnabled(true);
    Frames(1);
    EXPECT_EQ(node->localPosition().x, 6) << "goes on after a pause";
    Frames(3);
    EXPECT_FALSE(tween->enabled());
    tween->SetEnabled(true);
    Frames(1);
    EXPECT_EQ(node->localPosition().x, 2);
    Frames(3);
    EXPECT_EQ(node->localPosition().x, 8);
    EXPECT_FALSE(tween->enabled());
}

TEST_F(TweenTest, ADestroyedTweenerNoLongerMovesItsObject) {
    auto* old = TweenPosition::Begin(object, 1, {8, 0, 0});
    Frames(1);
    Destroy(old);
    node->SetLocalPosition(Vec3(0));
    auto* fresh = TweenPosition::Begin(object, 1, {0, 4, 0});
    EXPECT_NE(fresh, old);
    Frames(2);
    EXPECT_EQ(node->localPosition(), Vec3(0, 2, 0));
}

TEST_F(TweenTest, OnlyTweenersCanIgnoreTheTimeScale) {
    Clock::SetScale(0);
    TweenPosition::Begin(object, 1, {8, 0, 0})->ignoreTimeScale = true;
    TweenScale::Begin(object, 1, Vec3(3));
    Tween::On(node)->Float(0, 1, 0, [](float) { FAIL(); });
    Frames(2);
    EXPECT_EQ(node->localPosition().x, 4);
    EXPECT_EQ(node->localScale(), Vec3(1));
    StopTweens(node);
}

TEST_F(TweenTest, PartsRunOneAfterAnother) {
    std::vector<float> values;
    int done = 0;
    Tween::On(node)
        ->Scale(Vec3(3), 0.5f)
        ->Scale(Vec3(1), 0.5f)
        ->Float(10, 2, 0.5f, [&](float v) { values.push_back(v); })
        ->Then([&] { ++done; });
    EXPECT_TRUE(Tweening(node));
    const float scales[] = {2, 3, 2, 1, 1};
    for (float scale : scales) {
        Frames(1);
        EXPECT_EQ(node->localScale(), Vec3(scale));
    }
    EXPECT_EQ(done, 0);
    Frames(1);
    EXPECT_EQ(values.back(), 2);
    EXPECT_EQ(done, 1);
    EXPECT_FALSE(Tweening(node));
    Frames(2);
    EXPECT_EQ(done, 1);
}

TEST_F(TweenTest, APartAddedAfterTheEndStartsAtZero) {
    auto tween = Tween::On(node)->Move({1, 0, 0}, 0.3f);
    Frames(3);
    tween->Move({3, 0, 0}, 0.5f);
    Frames(1);
    EXPECT_FLOAT_EQ(node->position().x, 2);
    tween->Move({7, 0, 0}, std::nanf(""));
    Frames(2);
    EXPECT_EQ(node->position().x, 7);
}

TEST_F(TweenTest, MovementsAreEvenAndUseTheWorldWhenAsked) {
    node->SetPosition({100, 0, 0});
    auto* rect = new RectNode;
    SceneObject* panel = NewObject("panel", std::unique_ptr<Node>(rect), node);
    SceneObject* other = NewObject("other", node);
    Tween::On(rect)->Move({108, 0, 0}, 1);
    TweenPosition::Begin(other, 1, {108, 0, 0}, true);
    for (const float x : {102, 104, 106, 108}) {
        Frames(1);
        EXPECT_EQ(panel->node()->position().x, x);
        EXPECT_EQ(other->node()->position().x, x);
    }
}

TEST_F(TweenTest, MoveAnchoredChangesTheAnchoredPosition) {
    auto* rect = new RectNode;
    NewObject("panel", std::unique_ptr<Node>(rect));
    rect->SetAnchoredPosition3D({4, 0, 1});
    Tween::On(rect)->MoveAnchored({8, 2, 1}, 0.5f);
    Frames(1);
    EXPECT_EQ(rect->anchoredPosition3D(), Vec3(6, 1, 1));
}

TEST_F(TweenTest, StopsOnRequestAndWhenItsTargetIsDestroyed) {
    int steps = 0, other = 0;
    SceneObject* second = NewObject("y");
    Tween::On(second->node())->Float(0, 1, 9, [&](float) { ++other; });
    Tween::On(node)
        ->Float(0, 1, 0,
                [&](float) {
                    ++steps;
                    StopTweens(node);
                    Tween::On(node)->Move({1, 0, 0}, 0);  // begins in a later frame
                })
        ->Then([] { FAIL(); });
    Frames(1);
    EXPECT_EQ(steps, 1);
    EXPECT_EQ(node->position(), Vec3(0));
    Frames(1);
    EXPECT_EQ(node->position(), Vec3(1, 0, 0));
    EXPECT_EQ(other, 2);
    EXPECT_TRUE(Tweening(second->node()));
    DestroyNow(second);
    Frames(2);
    EXPECT_EQ(other, 2);
}

// A script may hold a tween in a table that the tween's callbacks use. Each would keep the other in memory.
TEST_F(TweenTest, DropsItsCallbacksWhenItIsOver) {
    const auto stays = [&](const std::function<void(Tween&, SceneObject*)>& end) {
        SceneObject* target = NewObject("target");
        auto used = std::make_shared<int>();
        const std::weak_ptr<int> seen = used;
        const auto tween = Tween::On(target->node())->Float(0, 1, 0.4f, [used](float) {});
        tween->Then([used] {});
        used = nullptr;
        end(*tween, target);
        Frames(1);
        return !seen.expired();
    };
    EXPECT_TRUE(stays([](auto&, auto) {}));
    EXPECT_FALSE(stays([&](auto&, auto) { Frames(1); }));
    EXPECT_FALSE(stays([](Tween& tween, auto) { tween.Stop(); }));
    EXPECT_FALSE(stays([](auto&, SceneObject* target) { DestroyNow(target); }));
}

TEST_F(TweenTest, AnErrorInAPartDoesntStopTheChain) {
    ExpectErrors(1);
    bool done = false;
    Tween::On(node)->Float(0, 1, 0, [](float) { throw std::runtime_error("no"); })->Then([&] { done = true; });
    Frames(1);
    EXPECT_TRUE(done);
}

}  // namespace
