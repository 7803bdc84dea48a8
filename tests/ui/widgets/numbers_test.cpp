#include "assets/atlas_manager.h"
#include "assets/resource_loader.h"
#include "core/game_event.h"
#include "engine/interface/widgets.h"
#include "engine/show/renderer.h"
#include "kit/panel_world.h"
#include "ui/widgets/number_scroll.h"
#include "ui/widgets/progress.h"
#include "ui/widgets/stars.h"

using engine::Image;
using engine::SceneObject;

namespace {

struct Numbers : PanelWorld {
    static SceneObject* Element(engine::Node* parent = nullptr) {
        return engine::NewObject("element", std::make_unique<engine::RectNode>(), parent);
    }
    template <class Roll>
    Roll* NewRoll() {
        SceneObject* object = Element();
        text = object->Add<engine::Text>();
        return object->Add<Roll>();
    }
    std::vector<engine::Ref<Image>> Stars(int count) {
        std::vector<engine::Ref<Image>> stars;
        for (int i = 0; i < count; ++i) stars.push_back(Element()->Add<Image>());
        return stars;
    }
    engine::Text* text = nullptr;
};

TEST_F(Numbers, CountToTheirValue) {
    auto* roll = NewRoll<NumberScroll>();
    text->text = "9999";  // as in the template
    roll->SetValue(0);
    Step(0.05);
    EXPECT_EQ(text->text, "0");
    roll->SetValue(100);
    EXPECT_EQ(text->text, "0");
    Step(0.2, 0.05);
    EXPECT_EQ(text->text, "40");
    EXPECT_EQ(roll->Value(), 100);
    roll->SetValue(200);
    Step(0.125, 0.125);
    EXPECT_EQ(text->text, "125") << "counts from the last target value";
    Step(0.5, 0.05);
    EXPECT_EQ(text->text, "200");
    roll->SetValue(7, false);
    EXPECT_EQ(text->text, "7");
    roll->ScrollTime = 0;
    roll->SetValue(1234567890123456789);
    Step(0.05, 0.05);
    EXPECT_NE(text->text, "1234567890123456789");
    Step(0.06, 0.06);
    EXPECT_EQ(text->text, "1234567890123456789");
}

TEST_F(Numbers, CombatPowerIsFormattedByTheScripts) {
    ShipScript("function Define() Common = {PowerToText = function(v) return math.floor(v) .. '!' end} end");
    auto* roll = NewRoll<NumberScrollPower>();
    roll->SetValue(12, false);
    EXPECT_EQ(text->text, "12");
    EXPECT_EQ(NumberScrollPower::GetPowerText(-1.5), "-2");
    ScriptFn<void()>("Define")();
    roll->SetValue(20);
    Step(0.5);
    EXPECT_EQ(text->text, "20!");
}

struct Sprites : Numbers {
    void SetUp() override {
        Numbers::SetUp();
        ShipFile("UI/Atlas/Star.sceneobject", R"({"components": [{"class": "AtlasSprites"}]})");
        auto& sprites =
            CoreEntry::gResLoader()->LoadResource("UI/Atlas/Star")->Root()->Get<AtlasSprites>()->Sprites;
        for (const char* name : {"d", "1", "2", "3"}) {
            sprites.push_back(std::make_shared<engine::Sprite>());
            sprites.back()->name = name;
        }
    }
    // Returns the sprites of a row as text, with '-' for a hidden star: "11d-".
    static std::string Row(const std::vector<engine::Ref<Image>>& stars) {
        std::string row;
        for (const auto& star : stars) row += star->ActiveAndEnabled() && star->sprite ? star->sprite->name : "-";
        return row;
    }
};

TEST_F(Sprites, StarsShowARank) {
    auto* rank = Element()->Add<UIStar>();
    rank->mStartArr = Stars(5);
    rank->strStarImg = "Star:1";
    const std::pair<int, const char*> dark[] = {
        {3, "111--"}, {0, "-----"}, {5, "11111"}, {6, "-----"}, {-1, "-----"}};
    for (const auto& [value, row] : dark) {
        rank->SetCurValue(value);
        EXPECT_EQ(Row(rank->mStartArr), row);
        EXPECT_EQ(rank->CurValue(), value);
    }
    rank->strDefaultImg = "Star:d";
    rank->SetCurValue(3);
    EXPECT_EQ(Row(rank->mStartArr), "111dd");

    rank->mStartArr[2]->object()->layer = engine::LayerOf("UI");  // in a panel that is shown

    rank->SetEffectCurValue(3);  // the effect's template is missing
    ShipFile("Effect/ui/uf_xingji.sceneobject", R"({
        "name": "spark", "pos": [5, 5, 5], "scale": [3, 3, 3],
        "components": [{"class": "ParticleSystem", "fields": {"looping": false, "duration": 1}}]})");
    for (const int star : {3, 6, 0}) rank->SetEffectCurValue(star);
    ASSERT_EQ(rank->mStartArr[2]->node()->ChildCount(), 1u);
    SceneObject* spark = rank->mStartArr[2]->node()->ChildAt(0)->Owner();
    EXPECT_TRUE(spark->Active());
    EXPECT_EQ(spark->node()->localPosition(), engine::Vec3(0));
    EXPECT_EQ(spark->node()->localScale(), engine::Vec3(1));
    EXPECT_EQ(spark->layer, engine::LayerOf("UI"));
    Step(10);
    rank->SetEffectCurValue(1);
    EXPECT_EQ(spark->node()->Parent(), rank->mStartArr[0]->node());
    EXPECT_TRUE(spark->Get<engine::ParticleSystem>()->IsPlaying()) << "each new star lights up";
    for (const auto& star : rank->mStartArr) star->node()->SetParent(rank->node());
    SceneObject* copy = engine::Instantiate(rank->object());
    rank->SetCurValue(2);
    EXPECT_FALSE(spark->Active());
    SceneObject* copied = copy->Get<UIStar>()->mStartArr[0]->node()->ChildAt(0)->Owner();
    EXPECT_TRUE(copied->Active());
    copy->Get<UIStar>()->SetCurValue(2);
    EXPECT_FALSE(copied->Active());
}

TEST_F(Sprites, StarsOfATierReplaceThoseOfTheLast) {
    auto* rank = Element()->Add<UIEquipStar>();
    rank->SetCurValue(3);  // there are no images yet
    rank->mStartArr = Stars(5);
    rank->IconList = {"Star:1", "Star:2", "Star:3"};
    const std::pair<int, const char*> cases[] = {{7, "22111"},  {3, "111--"}, {5, "11111"},  {10, "22222"},
                                                 {16, "22222"}, {0, "-----"}, {11, "32222"}, {-4, "-----"}};
    for (const auto& [value, row] : cases) {
        rank->SetCurValue(value);
        EXPECT_EQ(Row(rank->mStartArr), row) << value;
    }
}

TEST_F(Numbers, AProgressBarFillsInTheGivenTime) {
    auto* progress = Element()->Add<CommonProgress>();
    progress->sliderImage = Element()->Add<Image>();
    int ends = 0;
    CoreEntry::gEventMgr()->AddListener(
        GE_CC_SliderTimeOver, EventMgr::EventFunction([&](GameEvent, EventArg event) { ends += event ? 1 : 0; }));
    progress->SetInfo(3000);
    engine::Clock::SetScale(0);
    utcTicks -= 3600LL * 10000000;  // changing the device's clock has no effect
    Step(1.5, 0.5);
    EXPECT_FLOAT_EQ(progress->sliderImage->fillAmount, 0.5f);
    Step(1.5, 0.5);
    EXPECT_EQ(ends, 0);
    Step(2, 0.5);
    EXPECT_EQ(ends, 1);
    EXPECT_EQ(progress->sliderImage->fillAmount, 1);
    progress->SetInfo(2000);
    Step(0.5, 0.5);
    EXPECT_FLOAT_EQ(progress->sliderImage->fillAmount, 0.25f) << "it can be started again";
    engine::Clock::SetScale(1);
}

TEST_F(Numbers, SlidersRiseSmoothlyAndFallAtOnce) {
    auto* slider = Element()->Add<VRN_CommonProgressSlider>();
    slider->Image = Element()->Add<Image>();
    slider->SetValue(0.2f, 0.8f);
    Step(1, 0.1);
    EXPECT_NEAR(slider->Image->fillAmount, 0.5, 0.001);
    Step(1.5, 0.1);
    EXPECT_EQ(slider->Image->fillAmount, 0.8f);
    slider->SetValue(0.8f, 0.2f);
    Step();
    EXPECT_EQ(slider->Image->fillAmount, 0.2f);
    slider->SetValue(0, 1);
    slider->SetEnabled(false);
    slider->SetEnabled(true);
    Step(1);
    EXPECT_EQ(slider->Image->fillAmount, 0.2f);
    slider->interal = 0;
    slider->SetValue(0.2f, 0.7f);
    Step();
    EXPECT_EQ(slider->Image->fillAmount, 0.7f);
}

}  // namespace
