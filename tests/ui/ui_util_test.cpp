/*
 * Checks the helpers of UiUtil and CommonTools that scripts and panels use: dates, texts, colours,
 * changes to elements, and the conversion between scene, screen and canvas. The tests of UiUtils
 * need no panels and build single elements with Element; those of UiRoots run in a PanelWorld,
 * because the fly text root is tied to the panels and their camera. The date tests depend on
 * process-wide state, namely the TZ variable, utcTicks and UiUtil::CSTimeOffset, so the order in
 * which these are set and reset matters.
 */
#include "core/ui_util.h"

#include <cstdlib>

#include "assets/atlas_manager.h"
#include "core/common_tools.h"
#include "engine/interface/widgets.h"
#include "engine/objects/scene.h"
#include "engine/services/device.h"
#include "kit/panel_world.h"
#include "view/camera/camera_follow.h"

using engine::Color;
using engine::Vec2;
using engine::Vec3;

namespace {

// Sets the time zone of the device.
struct Zone {
    // The destructor removes TZ and doesn't bring back an earlier value, so two Zones must not
    // overlap: the end of the inner one would also end the outer one.
    explicit Zone(const char* name) { setenv("TZ", name, 1); }
    ~Zone() { unsetenv("TZ"); }
};

struct UiUtils : Client {
    template <class T>
    static engine::SceneObject* Element(engine::Node* parent = nullptr) {
        engine::SceneObject* object = engine::NewObject("element", std::make_unique<engine::RectNode>(), parent);
        object->Add<T>();
        return object;
    }
};

// In these zone strings the sign is reversed: CST-8 lies eight hours ahead of UTC, so 22:13:20 on
// the 14th is 06:13:20 on the 15th. The summer cases add an hour: 04:26:40 UTC is 06:26:40 in CEST
// and 00:26:40 in EDT.
TEST_F(UiUtils, DatesUseTheTimeZoneAndItsSummerTime) {
    const struct {
        const char* zone;
        std::int64_t stamp;
        const char *text, *midnight;
    } cases[] = {
        {"CST-8", 1700000000, "2023.11.15 06:13:20", "2023.11.15 00:00:00"},
        {"UTC0", 1700000000, "2023.11.14 22:13:20", "2023.11.14 00:00:00"},
        {"CET-1CEST,M3.5.0,M10.5.0/3", 1700000000, "2023.11.14 23:13:20", "2023.11.14 00:00:00"},
        {"CET-1CEST,M3.5.0,M10.5.0/3", 1690000000, "2023.07.22 06:26:40", "2023.07.22 00:00:00"},  // summer time
        {"EST5EDT,M3.2.0,M11.1.0", 1690000000, "2023.07.22 00:26:40", "2023.07.22 00:00:00"},
    };
    for (const auto& c : cases) {
        const Zone zone(c.zone);
        EXPECT_EQ(UiUtil::GetDateTimeString(c.stamp), c.text);
        EXPECT_EQ(UiUtil::GetDateTimeString(UiUtil::GetZeroDotTimeStamp(c.stamp)), c.midnight);
        EXPECT_EQ(UiUtil::ConvertTimeToTimeStamp(UiUtil::ConvertSecondToDateTime(c.stamp)), c.stamp);
        // The index of a day changes at midnight.
        const int midnight = int(UiUtil::GetZeroDotTimeStamp(c.stamp)),
                  day = UiUtil::ConvertTimeToDayIdx(midnight);
        EXPECT_EQ(UiUtil::ConvertTimeToDayIdx(int(c.stamp)), day);
        EXPECT_EQ(UiUtil::ConvertTimeToDayIdx(midnight - 1), day - 1);
        // This holds in each zone, even in EST, where the local date at stamp 0 is still 31
        // December 1969.
        EXPECT_EQ(UiUtil::ConvertTimeToDayIdx(0), 0);
    }
    const Zone zone("CST-8");
    // 16:00 UTC is midnight in a zone eight hours ahead, so the second local day begins here.
    EXPECT_EQ(UiUtil::ConvertTimeToDayIdx(16 * 3600), 1);
    EXPECT_EQ(UiUtil::GetDateTimeStrigYMD(1700000000), "2023:11:15");
    EXPECT_EQ(UiUtil::GetDateTimeStringSimple(1700000000), "06:13:20");
    // The clock is set 1000 seconds before 1700000000, at ten million ticks a second, and
    // CSTimeOffset adds these seconds again.
    utcTicks = 621355968000000000 + (1700000000 - 1000) * 10000000ll;
    UiUtil::CSTimeOffset = 1000;
    EXPECT_EQ(UiUtil::GetNowTimeStamp(), 1700000000);
    // The local date is Wednesday, 15 November 2023; in UTC it is still Tuesday, which would give
    // 2.
    EXPECT_EQ(UiUtil::GetSeverWeek(), 3);
    // This string leaves CSTimeOffset out: 06:13:20 minus 1000 seconds is 05:56:40.
    EXPECT_EQ(UiUtil::GetCurTimeString(), "5:56");
    // Adding this offset would overflow. The result must stay large and not wrap to a negative
    // time.
    UiUtil::CSTimeOffset = INT64_MAX;
    EXPECT_GT(UiUtil::GetNowTimeStamp(), 1700000000);
    // The offset is static and would otherwise reach the tests that run later.
    UiUtil::CSTimeOffset = 0;
}

TEST_F(UiUtils, ConvertTextsAndNumbers) {
    // Negative times count as zero. Without the hours, the minutes run past 59: 3725 seconds are
    // 62 * 60 + 5.
    EXPECT_EQ(UiUtil::GetTimeString(-5, false), "00:00");
    EXPECT_EQ(UiUtil::GetTimeString(3725, true), "01:02:05");
    EXPECT_EQ(UiUtil::GetTimeString(3725, false), "62:05");
    // The text ends at the first zero byte, or with the data if there is none.
    const std::pair<std::vector<std::uint8_t>, const char*> fields[] = {
        {{0x41, 0x42, 0, 0x43}, "AB"}, {{0, 0x41}, ""}, {{}, ""}, {{0x41, 0x42}, "AB"}};
    for (const auto& [bytes, text] : fields) EXPECT_EQ(UiUtil::GetNetString(bytes), text);
    // The length counts UTF-16 units: one each for the first two characters and two for the emoji.
    EXPECT_EQ(UiUtil::GetStringLength("a中😀"), 4);
    // Each character of the second argument separates, and a piece that isn't a number is dropped.
    EXPECT_EQ(UiUtil::SplitNumber("1,a,3;-4", ",;"), (std::vector{1, 3, -4}));
    // The number is padded on the left to six characters; a negative width adds nothing.
    EXPECT_EQ(UiUtil::NumberToString(3.5, 6), "   3.5");
    EXPECT_EQ(UiUtil::NumberToString(3.5, -1), "3.5");
    EXPECT_EQ(UiUtil::NoBreakingSpace("a b"), "a\u00a0b");
    // Each row holds number, step, minimum and result. 13 goes up to the next multiple of 5, and 3
    // would become 5 but is raised to the minimum of 20. -3 stays as it is with a minimum of 0,
    // yet a minimum of 1 applies to it. INT_MAX stays, because the next multiple doesn't fit into
    // an int.
    const std::array<int, 4> aligned[] = {{13, 5, 0, 15}, {15, 5, 0, 15}, {3, 5, 20, 20},
                                          {-3, 5, 0, -3}, {-3, 5, 1, 1},  {INT_MAX, 5, 0, INT_MAX}};
    for (const auto& [num, align, min, result] : aligned) EXPECT_EQ(UiUtil::AlignNumber(num, align, min), result);
    EXPECT_THROW(UiUtil::AlignNumber(1, 0, 0), std::invalid_argument);
}

TEST_F(UiUtils, ConvertColoursAndGreyElements) {
    // Qualities outside the table, on either side, give white.
    for (const int quality : {5, -1}) EXPECT_EQ(UiUtil::GetQualitycolor(quality), "ffffff");
    EXPECT_EQ(UiUtil::GetQualitycolor(0), "fff4bf");
    EXPECT_EQ(UiUtil::GetQualitycolor(1), "1fd7ff");
    const Color none{0, 0, 0, 0};
    EXPECT_EQ(UiUtil::ToColor("00FF00", none), (Color{0, 1, 0, 1}));
    EXPECT_EQ(UiUtil::ToColor("00ff0080", none), (Color{0, 1, 0, 128 / 255.0f}));
    // A wrong length or a wrong digit returns the fallback colour, not a partly read one.
    for (const char* text : {"0f0", "00FG00", ""}) EXPECT_EQ(UiUtil::ToColor(text, none), none);
    EXPECT_EQ(UiUtil::IntToColor(0xff000080), (Color{1, 0, 0, 128 / 255.0f}));
    // 0.5 * 255 is 127.5, which is cut off to 7F and not rounded to 80.
    EXPECT_EQ(UiUtil::ToHexString({1, 0.5f, 0, 1}), "FF7F00FF");
    // Values outside 0 to 1 are clamped before the conversion, and NAN counts as 0.
    EXPECT_EQ(UiUtil::ToHexString({7, -1, NAN, 1e30f}), "FF0000FF");

    engine::SceneObject* parent = Element<engine::Image>();
    engine::SceneObject* text = Element<engine::Text>(parent->node());
    // The parent and its children turn grey together; switching back leaves no material behind.
    UiUtil::SetParentGrey(*parent->node(), true);
    EXPECT_EQ(text->Get<engine::Text>()->material, AtlasManager::Instance()->UIGrey());
    EXPECT_EQ(parent->Get<engine::Image>()->material, AtlasManager::Instance()->UIGrey());
    UiUtil::SetParentGrey(*parent->node(), false);
    EXPECT_EQ(text->Get<engine::Text>()->material, nullptr);
    UiUtil::SetTextColor(*text->Get<engine::Text>(), 1, 0.5f, 0, 0.25f);
    EXPECT_EQ(text->Get<engine::Text>()->color, (Color{1, 0.5f, 0, 0.25f}));
}

TEST_F(UiUtils, LetScriptsChangeElements) {
    engine::SceneObject* object = Element<engine::Image>();
    auto* image = object->Get<engine::Image>();
    auto* raw = Element<engine::RawImage>(object->node())->Get<engine::RawImage>();
    engine::RectNode& rect = *object->node()->AsRect();
    UiUtil::SetImageColor(*image, 1, 0.5f, 0, 0.25f);
    EXPECT_EQ(image->color, (Color{1, 0.5f, 0, 0.25f}));
    UiUtil::SetImageGrey(*image, true);
    EXPECT_EQ(image->material, AtlasManager::Instance()->UIGrey());
    // Unlike SetParentGrey, SetImageGrey leaves the children alone.
    EXPECT_EQ(raw->material, nullptr);
    UiUtil::SetRawImageGrey(*raw, true);
    EXPECT_EQ(raw->material, AtlasManager::Instance()->UIGrey());
    CommonTools::SetAnchoredPosition3D(&rect, 1, 2, 3);
    EXPECT_EQ(rect.anchoredPosition3D(), Vec3(1, 2, 3));
    UiUtil::SetAnchoredPosition(rect, 4, 5);
    // Only x and y change; the z of 3 from the call before is kept.
    EXPECT_EQ(rect.anchoredPosition3D(), Vec3(4, 5, 3));
    UiUtil::SetLocalscale(rect, 2, 3);
    // With two arguments the z scale becomes 0 and doesn't keep its value.
    EXPECT_EQ(rect.localScale(), Vec3(2, 3, 0));
    UiUtil::SetLocalscale(rect, 1, 1);
    UiUtil::SetRotate(rect, 0, 0, 90);
    EXPECT_NEAR(rect.localEulerAngles().z, 90, 0.001);
}

TEST_F(UiUtils, MeasureElementsAndReplaceChildren) {
    // `inner` fills a frame of height 500, except for 30 units at the bottom and 70 at the top.
    engine::SceneObject* frame = Element<engine::Image>(Element<engine::Image>()->node());
    auto* frameRect = dynamic_cast<engine::RectNode*>(frame->node());
    frameRect->SetSizeDelta({300, 500});
    engine::SceneObject* inner = Element<engine::Image>(frame->node());
    auto* rect = dynamic_cast<engine::RectNode*>(inner->node());
    rect->SetAnchorMin({0, 0});
    rect->SetAnchorMax({1, 1});
    rect->SetLowerLeft({0, 30});
    rect->SetUpperRight({0, -70});
    // The element stretches with its frame, so its height follows from the frame: 500 - 30 - 70 =
    // 400.
    EXPECT_EQ(UiUtil::GetHeight(*rect), 400);
    EXPECT_EQ(rect->size().y, 400);

    engine::SceneObject* source = engine::NewObject("source");
    // The source lies away from the origin, so that the reset of the item's position shows.
    source->node()->SetPosition({5, 5, 5});
    engine::SceneObject* item = UiUtil::CreatItem(*source, inner->node());
    EXPECT_EQ(item->node()->Parent(), rect);
    EXPECT_EQ(item->node()->localPosition(), Vec3(0));
    UiUtil::ClearAllChild(*rect);
    // ClearAllChild only marks the child for removal, so it still counts here; the immediate
    // variant takes it out before it returns.
    EXPECT_EQ(rect->ChildCount(), 1u);
    UiUtil::ClearAllChildImmediate(*rect);
    EXPECT_EQ(rect->ChildCount(), 0u);
    const auto* text = Element<engine::Text>()->Get<engine::Text>();
    text->node()->SetLocalScale(Vec3(2));
    // The height includes the scale of the text's node, here 2, and a missing text has height 0.
    EXPECT_EQ(UiUtil::GetTextHeight(text), 2 * text->preferredHeight());
    EXPECT_EQ(UiUtil::GetTextHeight(nullptr), 0);
}

struct UiRoots : PanelWorld {
    static engine::RectNode* Element(engine::Node* parent) {
        return engine::NewObject("element", std::make_unique<engine::RectNode>(), parent)->node()->AsRect();
    }
};

TEST_F(UiRoots, AreCreatedWithTheirTemplateAndSurviveScenes) {
    Start({});
    EXPECT_EQ(UiUtil::GetFlyRoot(), nullptr);
    // This must also work while there is no root to switch.
    Panels().SetOtherUIRootState(false);
    ShipFile("UI/Templates/FlyText/FlyTextRoot.sceneobject",
             R"({"template": "UI/Templates/root/Canvas", "active": false})");
    engine::Node* root = UiUtil::GetFlyRoot();
    ASSERT_TRUE(root);
    EXPECT_EQ(root->Name(), "FlyTextRoot");
    EXPECT_TRUE(root->Owner()->Active());
    EXPECT_EQ(root->Get<engine::Canvas>()->sortingOrder, 502);
    EXPECT_EQ(root->Get<engine::Canvas>()->camera(), Panels().uiCamera);
    // The Refs show whether the objects survive the change of scene; a plain pointer couldn't
    // tell.
    const engine::Ref<engine::Node> sameRoot = root;
    const engine::Ref<engine::SceneObject> views = Panels().UIRoot3d;
    engine::RegisterScene("next", [] {});
    engine::LoadScene("next");
    Step(0.1);
    // Asking again has to return the surviving root and not create a second one.
    EXPECT_EQ(UiUtil::GetFlyRoot(), sameRoot.Get());
    EXPECT_TRUE(sameRoot && views);
    Panels().SetOtherUIRootState(false);
    EXPECT_FALSE(root->Owner()->Active());
    Panels().SetOtherUIRootState(true);
    EXPECT_TRUE(root->Owner()->Active());
}

TEST_F(UiRoots, FindPointsOfTheSceneAndTheScreen) {
    Start({});
    ShipFile("UI/Templates/FlyText/FlyTextRoot.sceneobject", R"({"template": "UI/Templates/root/Canvas"})");
    engine::Node* root = UiUtil::GetFlyRoot();
    auto* canvas = root->Get<engine::Canvas>();
    auto* scene = engine::NewObject("scene")->Add<engine::Camera>();
    engine::Node* target = engine::NewObject("target")->node();
    target->SetPosition({1, 0.5f, 10});
    engine::RectNode* element = Element(root);
    CommonTools::ConvertToUICoords(target, element, scene, canvas->camera());
    // The two cameras have different views, so the positions are compared in pixels: the element
    // must appear where the scene camera shows the target.
    const Vec2 screen(scene->WorldToScreen(target->position()));
    EXPECT_GT(screen.x, scene->pixelWidth() / 2);
    const Vec2 shown(canvas->camera()->WorldToScreen(element->position()));
    EXPECT_NEAR(shown.x, screen.x, 0.1);
    EXPECT_NEAR(shown.y, screen.y, 0.1);
    // The way back from the same pixels must lead to the element's local position, as the element
    // is a direct child of the root.
    const Vec2 local = CommonTools::ScreenPointToLocalPoint(root->AsRect(), screen, canvas);
    EXPECT_NEAR(local.x, element->localPosition().x, 0.1);
    EXPECT_NEAR(local.y, element->localPosition().y, 0.1);

    const Vec3 before = element->position();
    // The target moves first, so an element that stays put proves that a call with a missing
    // camera changes nothing.
    target->SetPosition({2, 2, 10});
    CommonTools::ConvertToUICoords(target, element, nullptr, canvas->camera());
    CommonTools::ConvertToUICoords(target, element, scene, nullptr);
    EXPECT_EQ(element->position(), before);
    EXPECT_EQ(CommonTools::ScreenPointToLocalPoint(root->AsRect(), screen, nullptr), Vec2(0));
    EXPECT_EQ(CommonTools::ScreenPointToLocalPoint(nullptr, screen, canvas), Vec2(0));
    // Projected without a check, a point straight behind the camera would land in the middle of
    // the screen, so the element has to be moved out of view.
    target->SetPosition({0, 0, -10});
    CommonTools::ConvertToUICoords(target, element, scene, canvas->camera());
    EXPECT_LT(canvas->camera()->WorldToScreen(element->position()).x, 0) << "points behind the camera aren't seen";
}

}  // namespace
