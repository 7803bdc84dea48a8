#include "ui/widgets/buttons.h"

#include "assets/resource_loader.h"
#include "engine/interface/stage.h"
#include "engine/show/audio.h"
#include "kit/panel_world.h"
#include "ui/animation/sprite_animation.h"
#include "ui/panels/guide_element.h"
#include "ui/widgets/mesh_effects.h"
#include "ui/widgets/toggle_text.h"
#include "ui/widgets/ui_event_listener.h"

using engine::Color;
using engine::SceneObject;
using engine::TouchPhase;
using engine::Vec2;

namespace {

struct Buttons : OnStage<PanelWorld> {
    void SetUp() override {
        OnStage::SetUp();
        ShipFile("Sound/click.sound", R"({"kind": "audioclip", "length": 0.1})");
        ShipScript(kSounds);
    }
    static std::size_t Sounds() { return engine::Audio::Started().size(); }

    static constexpr const char* kSounds = R"(
        ConfigData = {LoginConfig = {GetAudioDesc = function(_, id)
            return {id = id, triggerRatio = 100, filesNum = 1, fileName_0 = "Sound/click", VolumeSize = 10000} end}})";
    const Vec2 middle{500, 250}, beside{560, 250}, outside{10, 10};
};

TEST_F(Buttons, AListenerHandlesOnlyEventsWithACallback) {
    SceneObject* back = Element("back", root, {200, 200});
    SceneObject* icon = Element("icon", back, {20, 20});
    auto* listener = UIEventListener::Get(*back);
    EXPECT_EQ(UIEventListener::Get(*back), listener);
    std::string heard;
    const auto note = [&](const char* name) {
        return UIEventListener::VoidDelegate([&heard, back, name](SceneObject* object) {
            EXPECT_EQ(object, back);
            heard += std::string(name) + " ";
        });
    };
    Tap(middle);  // there is no callback yet
    listener->onPointerDown = note("down");
    listener->onPointerUp = note("up");
    listener->onPointerClick = note("click");
    listener->onPointerClickSelf = note("self");
    Tap(middle);  // hits the icon, a child of the listener's object
    EXPECT_EQ(std::exchange(heard, {}), "down up click ");
    Tap(beside);
    EXPECT_EQ(std::exchange(heard, {}), "down up self click ");

    using engine::PointerPhase;
    for (const auto phase : {PointerPhase::DragBegin, PointerPhase::Drag, PointerPhase::DragEnd})
        EXPECT_FALSE(listener->Takes(phase)) << "a list around it couldn't scroll";
    float turned = 0;
    listener->onDragBegin = [&](SceneObject*, const std::shared_ptr<const engine::PointerEvent>& drag) {
        heard += drag->movement.x < 0 ? "begin " : "begins elsewhere ";
    };
    listener->onDragOut = note("end");
    listener->onDrag = [&](SceneObject*, const std::shared_ptr<const engine::PointerEvent>& drag) {
        turned += drag->movement.x;
    };
    UIEventListener::Get(*icon)->onDrop = [&](SceneObject*, const auto&) { heard += "drop "; };
    Touch(TouchPhase::Began, beside);
    Touch(TouchPhase::Moved, middle);
    Touch(TouchPhase::Ended, middle);
    EXPECT_EQ(std::exchange(heard, {}), "down begin up drop end ");
    EXPECT_EQ(turned, -60);
}

TEST_F(Buttons, ScriptsCanSetCallbacks) {
    SceneObject* icon = Element("icon", root, {200, 200});
    ShipScript(R"(function Listen(go)
        local listener = UIEventListener.Get(go)
        listener.onPointerClick = function(object) clicked = object.name end
        listener.onDrag = function(object, drag) moved = (moved or 0) + drag.movement.x end
    end)");
    ScriptFn<void(SceneObject*)>("Listen")(icon);
    Tap(middle);
    Touch(TouchPhase::Began, middle);
    Touch(TouchPhase::Moved, beside);
    EXPECT_EQ(ScriptGlobals().Get<std::string>("clicked"), "icon");
    EXPECT_EQ(ScriptGlobals().Get<int>("moved"), 60);
}

TEST_F(Buttons, AHeldButtonRepeatsItsAction) {
    constexpr double kFrame = 1 / 60.0;
    auto* plus = Element("plus", root, {20, 20})->Add<OnButtonPressed>();
    int count = 0;
    plus->action = [&] { ++count; };
    Touch(TouchPhase::Began, middle);
    EXPECT_EQ(count, 1);
    Step(1, kFrame);
    EXPECT_EQ(count, 5);
    engine::Clock::SetScale(0);
    Step(1, kFrame);
    EXPECT_EQ(count, 5);
    engine::Clock::SetScale(1);
    Touch(TouchPhase::Began, middle, 2);  // a second finger taps it
    Touch(TouchPhase::Ended, middle, 2);
    EXPECT_EQ(count, 6);
    Step(1, kFrame);
    EXPECT_EQ(count, 10);
    Touch(TouchPhase::Moved, outside);
    Step(1, kFrame);
    EXPECT_EQ(count, 10);
    Touch(TouchPhase::Ended, outside);
    Touch(TouchPhase::Began, middle);
    plus->object()->SetActive(false);
    plus->object()->SetActive(true);
    Step(1, kFrame);
    EXPECT_EQ(count, 11) << "deactivated while it was held";
}

TEST_F(Buttons, ARuleButtonOpensItsRules) {
    SceneObject* help = Element("help", root, {20, 20});
    help->Add<engine::Button>();
    help->Add<ButtonRule>()->m_RuleId = 12;
    ShipFile("Lua/rule.lua", "return {ShowInfo = function(self, id) shown = id end}");
    Start({"UIRule type = 2, logicPath = 'Lua/rule'"});
    Step();
    Tap(middle);
    EXPECT_EQ(TakeStory(), "+UIRule ");
    EXPECT_EQ(ScriptGlobals().GetOr<int>("shown"), 12);
}

TEST_F(Buttons, ClicksPlayASound) {
    SceneObject* button = Element("button", root, {20, 20});
    button->Add<engine::Button>();
    button->Add<VRN_UIClickSound>();
    const std::size_t before = Sounds();
    Tap(middle);
    EXPECT_EQ(Sounds(), before + 1);
}

// For each entry that a cell of a list shows, the script replaces its callbacks.
TEST_F(Buttons, KeepTheirSoundAndTheirMarkWhenScriptsReplaceTheirCallbacks) {
    SceneObject* box = Element("box", root, {20, 20});
    auto* toggle = box->Add<engine::Toggle>();
    SceneObject* mark = engine::NewObject("mark", box->node());
    mark->SetActive(false);
    box->Add<ToggleText>()->MarkObj = mark;
    SceneObject* button = Element("button", root, {20, 20});
    button->Add<engine::Button>();
    button->Add<VRN_UIClickSound>();
    ShipScript(std::string(kSounds) + R"(
        told = ""
        function Fill(entry, button, box)
            button:ClearOnClick()
            button:AddOnClick(function() told = told .. "buy " .. entry end)
            box:ClearOnValueChanged()
            box:AddOnValueChanged(function(on) told = told .. "mark " .. entry .. " " end)
        end)");
    for (const int entry : {1, 2})
        ScriptFn<void(int, engine::Button*, engine::Toggle*)>("Fill")(entry, button->Get<engine::Button>(),
                                                                      toggle);
    toggle->SetIsOn(true);
    EXPECT_TRUE(mark->ActiveSelf());
    const std::size_t before = Sounds();
    Tap(middle);
    EXPECT_EQ(Sounds(), before + 1);
    EXPECT_EQ(ScriptGlobals().Get<std::string>("told"), "mark 2 buy 2");
}

TEST_F(Buttons, TogglesShowTheirState) {
    ShipFile("ui/toggle.sceneobject", R"({"name": "tab", "active": false, "rect": {"size": [100, 40]},
        "components": [{"class": "Toggle", "fields": {"isOn": true}}, {"class": "ToggleText", "fields": {
            "Index": 3, "MarkObj": {"node": "Mark"}, "mCheckEffect": {"node": "Effect", "class": "Image"},
            "SelectColor": [1, 0, 0, 1], "SelectOutLin": [0, 1, 0, 1], "SelectTopColor": [0, 0, 1, 1], "SelectBottomColor": [1, 0, 0, 1]}}],
        "children": [
            {"name": "Background", "rect": {}, "components": [{"class": "Image"}]},
            {"name": "Mark", "rect": {}}, {"name": "Effect", "rect": {}, "components": [{"class": "Image"}, {"class": "SpriteAnimation"}]},
            {"name": "Label", "rect": {}, "components": [{"class": "Text"}, {"class": "Outline"}, {"class": "UIGradient"}]}]})");
    SceneObject* tab = ResLoader::Make("ui/toggle");
    tab->node()->SetParent(root->node(), false);
    auto* style = tab->Get<ToggleText>();
    std::string told;
    style->action = [&](int index, bool on) { told += engine::ToText(index) + (on ? "on " : "off "); };
    style->SetText("Bag");
    const auto part = [&](const char* name) { return tab->node()->Child(name); };
    auto* label = part("Label")->Get<engine::Text>();
    EXPECT_EQ(label->text, "Bag");
    const std::size_t silent = Sounds();
    const auto check = [&](bool on) {
        EXPECT_EQ(part("Background")->Get<engine::Image>()->enabled(), !on);
        EXPECT_EQ(part("Mark")->Owner()->ActiveSelf(), on);
        EXPECT_EQ(part("Effect")->Owner()->ActiveSelf(), on);
        EXPECT_EQ(label->fontSize, on ? 20 : 18);
        EXPECT_EQ(label->color, on ? (Color{1, 0, 0, 1}) : (Color{0, 0, 0, 0}));
        EXPECT_EQ(part("Label")->Get<engine::Outline>()->color, on ? (Color{0, 1, 0, 1}) : (Color{0, 0, 0, 0}));
        EXPECT_EQ(part("Label")->Get<UIGradient>()->topColor, engine::Color32(0, 0, on ? 255 : 0, on ? 255 : 0));
        EXPECT_EQ(part("Label")->Get<UIGradient>()->bottomColor,
                  engine::Color32(on ? 255 : 0, 0, 0, on ? 255 : 0));
    };
    tab->SetActive(true);
    check(true);
    EXPECT_EQ(style->mEffectAni->SpriteName, "EffectAnniu:anniufx2_");
    EXPECT_EQ(Sounds(), silent) << "the initial state makes no sound";
    Step(0.04);
    auto* toggle = tab->Get<engine::Toggle>();
    toggle->SetIsOn(false);
    check(false);
    EXPECT_EQ(Sounds(), silent);
    toggle->SetIsOn(true);
    check(true);
    EXPECT_EQ(Sounds(), silent + 1);
    EXPECT_EQ(told, "3on 3off 3on ");

    SceneObject* bare = Element("bare", root, {10, 10});
    bare->Add<engine::Toggle>();
    bare->Add<ToggleText>()->action = style->action;
    bare->Get<engine::Toggle>()->SetIsOn(true);
    EXPECT_EQ(told, "3on 3off 3on 0on ");
}

TEST_F(Buttons, LabelsUseThePlayersLanguage) {
    ShipFile("Data/InterfaceTexts.json", R"({"bag": "Bag"})");
    for (const auto& [key, text] : {std::pair{"bag", "Bag"}, {"ship", "ship"}}) {
        SceneObject* label = engine::NewObject("label");
        label->SetActive(false);
        label->Add<engine::Text>();
        label->Add<UILocalize>()->ID = key;
        label->SetActive(true);
        EXPECT_EQ(label->Get<engine::Text>()->text, text);
    }
}

}  // namespace
