#include "ui/animation/ui_animation.h"

#include "engine/interface/input.h"
#include "engine/interface/widgets.h"
#include "kit/panel_world.h"
#include "ui/panels/guide_element.h"
#include "ui/panels/ui_adapter_info.h"

using engine::Curve;
using engine::Vec2;
using engine::Vec3;

namespace {

struct Popups : PanelWorld {
    void SetUp() override {
        PanelWorld::SetUp();
        ShipFile("ani/pop.sceneobject", R"({"components": [{"class": "UIAnimationPopup", "fields": {
            "ScaleAnimation": [[0, 0.5], [0.1, 1]], "AlphaAnimation": [[0, 0], [0.06, 1]]}}]})");
        ShipFile("ani/slide.sceneobject", R"({"components": [{"class": "UIAnimationPopup", "fields": {
            "PosXAnimation": [[0, 100], [0.1, 0]]}}]})");
        ShipFile("ani/still.sceneobject",
                 R"({"components": [{"class": "UIAnimationPopup", "fields": {"Loop": true}}]})");
        ShipScript(R"(local paths = {"ani/pop", "ani/slide", "ani/still", [20] = "ani/slide"}
                      function GetAnimationCfg(kind) return paths[kind] end)");
        target = engine::NewObject("target", std::make_unique<engine::RectNode>());
    }
    engine::RectNode& Rect() { return *dynamic_cast<engine::RectNode*>(target->node()); }
    UIAnimationPopup& Play(int kind, float x = 0, float y = 0) {
        UIAnimationMgr::Instance()->PlayAnimation(*target, UIAnimationPopup::Callback([this] { ++ends; }), kind, x,
                                                  y);
        return *target->Get<UIAnimationPopup>();
    }
    engine::SceneObject* target = nullptr;
    int ends = 0;
};

TEST_F(Popups, PlayTheCurvesOfTheirKind) {
    UIAnimationPopup& popup = Play(1);
    auto* group = target->Get<engine::CanvasGroup>();
    EXPECT_EQ(Rect().localScale(), Vec3(0.5f, 0.5f, 1));
    EXPECT_EQ(group->alpha, 0);
    EXPECT_EQ(popup.mDuration, 0.1f);
    Step(0.5, 0.5);  // a long frame counts as 0.03 seconds
    EXPECT_FLOAT_EQ(popup.mElapsedTime, 0.03f);
    EXPECT_EQ(ends, 0);
    Step(0.1);
    EXPECT_EQ(ends, 1);
    EXPECT_FALSE(popup.IsPlaying());
    EXPECT_EQ(Rect().localScale(), Vec3(1));
    EXPECT_EQ(group->alpha, 1);
    Step();
    EXPECT_EQ(ends, 1);
    UIAnimationMgr::Instance()->StopAni(*target);
    EXPECT_EQ(group->alpha, 0);

    Rect().SetAnchoredPosition({0, 7});
    Play(2, 50, 60);
    EXPECT_EQ(Rect().anchoredPosition(), Vec2(150, 7));  // without a y curve the height stays
    Step(0.2);
    EXPECT_EQ(Rect().anchoredPosition(), Vec2(50, 7));
    popup.x = {};
    popup.y = Curve({{0, 30}});
    popup.Play();
    EXPECT_EQ(Rect().anchoredPosition(), Vec2(50, 90));
    Play(9);  // there is no animation of this kind
    EXPECT_EQ(ends, 2);
    popup.Stop();
    target = engine::NewObject("effect");  // isn't an element of the interface, so only the end is reported
    Play(1);
    Step(0.2);
    EXPECT_EQ(ends, 3);
}

TEST_F(Popups, WithoutKeysReportTheirEndInEachFrame) {
    UIAnimationPopup& popup = Play(3);
    EXPECT_EQ(ends, 0);
    Step(0.1);
    EXPECT_EQ(ends, 5);
    target->SetActive(false);  // the animation continues on an inactive object
    Step(0.1);
    EXPECT_EQ(ends, 10);
    popup.Stop();
    Step(0.1);
    EXPECT_EQ(ends, 10);
}

TEST_F(Popups, ThatWereHiddenHalfwayAreWholeWhenTheyAreShownAgain) {
    Play(1);
    Step(0.04);
    target->SetActive(false);
    Step(0.2);
    EXPECT_EQ(ends, 1);
    target->SetActive(true);
    EXPECT_EQ(Rect().localScale(), Vec3(1));
    EXPECT_EQ(target->Get<engine::CanvasGroup>()->alpha, 1);
    Rect().SetLocalScale(Vec3(2));
    for (const bool active : {false, true}) target->SetActive(active);
    EXPECT_EQ(Rect().localScale(), Vec3(2)) << "the animation is over";
}

// The end of an animation doesn't stop the next one, which its callback has started.
TEST_F(Popups, MayBeStartedByTheCallbackOfTheLastOne) {
    UIAnimationMgr::Instance()->PlayAni(*target, UIAnimationPopup::Callback([this] { Play(2); }), 1, 0, 0);
    Step(0.14);
    EXPECT_TRUE(target->Get<UIAnimationPopup>()->IsPlaying());
    Step(0.14);
    EXPECT_EQ(ends, 1);
}

TEST_F(Popups, ScaleTheFrameOrTheCanvas) {
    auto* canvas = target->Add<engine::Canvas>();
    canvas->SetReferenceSize({1000, 500});
    UIAnimationPopup& popup = Play(1);
    EXPECT_EQ(canvas->referenceSize(), Vec2(2000, 500));
    EXPECT_EQ(canvas->zoom(), 0.5f);
    popup.scale = Curve({{0, 0}});
    popup.Play();
    EXPECT_FLOAT_EQ(canvas->referenceSize().x, 1000 / 0.00001f);
    EXPECT_EQ(Rect().localScale(), Vec3(1));

    target = engine::NewObject("dialog", std::make_unique<engine::RectNode>());
    engine::SceneObject* frame = engine::NewObject("Frame", std::make_unique<engine::RectNode>(), target->node());
    Play(1);
    EXPECT_EQ(frame->node()->localScale(), Vec3(0.5f, 0.5f, 1));
    EXPECT_EQ(Rect().localScale(), Vec3(1));
}

TEST_F(Popups, PlayWhenPanelsOpen) {
    ShipFile("ui/bar.sceneobject", R"({"template": "UI/Templates/root/Panel", "children": [
        {"name": "Deep", "rect": {}, "children": [
            {"name": "ToggleGroup", "rect": {"anchorMin": [0, 0.5], "anchorMax": [0, 0.5], "pos": [10, 20]},
             "components": [{"class": "RectTransformAdapter"}]}]}]})");
    UIAdapterInfo::Instance()->IsHasNotch = true;
    UIAdapterInfo::Instance()->Right = 54;  // pixels; 32 units
    Start({"Tip type = 2, AnimationType = 1", "Bar type = 2, AnimationType = 2, templatePath = 'ui/bar'"},
          "function GetAnimationCfg(kind) return kind == 1 and 'ani/pop' or kind == 20 and 'ani/slide' or '' end");
    PanelBase* tip = Panels().Open("Tip");
    EXPECT_TRUE(tip->Get<UIAnimationPopup>()->IsPlaying());
    for (const int opening : {1, 2}) {
        SCOPED_TRACE(opening);
        const auto alpha = [&] { return tip->object()->Get<engine::CanvasGroup>()->alpha; };
        EXPECT_EQ(alpha(), 0) << "transparent from the first frame on";
        Step(0.04);
        EXPECT_TRUE(alpha() > 0 && alpha() < 1) << alpha();
        Step(0.2);
        EXPECT_EQ(alpha(), 1);
        Panels().Close("Tip");
        Panels().Open("Tip");
    }
    PanelBase* bar = Panels().Open("Bar");
    EXPECT_FALSE(bar->Get<UIAnimationPopup>()) << "only its group moves";
    auto* group = dynamic_cast<engine::RectNode*>(bar->node()->DeepFindChild("ToggleGroup"));
    EXPECT_EQ(group->anchoredPosition(), Vec2(142, 20));
    Step();
    Panels().Close("Bar");
    Panels().Open("Bar");  // starts from the group's resting position, not from its current one
    EXPECT_EQ(group->anchoredPosition(), Vec2(142, 20));
    Step(0.2);
    EXPECT_EQ(group->anchoredPosition(), Vec2(42, 20));
    EXPECT_EQ(group->Get<engine::CanvasGroup>()->alpha, 1) << "this kind of animation has no curve for it";
}

// The dialog has no "Frame": the animation zooms its canvas.
TEST_F(Popups, LeaveScrolledTextsInPlace) {
    ShipFile("ui/letter.sceneobject", R"({"template": "UI/Templates/root/Panel", "children": [
        {"name": "View", "rect": {"anchorMin": [0, 0], "anchorMax": [1, 1], "size": [-100, -300]}, "components": [
          {"class": "ScrollView", "fields": {"viewport": {"node": "View"}, "content": {"node": "View/Text"}}}, {"class": "Image"}],
         "children": [{"name": "Text", "rect": {"anchorMin": [0, 1], "anchorMax": [0, 1], "pivot": [0, 1],
                                                "size": [600, 640], "pos": [0, -10]}}]}]})");
    engine::Device().SetScreenSize(1136, 640);
    Start({"Letter type = 2, cache = true, AnimationType = 1, templatePath = 'ui/letter', logicPath = 'letter'"},
          R"(
        function GetAnimationCfg() return 'ani/pop' end
        package.preload.letter = function() return {OnShow = function(self)
            if position then self.ui.View.verticalPosition = position end end} end)");
    for (const auto& [position, expected] : {std::pair("nil", -10), {"0", 300}, {"1", 0}, {"0.5", 150}})
        for (const int opening : {1, 2}) {
            SCOPED_TRACE(testing::Message() << position << ", opening " << opening);
            LuaMgr::DoString(engine::Format("position = {0}", position));
            auto* view = Panels().Open("Letter")->object()->GetBelow<engine::ScrollView>();
            for (const double seconds : {0.02, 0.5}) {
                Step(seconds);
                EXPECT_NEAR(view->scrolled().y, expected, 0.01f);
            }
            Panels().Close("Letter");
        }

    LuaMgr::DoString("position = nil");
    const auto* text = Panels().Open("Letter")->node()->DeepFindChild("Text");
    Step(0.5);
    const Vec3 openedAt = text->localPosition();
    const std::pair<engine::TouchPhase, float> flick[] = {{engine::TouchPhase::Began, 300},
                                                          {engine::TouchPhase::Moved, 320},
                                                          {engine::TouchPhase::Moved, 340},
                                                          {engine::TouchPhase::Ended, 340}};
    for (const auto& [phase, y] : flick) {
        engine::Input::FeedTouch(0, phase, {568, y});
        Step();
    }
    Panels().Close("Letter");
    const Vec3 closedAt = text->localPosition();
    EXPECT_NE(closedAt, openedAt);
    Panels().Open("Letter");
    Step(0.5);
    EXPECT_EQ(text->localPosition(), closedAt) << "the text doesn't glide on in the next letter";
    engine::Input::Reset();
}

// When a letter opens, its script makes the scrolled text as high as it must be.
TEST_F(Popups, DontChangeTheHeightThatATextNeeds) {
    ShipFile("ui/letter.sceneobject", R"({"template": "UI/Templates/root/Panel", "children": [
        {"name": "Text", "rect": {"anchorMin": [0, 0], "anchorMax": [1, 1], "size": [0, 0]}, "components": [
          {"class": "Text"}]}]})");
    Start({"Letter type = 2, AnimationType = 1, templatePath = 'ui/letter'"},
          "function GetAnimationCfg() return 'ani/pop' end");
    auto* text = Panels().Open("Letter")->object()->GetBelow<engine::Text>();
    for (int i = 0; i < 200; ++i) text->text += "words ";
    const float needed = text->preferredHeight();
    Step(0.5);
    EXPECT_EQ(text->preferredHeight(), needed);
}

// A script reads and sets the same sizes and places in `OnShow` as later, for example to put a tip beside an item.
TEST_F(Popups, DontChangeWhatScriptsLayOut) {
    ShipFile("ui/letter.sceneobject", R"({"template": "UI/Templates/root/Panel", "children": [
        {"name": "View", "rect": {"anchorMin": [0, 0], "anchorMax": [1, 1], "size": [-400, -300]}, "children": [
          {"name": "Words", "rect": {"anchorMin": [0, 0], "anchorMax": [1, 1], "size": [0, 0]}, "components": [
            {"class": "Text"}, {"class": "RichLable"}]},
          {"name": "Row", "rect": {"anchorMin": [0, 1], "anchorMax": [0, 1], "pivot": [0, 1]}}]}]})");
    engine::Device().SetScreenSize(1136, 640);
    Start({"Letter type = 2, AnimationType = 1, templatePath = 'ui/letter', logicPath = 'letter'"}, R"(
        function GetAnimationCfg() return 'ani/pop' end
        function Look()
            local words, added = row.parent:DeepFindChild 'Words'.object:Get(RichLable), copy.node.localPosition
            local text = ("%s x %s, %s, %s, row %s x %s at %s %s, copy at %s %s, words %s"):format(
                view.size.x, view.size.y, UiUtil.GetHeight(view),
                MainPanelMgr.GetUIScreenSize(view.parent.object:Get(Canvas)).x, row.size.x, row.size.y,
                row.localPosition.x, row.localPosition.y, added.x, added.y, words.TextHeight)
            for _, node in ipairs {row, tip, moved} do
                local at, corner, inside = node.position, node:WorldCorners()[1], node:ToLocal(Vector3(1, 1, 0))
                text = text .. ("; %.3f %.3f, %.3f %.3f, %.1f %.1f"):format(at.x, at.y, corner.x, corner.y, inside.x, inside.y)
            end
            return text
        end
        package.preload.letter = function() return {OnShow = function(self)
            view = self.panel.node:DeepFindChild 'View'
            row = view:DeepFindChild 'Row'
            row.size, row.localPosition = Vector2(view.size.x / 2, 30), Vector3(-100, 50, 0)
            copy = UiUtil.CreatItem(row.object, view)
            tip, moved = SceneObject('tip', view.parent).node, SceneObject('moved', row).node
            tip.anchorMin, tip.anchorMax = Vector2(1, 1), Vector2(1, 1)
            tip.position = row:ToWorld(Vector3(row.size.x, 0, 0))
            moved:SetParent(view.parent)
            view:DeepFindChild 'Words'.object:Get(RichLable).text = ('words '):rep(80)
            seen = Look()
        end} end)");
    Panels().Open("Letter");
    const auto seen = ScriptGlobals().Get<std::string>("seen");
    EXPECT_TRUE(seen.starts_with("736.0 x 340.0, 340.0, 1136.0, row 368.0 x 30.0 at -100.0 50.0, copy at 0.0 0.0"))
        << seen;
    Step(0.5);
    EXPECT_EQ(LuaMgr::DoString("return Look()").at(0).As<std::string>(), seen);
    LuaMgr::DoString("view:DeepFindChild 'Words'.object:Get(RichLable):Rebuild()");
    EXPECT_EQ(LuaMgr::DoString("return Look()").at(0).As<std::string>(), seen);
}

// A guide reads the position in the frame after the panel has opened, and its arrow stays there.
TEST_F(Popups, DontMoveWhatGuidesPointAt) {
    ShipFile("ui/shop.sceneobject", R"({"template": "UI/Templates/root/Panel", "children": [
        {"name": "Frame", "rect": {"pos": [10, 0]}, "children": [
          {"name": "ToggleGroup", "rect": {"pos": [100, 50]}, "children": [
            {"name": "Buy", "rect": {"pos": [100, 100]}, "components": [{"class": "GuideElement"}]}]}]}]})");
    ShipFile("ui/button.sceneobject", R"({"template": "UI/Templates/root/Panel", "children": [
        {"name": "Moves", "rect": {"pos": [110, 50]}, "components": [{"class": "TransformAnimation", "fields": {
            "PlayOnAwake": true, "CurveMoveX": [[0, -3], [0.3, 0]]}}], "children": [
          {"name": "Buy", "rect": {"pos": [100, 100]}, "components": [{"class": "GuideElement"}]}]}]})");
    const std::string row = " type = 2, templatePath = 'ui/shop', AnimationType = ";
    Start({"Pops" + row + "1", "Slides" + row + "2", "Moves type = 2, templatePath = 'ui/button'"});
    for (const char* panel : {"Pops", "Slides", "Moves"}) {
        SCOPED_TRACE(panel);
        GuideElement* buy = Panels().Open(panel)->GetGuideWidget("Buy");
        for (const double seconds : {0.02, 0.5}) {
            Step(seconds);
            const Vec3 before = buy->node()->position(), at = buy->GetPosition();
            EXPECT_NEAR(at.x, 210, 0.01f);
            EXPECT_NEAR(at.y, 150, 0.01f);
            EXPECT_EQ(buy->node()->position(), before) << "the animation goes on";
        }
    }
}

TEST_F(Popups, TellThePanelsScriptOnlyWhileThePanelIsOpen) {
    Start({"Tip type = 2, AnimationType = 1, logicPath = 'tip'"}, R"(
        ends = 0
        function GetAnimationCfg() return 'ani/pop' end
        package.preload.tip = function() return {AniCallFun = function() ends = ends + 1 end} end)");
    Panels().Open("Tip");
    Panels().Close("Tip");
    Step(2);
    EXPECT_EQ(ScriptGlobals().Get<int>("ends"), 0);
    Panels().Open("Tip");
    Step(2);
    EXPECT_EQ(ScriptGlobals().Get<int>("ends"), 1);
}

}  // namespace
