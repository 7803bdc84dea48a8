#include <cmath>

#include "assets/atlas_manager.h"
#include "assets/resource_loader.h"
#include "engine/interface/widgets.h"
#include "kit/panel_world.h"
#include "ui/animation/grow_animation.h"
#include "ui/animation/sprite_animation.h"
#include "ui/animation/transform_animation.h"
#include "ui/animation/tween_attr.h"

using engine::Curve;
using engine::SceneObject;
using engine::Vec2;
using engine::Vec3;

namespace {

struct Animations : PanelWorld {
    static SceneObject* Element() { return engine::NewObject("element", std::make_unique<engine::RectNode>()); }
    template <class T>
    static T* Sleeping(SceneObject* object) {
        object->SetActive(false);
        return object->Add<T>();
    }
    static Curve Line(float seconds, float from, float to) {
        const float slope = (to - from) / seconds;
        return Curve({{0, from, slope, slope}, {seconds, to, slope, slope}});
    }
};

TEST_F(Animations, TransformsFollowTheirCurves) {
    SceneObject* object = Element();
    engine::RectNode& rect = *object->node()->AsRect();
    rect.SetAnchoredPosition({10, 20});
    auto* ani = object->Add<TransformAnimation>();
    ani->CurveMoveX = Line(0.5f, 0, 1);
    for (Curve* flat : {&ani->CurveMoveY, &ani->CurveScaleY}) *flat = Curve({{0, 1}});
    ani->CurveScaleX = ani->CurveRotateZ = Line(0.5f, 0, 1);
    Step();
    EXPECT_FALSE(ani->enabled()) << "disabled while it doesn't play";
    ani->Play();
    EXPECT_EQ(ani->Duration(), 0.5f);
    EXPECT_EQ(rect.anchoredPosition(), Vec2(10, 120));
    EXPECT_EQ(rect.localScale(), Vec3(0, 1, 1));
    Step(0.25, 0.05);  // a long frame counts as 0.03 seconds
    EXPECT_NEAR(rect.anchoredPosition().x, 40, 0.01);
    EXPECT_NEAR(rect.localEulerAngles().z, 108, 0.01);
    Step(0.55, 0.05);
    EXPECT_LT(rect.anchoredPosition().x, 110);
    Step(0.05, 0.05);
    EXPECT_EQ(rect.anchoredPosition().x, 110);
    EXPECT_TRUE(ani->enabled());
    Step();
    EXPECT_FALSE(ani->enabled());
    ani->Loop = true;
    ani->Play();
    float last = rect.anchoredPosition().x;
    int starts = 0;
    for (int i = 0; i < 100; ++i) {
        Step();
        const float x = rect.anchoredPosition().x;
        starts += x < last;
        last = x;
    }
    EXPECT_GE(starts, 2) << "a loop begins again at its start";
    EXPECT_TRUE(ani->enabled());
}

TEST_F(Animations, TransformsMayStartFromAGivenPosition) {
    SceneObject* object = Element();
    auto* ani = Sleeping<TransformAnimation>(object);
    ani->SetInitPos = true;
    ani->OriPosition = {5, 6, 0};
    ani->DestPostion = {50, 60, 0};
    object->SetActive(true);
    EXPECT_EQ(object->node()->AsRect()->anchoredPosition(), Vec2(5, 6));
    ani->Play();
    EXPECT_EQ(object->node()->AsRect()->anchoredPosition(), Vec2(50, 60));

    SceneObject* plain = engine::NewObject("plain");
    plain->node()->SetLocalPosition({1, 2, 3});
    auto* early = Sleeping<TransformAnimation>(plain);
    early->CurveMoveX = Curve({{0, 1}});
    early->Play();  // as a panel's script may do before the component wakes
    plain->SetActive(true);
    EXPECT_EQ(early->InitPosition(), Vec3(1, 2, 3));
    EXPECT_EQ(plain->node()->localPosition(), Vec3(101, 2, 3));
    early->SetInitPosition({5, 6, 7});  // the next play starts there
    early->Play();
    EXPECT_EQ(plain->node()->localPosition(), Vec3(105, 6, 7));

    SceneObject* other = engine::NewObject("other");
    auto* atOnce = Sleeping<TransformAnimation>(other);
    atOnce->CurveMoveX = Curve({{0, 1}});
    atOnce->PlayOnAwake = true;
    other->SetActive(true);
    EXPECT_EQ(other->node()->localPosition(), Vec3(100, 0, 0));
}

TEST_F(Animations, ElementsScale) {
    SceneObject* object = Element();
    auto* ani = Sleeping<ScaleAni>(object);
    ani->CurveX = Line(0.1f, 1, 2);
    ani->CurveY = Curve({{0, 1}});
    ani->PlayOnAwake = true;
    object->SetActive(true);
    Step(0.05, 0.05);
    EXPECT_NEAR(object->node()->localScale().x, 1.5, 0.001);
    Step(0.15, 0.05);
    EXPECT_EQ(object->node()->localScale(), Vec3(2, 1, 1));
    EXPECT_FALSE(ani->enabled());
}

TEST_F(Animations, BarsFillOnceForEachLevel) {
    SceneObject* object = Element();
    auto* bar = object->Add<engine::Image>();
    auto* growth = object->Add<VRN_GrowAnimation>();
    std::string told;
    const VRN_GrowAnimation::Callback tell = [&](int n) { told += engine::ToText(n) + " "; };
    bar->fillAmount = 0.6f;
    growth->ShowGrowAnimation(0.3f, 2, tell);
    Step(0.25, 0.125);
    EXPECT_NEAR(bar->fillAmount, 0.8, 0.001);
    Step(0.25, 0.125);
    EXPECT_EQ(told, "1 ");
    Step(0.5, 0.125);
    EXPECT_NEAR(bar->fillAmount, 0.5, 0.001);
    Step(0.5, 0.125);
    EXPECT_EQ(told, "1 2 ");
    Step(0.5, 0.125);
    EXPECT_EQ(std::exchange(told, {}), "1 2 0 ");
    EXPECT_FLOAT_EQ(bar->fillAmount, 0.3f);
    Step(0.5, 0.125);
    EXPECT_EQ(told, "") << "the end is reported once";

    growth->ShowGrowAnimation(1, 0, tell);
    Step(1, 0.125);
    EXPECT_EQ(std::exchange(told, {}), "1 0 ");
    growth->ShowGrowAnimation(0.2f, 0, [&](int) { growth->ShowGrowAnimation(0.7f, 0, {}); });
    Step(0.125, 0.125);
    EXPECT_EQ(bar->fillAmount, 0.2f) << "a lower value is shown at once";
    Step(2, 0.125);
    EXPECT_FLOAT_EQ(bar->fillAmount, 0.7f) << "started by the callback";
    Element()->Add<VRN_GrowAnimation>()->ShowGrowAnimation(1, 1, tell);
    Step(1);
    EXPECT_EQ(told, "") << "no callbacks without an image";
}

TEST_F(Animations, SpritesAreShownOneAfterTheOther) {
    SceneObject* object = Element();
    auto* image = object->Add<engine::Image>();
    auto* ani = Sleeping<SpriteAnimation>(object);
    ani->SpriteName = "Fx:a";
    ani->StartIndex = 8;
    ani->Number = 3;
    ani->FrameGap = 0.1f;
    ani->CycleGap = 0.2f;
    ani->Delay = 0.1f;
    ani->PlayOnAwake = ani->Loop = true;
    object->SetActive(true);
    // Returns the visible sprite after each step of 0.1 seconds.
    const auto seen = [&](int steps) {
        std::string all;
        for (int i = 0; i < steps; ++i) {
            Step(0.101, 0.101);
            all += image->enabled() && image->sprite ? image->sprite->name + " " : "- ";
        }
        return all;
    };
    EXPECT_EQ(seen(5), "- - - - - ") << "the atlas isn't downloaded yet";
    ShipFile("UI/Atlas/Fx.sceneobject", R"({"components": [{"class": "AtlasSprites"}]})");
    auto& sprites = CoreEntry::gResLoader()->LoadResource("UI/Atlas/Fx")->Root()->Get<AtlasSprites>()->Sprites;
    for (const char* name : {"a08", "a09", "a10", "b00"}) {
        sprites.push_back(std::make_shared<engine::Sprite>());
        sprites.back()->name = name;
        sprites.back()->width = sprites.back()->height = 32;
    }
    EXPECT_EQ(seen(8), "a08 a09 a10 - - a08 a09 a10 ");
    EXPECT_EQ(object->node()->AsRect()->size(), Vec2(32));
    ani->LoopGapShow = true;
    ani->Loop = false;
    EXPECT_EQ(seen(4), "a10 a10 a10 a10 ");
    ani->CycleGap = 0;
    ani->Play();
    EXPECT_EQ(seen(5), "a08 a09 a10 - - ");
    ani->Loop = true;
    ani->Play();
    EXPECT_EQ(seen(7), "a08 a09 a10 a08 a09 a10 a08 ");
    ani->Loop = false;
    const auto frames = ani->Frames;
    ani->ReLoad("Fx:a");
    EXPECT_EQ(ani->Frames, frames);
    ani->Number = 1;
    ani->StartIndex = 0;
    ani->ReLoad("Fx:b");
    ani->Play();
    EXPECT_EQ(seen(1), "b00 ");
    ani->Stop();
    EXPECT_EQ(seen(2), "- - ");
}

// Whether the last play has ended or was interrupted, each play looks like the first one.
TEST_F(Animations, LookTheSameEachTimeTheyPlay) {
    SceneObject *object = Element(), *scaled = Element();
    auto* image = object->Add<engine::Image>();
    auto* move = object->Add<TransformAnimation>();
    move->CurveMoveX = move->CurveScaleX = Line(0.1f, 1, 2);
    move->CurveMoveY = move->CurveRotateZ = Line(0.2f, 0, 1);
    auto* scale = scaled->Add<ScaleAni>();
    scale->CurveX = Line(0.1f, 1, 2);
    scale->CurveY = Line(0.2f, 2, 1);
    auto* sprites = object->Add<SpriteAnimation>();
    for (const char* name : {"a", "b", "c"}) {
        sprites->Frames.push_back(std::make_shared<engine::Sprite>());
        sprites->Frames.back()->name = name;
    }
    sprites->FrameGap = 0.05f;
    const auto play = [&](int frames) {
        move->Play();
        scale->Play();
        sprites->Play();
        std::string seen;
        for (int i = 0; i < frames; ++i) {
            Step();
            const engine::RectNode& rect = *object->node()->AsRect();
            const Vec3 size = scaled->node()->localScale();
            seen +=
                engine::Format("{0} {1}, {2}, {3}, {4} {5}, {6}\n", rect.anchoredPosition().x,
                               rect.anchoredPosition().y, rect.localScale().x, rect.localEulerAngles().z, size.x,
                               size.y, image->enabled() && image->sprite ? image->sprite->name : "hidden");
        }
        return seen;
    };
    const std::string whole = play(20);
    EXPECT_EQ(play(20), whole);
    play(5);
    EXPECT_EQ(play(20), whole) << "after an interruption";
    sprites->Stop();
    EXPECT_FALSE(image->enabled());
    EXPECT_EQ(play(20), whole) << "after a stop";
    EXPECT_EQ(object->node()->AsRect()->anchoredPosition(), Vec2(200, 100));
    EXPECT_EQ(scaled->node()->localScale(), Vec3(2, 1, 1));
    for (const char* sprite : {", a\n", ", b\n", ", c\n"}) EXPECT_NE(whole.find(sprite), whole.npos) << whole;
}

TEST_F(Animations, SpritesDontRaceAfterSlowFrames) {
    SceneObject* object = Element();
    auto* image = object->Add<engine::Image>();
    auto* ani = Sleeping<SpriteAnimation>(object);
    for (int i = 0; i < 4; ++i) ani->Frames.push_back(std::make_shared<engine::Sprite>());
    ani->FrameGap = 0.05f;
    ani->PlayOnAwake = ani->Loop = true;
    object->SetActive(true);
    Step(30, 0.08);  // at 12 frames a second, for example in a crowd
    int changes = 0;
    for (int i = 0; i < 60; ++i) {
        const auto before = image->sprite;
        Step(1 / 60.0, 1 / 60.0);
        changes += image->sprite != before;
    }
    EXPECT_NEAR(changes, 20, 2);
}

TEST_F(Animations, NumbersAreTweened) {
    SceneObject* object = engine::NewObject("object");
    std::vector<float> told;
    const TweenAttr::SetAttr tell = [&](float v) { told.push_back(v); };
    auto* tween = TweenAttr::Begin(object, tell, 3, 10, 2);
    for (const float factor : {0.0f, 0.5f, 1.0f}) tween->Sample(factor, false);
    EXPECT_EQ(told, (std::vector<float>{10, 6, 2}));
    EXPECT_EQ(TweenAttr::Begin(object, tell, 0, 0, 10), tween);
    EXPECT_EQ(told.back(), 10);
    EXPECT_FALSE(tween->enabled());
    tween->SetValue(4);
    tween->SetStartToCurrentValue();
    tween->Sample(1, false);
    EXPECT_EQ(told.back(), 14) << "the distance of the tween stays the same";
    auto* silent = TweenAttr2::Begin(object, {}, 1, 0, 10);
    Step(0.5, 0.25);
    EXPECT_FLOAT_EQ(silent->value(), 5);
}

}  // namespace
