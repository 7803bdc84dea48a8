#include "ui/widgets/rich_text.h"

#include <gtest/gtest.h>

#include <random>

#include "assets/atlas_manager.h"
#include "assets/resource_loader.h"
#include "core/ui_util.h"
#include "engine/interface/stage.h"
#include "kit/panel_world.h"
#include "ui/widgets/rich_label.h"

using engine::Color;
using engine::Color32;
using engine::SceneObject;
using engine::Vec2;

namespace {

// Returns the parsed text without its prefix, and with the ranges marked: [colour] {link} (image).
std::string Drawn(std::string_view markup) {
    const RichText rich = RichText::Parse(markup, 20, {1, 1, 1, 1});
    EXPECT_TRUE(rich.text.starts_with(RichText::UnderLineChar));
    std::vector<std::string> characters;
    for (const char c : rich.text)
        if ((c & 0xc0) != 0x80)
            characters.emplace_back(1, c);
        else
            characters.back() += c;
    characters.emplace_back();
    const auto draw = [&](const auto& ranges, const char* open, const char* close) {
        for (const VRN_RangeInfo& range : ranges) {
            EXPECT_GE(range.StartIndex, RichText::kPrefixLength);
            EXPECT_LE(range.StartIndex, range.EndIndex);
            EXPECT_LT(range.EndIndex, int(characters.size())) << markup;
            characters[std::size_t(range.EndIndex)].insert(0, close);
            characters[std::size_t(range.StartIndex)].insert(0, open);
        }
    };
    draw(rich.images, "(", ")");
    draw(rich.links, "{", "}");
    draw(rich.colors, "[", "]");
    std::string all;
    for (std::size_t i = RichText::kPrefixLength; i < characters.size(); ++i) all += characters[i];
    return all;
}

TEST(RichTexts, RangesMatchTheirCharacters) {
    const struct {
        const char *markup, *drawn;
    } cases[] = {
        {"", ""},
        {"a b", "a\u00a0b"},
        {"<color=#ff0000>a</color>b", "[a]b"},
        {"<color=red>a</color><b>b</b><", "<color=red>a</color><b>b</b><"},
        {"<color=#ff0000>a<color=#00ff00>b</color>c</color>", "[a<color=#00ff00>b]c</color>"},
        {"<href param=item:5><color=#00FF00>Sword</color></href>y", "[{Sword]}y"},
        {"字<color=#00FF00><href param=1>一</href>二</color><href param=2>三</href>", "字[{一}二]{三}"},
        {"<image name=a:b/>x<color=#0000FF>y</color>", "(哈)x[y]"},
        {"<image name=a:b,2/>x<color=#0000FF>y</color>", "<size=40>(哈)</size>x[y]"},
        {"<href param=1><image name=a:b,2.9,W/>!</href>", "{<size=58>(W)</size>!}"},
        {"<color=#00FF00>a<image name=a:b,1,好的/></color>b", "[a(好])b"},
        {"<image name=<color=#00FF00>a</color>:b/>c", "(哈[])c"},
        {"<href param=1>a<color=#00FF00>b</href>c</color>", "{a[b}c]"},
        // Incomplete tags stay in the text.
        {"<color=#ff0000>a", "<color=#ff0000>a"},
        {"<href param=5", "<href\u00a0param=5"},
        {"<image name=/>", "<image\u00a0name=/>"},
        {"<href param=1>a</href><href param=2>b", "{a}<href\u00a0param=2>b"},
    };
    for (const auto& c : cases) EXPECT_EQ(Drawn(c.markup), c.drawn) << c.markup;
}

TEST(RichTexts, RangesStayInsideTheTextForAnyMarkup) {
    constexpr const char* kPieces[] = {
        "<color=#00FF00>", "<color=#", "</color>", "<href param=", ">", "</href>", "a",
        "<image name=",    ",2,",      "/>",       "字",           " ", "\x96",    "<",
        "<image name=a/>", "</href>"};
    std::minstd_rand random(1);
    for (int i = 0; i < 2000 && !HasFailure(); ++i) {
        std::string markup;
        for (int count = int(random() % 20); count > 0; --count) markup += kPieces[random() % std::size(kPieces)];
        Drawn(markup);
    }
}

TEST(RichTexts, ReadTheParametersOfTags) {
    const Color own{0.5f, 0.5f, 0.5f, 1};
    const RichText rich = RichText::Parse(
        "<color=# ff000080 >a</color><color=#red>b</color><href param= x y >c</href><href param=>d</href>", 20,
        own);
    EXPECT_EQ(Color32(rich.colors.at(0).TextColor), Color32(255, 0, 0, 128));
    EXPECT_EQ(rich.colors.at(1).TextColor, own);
    EXPECT_EQ(rich.links.at(0).Param, "x y");
    EXPECT_EQ(rich.links.at(1).Param, "");

    const struct {
        const char *attributes, *text;
        float scale;
    } images[] = {
        {"E:1", "哈", 1},          {"E:1,1,W,0.5", "W", 0.5f},   {" E:1,1.00001,,2 ", "哈", 2},
        {"E:1,x,,y", "哈", 1},     {"E:1,99999999999", "哈", 1}, {"E:1,-1,,-1", "哈", 1},
        {"E:1,nan,,inf", "哈", 1}, {"E:1,20.5,,21", "哈", 1},    {"E:1,20,,20", "<size=400>哈</size>", 20},
    };
    for (const auto& image : images) {
        const RichText read = RichText::Parse("<image name=" + std::string(image.attributes) + "/>", 20, own);
        EXPECT_EQ(read.text.substr(RichText::UnderLineChar.size()), image.text) << image.attributes;
        EXPECT_EQ(read.images.at(0).Name, "E:1");
        EXPECT_EQ(read.images.at(0).Scale, image.scale) << image.attributes;
    }
}

// A label that is 200 units wide. Its letters are 10 wide, its lines 24 high.
struct RichLabels : OnStage<PanelWorld> {
    void SetUp() override {
        OnStage::SetUp();
        SceneObject* object = engine::NewObject("label", std::make_unique<engine::RectNode>(), root->node());
        object->layer = engine::LayerOf("UI");
        rect = object->node()->AsRect();
        rect->SetSize({200, 100});
        text = object->Add<engine::Text>();
        text->fontSize = 20;
        text->color = {1, 1, 1, 1};
        label = object->Add<RichLable>();
        label->OnHrefClick->AddListener([this](const std::string& param) { clicks += "<" + param + ">"; });
    }
    // Colour of a character; the first one after the prefix is 0.
    Color32 ColorOf(int character) const {
        return text->triangles().at(std::size_t(RichText::kPrefixLength + character) * 6).color;
    }
    // The position is relative to the label's upper left corner.
    void TapAt(Vec2 at) {
        const engine::Vec3 world = rect->ToWorld(engine::Vec3(rect->localMin() + Vec2(at.x, 100 - at.y), 0));
        Tap(Vec2(camera->WorldToScreen(world)));
    }
    std::string Clicked() { return std::exchange(clicks, {}); }

    engine::RectNode* rect = nullptr;
    engine::Text* text = nullptr;
    RichLable* label = nullptr;
    std::string clicks;
};

TEST_F(RichLabels, LinksAreUnderlinedAndReactToClicks) {
    label->m_UnderLineHeight = 1.5f;
    label->SetText("x<href param=item:5><color=#00FF00>Sword</color></href>y");
    const auto& triangles = text->triangles();
    const std::size_t characters = RichText::kPrefixLength + 7;
    ASSERT_EQ(triangles.size(), (characters + 1) * 6);
    EXPECT_EQ(ColorOf(0), Color32(255, 255, 255));
    EXPECT_EQ(ColorOf(1), Color32(0, 255, 0));
    EXPECT_EQ(ColorOf(6), Color32(255, 255, 255));
    EXPECT_EQ(ColorOf(-1), Color32(0, 0, 0, 0)) << "the prefix is invisible";
    const auto& bar = triangles[characters * 6];
    EXPECT_EQ(bar.color, Color32(0, 255, 0));
    EXPECT_EQ(bar.uv, Vec2(0.5f)) << "the middle of a solid character";
    EXPECT_EQ(triangles[characters * 6 + 2].position - bar.position, engine::Vec3(50, -3, 0));
    EXPECT_NEAR(label->TextWidth(), 76, 0.01);  // with the hidden prefix
    EXPECT_NEAR(label->TextHeight(), 22, 0.01);

    // The hidden prefix is 4 units wide.
    TapAt({20, 10});
    TapAt({63, 10});
    TapAt({8, 10});
    TapAt({70, 10});
    TapAt({20, 50});
    EXPECT_EQ(Clicked(), "<item:5><item:5><><><>");
    rect->SetSize({300, 100});  // the next tap comes before the label is drawn again
    TapAt({20, 10});
    UiUtil::SetLocalscale(*rect, 0.8f, 0.8f);
    TapAt({20, 10});
    EXPECT_EQ(Clicked(), "<item:5><item:5>");
}

TEST_F(RichLabels, ALinkHasABoxOnEachLine) {
    for (const char* open : {"", "<b>"}) {
        label->SetText("0123456789<href param=a>" + std::string(open) + "0123456789abcde</href>");
        TapAt({150, 10});
        TapAt({20, 30});
        TapAt({90, 30});
        TapAt({50, 10});
        EXPECT_EQ(Clicked(), "<a><a><><>") << open;
        const std::size_t characters = RichText::kPrefixLength + 25 + std::strlen(open);
        EXPECT_EQ(text->triangles().size(), (characters + 2) * 6);
    }
    label->SetText("0123456789012345678<href param=a><b>Sword</b></href>");  // only "<b>" is on the first line
    TapAt({20, 30});
    TapAt({150, 30});
    TapAt({100, 10});
    EXPECT_EQ(Clicked(), "<a><><>");
}

TEST_F(RichLabels, PicturesCoverTheirCharacters) {
    label->SetText("<image name=Emoji:smile/>, before the pictures are downloaded");
    Step();
    ShipFile("UI/Atlas/Emoji.sceneobject", R"({"components": [{"class": "AtlasSprites"}]})");
    std::vector<std::shared_ptr<engine::Sprite>> smiles;
    for (const char* name : {"smile", "frown"}) {
        smiles.push_back(std::make_shared<engine::Sprite>());
        smiles.back()->name = name;
        smiles.back()->width = smiles.back()->height = 64;
    }
    CoreEntry::gResLoader()->LoadResource("UI/Atlas/Emoji")->Root()->Get<AtlasSprites>()->Sprites = smiles;
    label->SetText("<image name=Emoji:smile,2/><image name=Emoji:smile,1,W,0.5/>x<image name=Emoji:smile/>");
    Step();
    ASSERT_EQ(rect->ChildCount(), 3u);
    EXPECT_EQ(rect->ChildAt(0)->Owner()->layer, engine::LayerOf("UI")) << "no camera would draw it";
    const auto picture = [&](std::size_t i) { return rect->ChildAt(i)->AsRect(); };
    EXPECT_EQ(picture(0)->Get<engine::Image>()->sprite, smiles[0]);
    EXPECT_EQ(picture(0)->size(), Vec2(40));
    for (int drawn = 0; drawn < 2; ++drawn) {
        EXPECT_EQ(picture(0)->anchoredPosition(), Vec2(-100 + 4 + 20, 50 - 20));
        text->Rebuild();  // the same text once more
        Step();
    }
    EXPECT_EQ(picture(1)->size(), Vec2(10, 20));
    EXPECT_EQ(picture(1)->localScale(), engine::Vec3(0.5f, 0.5f, 1));
    EXPECT_EQ(picture(2)->localScale(), engine::Vec3(1));
    EXPECT_EQ(ColorOf(9), Color32(0, 0, 0, 0)) << "the character itself, after its <size=40>";

    text->largestSize = 20;
    label->SetText("<image name=Emoji:smile,2,W,9/>");
    Step();
    EXPECT_EQ(picture(0)->size() * Vec2(picture(0)->localScale()), Vec2(10, 20));

    label->m_IgnoreImageScale = true;
    label->SetText("<image name=Emoji:frown/>");  // a list shows another line in the same label
    Step();
    ASSERT_EQ(rect->ChildCount(), 3u);
    EXPECT_EQ(picture(0)->Get<engine::Image>()->sprite, smiles[1]);
    EXPECT_EQ(picture(0)->size(), Vec2(64));
    EXPECT_FALSE(picture(1)->Owner()->ActiveSelf());
    EXPECT_FALSE(picture(2)->Owner()->ActiveSelf());
}

// Chats measure each line, and then give its label this height.
TEST_F(RichLabels, PicturesFollowTheirTextWhenTheLabelIsResized) {
    label->SetText("a line that wraps <image name=Emoji:smile,2/>");
    for (const Vec2& pivot : {Vec2(0, 1), Vec2(0.5f)}) {
        UiUtil::ClearAllChildImmediate(*rect);
        rect->SetPivot(pivot);
        rect->SetSize({200, 100});
        label->Rebuild();
        Step();
        // Returns the distance of the picture from the label's upper edge.
        const auto below = [&] {
            return rect->localMin().y + rect->size().y - rect->ChildAt(0)->localPosition().y;
        };
        const float before = below();
        rect->SetSize({200, label->TextHeight()});
        Step();
        Step();
        EXPECT_FLOAT_EQ(below(), before) << pivot.y;
    }
}

// A chat shows many labels at once.
TEST_F(RichLabels, AreBuiltOnlyWhenTheyChange) {
    struct Count : engine::MeshModifier {
        int built = 0;
        void ModifyMesh(std::vector<engine::UiVertex>&) override { ++built; }
    };
    auto* count = label->object()->Add<Count>();
    label->SetText("a line with a picture <image name=Emoji:smile/>");
    Step(0.1);
    const int before = count->built;
    EXPECT_GT(before, 0);
    Step(1);
    EXPECT_EQ(count->built, before);
    rect->SetSize({200, 50});
    Step(1);
    EXPECT_EQ(count->built, before + 1);
}

TEST_F(RichLabels, TextsOfTemplatesAndCopiesAreParsed) {
    ShipFile("ui/label.sceneobject", R"({"name": "label", "rect": {}, "components": [
        {"class": "RichLable", "fields": {"text": "<color=#00FF00>a</color>"}}, {"class": "Text"}]})");
    SceneObject* made = ResLoader::Make("ui/label");
    for (SceneObject* object : {made, engine::Instantiate(made)}) {
        EXPECT_EQ(object->Get<RichLable>()->text(), "<color=#00FF00>a</color>");
        text = object->Get<engine::Text>();
        EXPECT_EQ(text->text, std::string(RichText::UnderLineChar) + "a");
        EXPECT_EQ(ColorOf(0), Color32(0, 255, 0));
    }
    SceneObject* plain = engine::NewObject("plain", std::make_unique<engine::RectNode>());
    plain->Add<engine::Text>()->text = "a text of its author, without markup";
    plain->Add<RichLable>();
    EXPECT_EQ(plain->Get<engine::Text>()->Rebuild()[0].color.a, 255);
}

TEST_F(RichLabels, TextsSetOnHiddenLabelsAppearWhenTheyAreShown) {
    label->SetText("");
    EXPECT_EQ(text->text, "") << "an empty text changes nothing";
    label->object()->SetActive(false);
    label->SetText("<color=#00FF00>long enough</color>");
    label->object()->SetActive(true);
    EXPECT_EQ(ColorOf(0), Color32(0, 255, 0));
    EXPECT_GT(label->TextWidth(), 100);
    label->SetText("");
    EXPECT_EQ(text->text, RichText::UnderLineChar);
    EXPECT_EQ(label->TextWidth(), 20);
    EXPECT_EQ(label->TextHeight(), 20);

    label->SetText("<image name=Emoji:smile/>");
    Step();
    EXPECT_TRUE(rect->ChildAt(0)->Owner()->ActiveSelf());
    label->object()->SetActive(false);
    label->SetText("");
    label->object()->SetActive(true);
    Step();
    EXPECT_FALSE(rect->ChildAt(0)->Owner()->ActiveSelf()) << "the picture of the last text";
}

}  // namespace
