/*
 * Drives panels together with the Lua logic behind them and checks what a player or a script would
 * notice: layers, touches, clicks, text entry, delayed calls and guide events. Each test passes
 * config rows, and often a Lua chunk, to Start, then opens and closes panels through Panels().
 * Scripts report by appending words to the Lua global told, while TakeStory gives the opens and
 * closes as +Name and -Name. Reading either log empties it, so a check covers what happened since
 * the last read and the order of the checks matters.
 */
#include "core/common_tools.h"
#include "core/game_event.h"
#include "engine/interface/input.h"
#include "engine/interface/widgets.h"
#include "engine/objects/frame.h"
#include "engine/services/device.h"
#include "kit/panel_world.h"
#include "ui/panels/guide_element.h"
#include "ui/widgets/buttons.h"

namespace {

// Ships one panel file for the tests: a Title text and, inside Box, the buttons Sort and Close.
// Sort carries a GuideElement and Close doesn't, which the guide tests rely on. A test uses the
// file by naming 'ui/bag' as the templatePath of a row.
struct PanelScripts : PanelWorld {
    void SetUp() override {
        PanelWorld::SetUp();
        ShipFile("ui/bag.sceneobject", R"({"template": "UI/Templates/root/Panel", "children": [
            {"name": "Title", "rect": {}, "components": [{"class": "Text"}]},
            {"name": "Box", "rect": {}, "children": [
                {"name": "Sort", "rect": {}, "components": [{"class": "Image"}, {"class": "Button"}, {"class": "GuideElement"}]},
                {"name": "Close", "rect": {}, "components": [{"class": "Image"}, {"class": "Button"}]}]}]})");
    }
    // Empties the global after reading it, so a word that was checked once can't satisfy a later
    // check. Tests also call it just to drop words they don't care about.
    std::string Told() {
        std::string told = ScriptGlobals().GetOr<std::string>("told");
        ScriptGlobals().Set("told", std::string());
        return told;
    }
    // Searches at any depth, so buttons inside Box need no path. It calls the button itself
    // instead of feeding a touch, so layers and raycasters have no say here. Bag must already be
    // loaded, because the pointers aren't checked.
    void Click(const char* button) {
        Panels().GetLoadedPanel("Bag")->node()->DeepFindChild(button)->Get<engine::Button>()->Click();
    }
};

// The key in package.preload must equal the logicPath of the row, as that is how the module is
// found without a file. tell puts a space after each word, hence the space at the end of the
// expected strings. The click on Sort reads a part that doesn't exist, on purpose. listen is a
// plain global, so that a test can attach it to a text field created later.
constexpr const char* kBag = R"(
    told = ''
    local function tell(text) told = told .. text .. ' ' end
    function listen(field) field:AddOnEndEdit(function(text) tell('entered ' .. text) end) end
    package.preload.bag = function()
        local Bag = {}
        function Bag:OnShow() tell 'show' self.ui.Title.text = self.panel.PanelName end
        function Bag:OnHide() tell 'hide' end
        function Bag:ShowInfo(id) tell('info' .. id) end
        Bag.clicks = {Sort = function(self) tell('sort' .. tostring(self.ui.Nothing)) end}
        Bag.events = {[GameEvent.GE_PLAYER_LV] = function(self, event) tell('level' .. event.intParameter) end}
        return Bag
    end)";

TEST_F(PanelScripts, TheSharedScriptRunsThePanelsLogic) {
    Start({"Bag type = 2, templatePath = 'ui/bag', logicPath = 'bag'"}, kBag);
    // Bag isn't open yet, so "level1" must be missing from the text checked below.
    Fire(GE_PLAYER_LV, 1);
    PanelBase* bag = Panels().Open("Bag");
    EXPECT_EQ(bag->node()->Child("Title")->Get<engine::Text>()->text, "Bag");
    Fire(GE_PLAYER_LV, 2);
    // ShowInfo is declared with a colon and so takes self first, yet the call passes just the 3.
    // The text "info3" shows that the function from the environment table supplies self on its
    // own.
    bag->GetEnvTable().Get<LuaFunction>("ShowInfo").Call(3);
    EXPECT_EQ(Told(), "show level2 info3 ");
    // Using a part that doesn't exist is an error in the script.
    try {
        // The handler fails while it builds its text, before tell runs, so the click leaves no
        // word in told. The next check therefore expects "hide " alone.
        Click("Sort");
        ADD_FAILURE();
    } catch (const ScriptError& error) {
        EXPECT_NE(std::string(error.what()).find("Bag has no part Nothing"), std::string::npos) << error.what();
    }
    Click("Close");
    // A hidden panel no longer hears events: "level4" must not appear, though the panel is still
    // loaded.
    Fire(GE_PLAYER_LV, 4);
    EXPECT_EQ(Told(), "hide ");
    Panels().Open("Bag");
    Fire(GE_PLAYER_LV, 5);
    EXPECT_EQ(Told(), "show level5 ");
    // Destroying a shown panel runs its OnHide, and the event after it must not reach the script
    // of a panel that is gone.
    Panels().DestroyPanel("Bag");
    Fire(GE_PLAYER_LV, 6);
    EXPECT_EQ(Told(), "hide ");
}

TEST_F(PanelScripts, ClosingAFullPanelShowsTheLastOne) {
    // A row without a type makes a full panel, while type = 2 makes a dialog. This row has no
    // logicPath either, so the Close button has to work without any script.
    Start({"UIMain", "Bag templatePath = 'ui/bag'"});
    Panels().ShowPanel("UIMain");
    Panels().ShowPanel("Bag");
    TakeStory();
    Click("Close");
    EXPECT_EQ(TakeStory(), "-Bag +UIMain ");
    EXPECT_EQ(History(), "UIMain ");
}

// The delayed call of the first show doesn't run, even though the panel is shown again by then.
TEST_F(PanelScripts, HidingAPanelCancelsItsDelayedCalls) {
    // Each OnShow copies the counter into a local, so a delayed call reports the show that started
    // it and not the latest one.
    Start({"Bag type = 2, logicPath = 'late'"}, R"(
        told, shows = '', 0
        package.preload.late = function() return {OnShow = function(self)
            shows = shows + 1
            local show = shows
            self:After(1, function() told = told .. show .. ' ' end)
        end} end)");
    Panels().Open("Bag");
    Step(0.5);
    Panels().Close("Bag");
    Panels().Open("Bag");
    // This is 1.4 seconds after the first show and 0.9 after the second. A first call that had
    // survived the close would have run by now and left "1 ".
    Step(0.9);
    EXPECT_EQ(Told(), "");
    // Now 1.4 seconds have passed since the second show, more than its delay of 1, so its own call
    // has run.
    Step(0.5);
    EXPECT_EQ(Told(), "2 ");
}

TEST_F(PanelScripts, HiddenPanelsAreInvisibleAndTakeNoTouches) {
    Start({"Bag type = 2, templatePath = 'ui/bag'", "Quiet type = 2, ignoreguide = true"});
    const int seen = engine::LayerOf("UI"), unseen = engine::LayerOf("outui");
    PanelBase* bag = Panels().GetPanel("Bag");
    // Collects the layers of the objects below the panel in a set. Comparing it with a set of one
    // value fails as soon as a single part was left on the other layer.
    const auto layers = [&] {
        std::set<int> layers;
        bag->node()->EachBelow([&](engine::Node& node) { layers.insert(node.Owner()->layer); });
        return layers;
    };
    const auto takesTouches = [&] { return bag->Get<engine::Raycaster>()->enabled(); };
    // The panel is loaded, but not shown yet.
    EXPECT_EQ(layers(), std::set{unseen});
    EXPECT_FALSE(takesTouches());
    // Time has to pass between loading, showing and hiding. Otherwise LastShowTime could match the
    // clock without having been set by the latest call.
    Step();
    bag->Show();
    // A second Show or Hide in a row changes nothing: the story at the end has one +Bag and one
    // -Bag.
    bag->Show();
    EXPECT_EQ(layers(), std::set{seen});
    EXPECT_TRUE(takesTouches());
    EXPECT_EQ(bag->LastShowTime(), engine::Clock::Now());
    Step();
    bag->Hide();
    bag->Hide();
    EXPECT_EQ(layers(), std::set{unseen});
    EXPECT_FALSE(takesTouches());
    // Hiding moves the objects to the other layer and turns the raycaster off, but the object
    // stays active. Code that wants to know whether a panel is visible can't ask Active().
    EXPECT_TRUE(bag->object()->Active());
    EXPECT_EQ(bag->LastShowTime(), engine::Clock::Now());
    // Quiet has ignoreguide set, so its opening and closing must be absent from the story.
    Panels().Open("Quiet");
    Panels().Close("Quiet");
    EXPECT_EQ(TakeStory(), "+Bag -Bag ");
}

TEST_F(PanelScripts, APanelIsHiddenEvenWhenItsScriptFails) {
    Start({"Bad type = 2, logicPath = 'bad'"},
          "package.preload.bad = function() return {OnHide = function() error 'oh' end} end");
    Panels().Open("Bad");
    Panels().Close("Bad");
    EXPECT_EQ(TakeStory(), "+Bad -Bad ");
    // The error from the script's OnHide ends up in the log instead of reaching the caller of
    // Close.
    EXPECT_TRUE(std::ranges::any_of(log, [](const auto& line) { return line.text.find("oh") != line.text.npos; }));

    // Covers the same rule for a panel class written in C++: its own OnHide must run even though
    // the script's OnHide fails.
    struct Native : PanelBase {
        bool ended = false;
        void OnHide() override { ended = true; }
    };
    ShipFile("bad.lua", "function OnHide() error 'oh' end");
    engine::SceneObject* object = engine::NewObject("native");
    object->SetActive(false);
    auto* native = object->Add<Native>();
    native->LuaPath = "bad.lua";
    // This panel isn't created from a row, so it gets an empty config before it is shown.
    native->mCfg = std::make_shared<UIPanelConfig>();
    native->Show();
    native->Hide();
    EXPECT_TRUE(native->ended);
}

TEST_F(PanelScripts, ScriptsCanAddElementsToAPanel) {
    Start({"Bag type = 2, templatePath = 'ui/bag', logicPath = 'bag'"}, kBag);
    PanelBase* bag = Panels().Open("Bag");
    engine::Node* box = bag->node()->Child("Box");
    // Hands the node to Lua as a global, since the chunk below needs it as the parent of the new
    // object.
    ScriptGlobals().Set("box", box);
    LuaMgr::DoString(R"(local dot = SceneObject('dot', box)
                        dot:Add(Image)
                        dot.node.anchoredPosition = Vector2(3, 4))");
    const engine::Node* dot = box->Child("dot");
    ASSERT_TRUE(dot && dot->AsRect());
    EXPECT_EQ(dot->AsRect()->anchoredPosition(), engine::Vec2(3, 4));
    // The element was created while the panel was visible, so it has to be on the visible layer
    // like the parts that came with the file.
    EXPECT_EQ(dot->Owner()->layer, engine::LayerOf("UI"));
    // Registers the part under its path, and SubObject then finds it by the same path.
    bag->AddSubObject("Box/dot");
    EXPECT_EQ(bag->SubObject("Box/dot"), dot->Owner());
}

TEST_F(PanelScripts, AnEntryEndsWhenItsPanelIsHidden) {
    Start({"Bag type = 2, templatePath = 'ui/bag', logicPath = 'bag'"}, kBag);
    PanelBase* bag = Panels().Open("Bag");
    auto* field = bag->node()->Child("Box")->Owner()->Add<engine::InputField>();
    ScriptGlobals().Get<LuaFunction>("listen").Call(field);
    Told();
    field->BeginEdit();
    engine::Input::FeedText("a");
    Step();
    // Hiding ends the entry before the script's OnHide runs, so the script has the final text by
    // then: "entered a" comes before "hide".
    bag->Hide();
    EXPECT_EQ(Told(), "entered a hide ");
    // Nothing listens for typing any more. Neither the letter nor the line break may reach the
    // field, so its text stays "a" and no second end is reported.
    engine::Input::FeedText("b\n");
    Step();
    EXPECT_EQ(Told(), "");
    EXPECT_EQ(field->text(), "a");

    field->keepsEntry = true;  // like the chat's field during a cutscene
    bag->Show();
    field->BeginEdit();
    Told();
    // With keepsEntry set, hiding leaves the entry open. The "b" is added to the "a" from before,
    // and the line break ends the entry after the hide, which gives "hide entered ab ".
    bag->Hide();
    engine::Input::FeedText("b\n");
    Step();
    EXPECT_EQ(Told(), "hide entered ab ");
}

// The missing script is logged once, not at each show and hide, and the caller goes on.
TEST_F(PanelScripts, APanelWithoutItsLogicIsStillShown) {
    Start({"Blank type = 2, logicPath = 'missing'"});
    ExpectErrors(1);
    Panels().Open("Blank");
    Panels().Close("Blank");
    EXPECT_EQ(TakeStory(), "+Blank -Blank ");
}

// Whatever is wrong in a panel's script, its other buttons work and the player can close it.
TEST_F(PanelScripts, ErrorsLeaveTheOtherButtonsWorking) {
    // Three ways to go wrong: Gone names a module that doesn't exist, Mute's loader returns
    // nothing, and Odd handles clicks for Left and Taken, which aren't in the panel. Odd's handler
    // for Sort must still be connected.
    Start({"Gone type = 2, templatePath = 'ui/bag', logicPath = 'missing'",
           "Mute type = 2, templatePath = 'ui/bag', logicPath = 'mute'",
           "Odd type = 2, templatePath = 'ui/bag', logicPath = 'odd'"},
          R"(
        package.preload.mute = function() end
        package.preload.odd = function()
            return {clicks = {Left = function() end, Sort = function() sorted = true end, Taken = function() end}}
        end)");
    for (const char* name : {"Gone", "Mute", "Odd"}) {
        PanelBase* panel = Panels().Open(name);
        ASSERT_TRUE(panel);
        // Sort is clicked first, so a failure there would keep Close from being reached.
        for (const char* part : {"Sort", "Close"})
            if (engine::Node* node = panel->node()->DeepFindChild(part)) node->Get<engine::Button>()->Click();
        EXPECT_FALSE(Panels().IsShow(name)) << name;
    }
    EXPECT_TRUE(ScriptGlobals().GetOr<bool>("sorted"));
    // The number fits one error for the missing module, one for the module that returns nothing,
    // and one each for Left and Taken.
    ExpectErrors(4);
}

TEST_F(PanelScripts, AClickIsForAllButtonsOfItsName) {
    // Learn and Close both occur twice under different parents, and just the Learn in Run has a
    // guide mark, named First.
    ShipFile("ui/lessons.sceneobject", R"({"template": "UI/Templates/root/Panel", "children": [
        {"name": "Run", "rect": {}, "children": [
            {"name": "Learn", "rect": {}, "components": [{"class": "Button"}, {"class": "GuideElement", "fields": {"Name": "First"}}]}]},
        {"name": "Jump", "rect": {}, "children": [
            {"name": "Learn", "rect": {}, "components": [{"class": "Button"}]},
            {"name": "Close", "rect": {}, "components": [{"class": "Button"}]}]},
        {"name": "Close", "rect": {}, "components": [{"class": "Button"}]}]})");
    // The plain key Learn stands for both buttons of that name, while "Jump/Close" picks one by
    // its path. The handlers get the logic table as self, which is why self.name gives 'lessons'.
    Start({"Lessons type = 2, templatePath = 'ui/lessons', logicPath = 'lessons'"}, R"(
        told = ''
        package.preload.lessons = function() return {name = 'lessons', clicks = {
            Learn = function(self, button) told = told .. self.name .. ' ' .. button.node.parent.name .. ' ' end,
            ["Jump/Close"] = function() told = told .. 'jump ' end}} end)");
    // The listener writes to the same global as the script, so the expected text also fixes the
    // order: the guide event "Lessons,First" comes before the script's handler.
    CoreEntry::gEventMgr()->AddListener(GE_UI_GUIDE_CLICK, EventMgr::EventFunction([](GameEvent, EventArg event) {
                                            const auto told = ScriptGlobals().Get<std::string>("told");
                                            ScriptGlobals().Set("told", told + event->stringParameter + " ");
                                        }));
    PanelBase* lessons = Panels().Open("Lessons");
    for (const char* button : {"Run/Learn", "Jump/Learn", "Jump/Close"})
        lessons->node()->Child(button)->Get<engine::Button>()->Click();
    EXPECT_EQ(Told(), "Lessons,First lessons Run lessons Jump jump ");
    // Jump/Close has a handler in the script, which replaces closing the panel. The outer Close
    // has none and closes it as usual.
    EXPECT_TRUE(lessons->IsShown());
    lessons->node()->Child("Close")->Get<engine::Button>()->Click();
    EXPECT_FALSE(lessons->IsShown());
}

// No event says that the panel has opened, because it is closed by then.
TEST_F(PanelScripts, APanelClosedInItsOnShowFiresNoOpenEvent) {
    Start({"Shy type = 2, logicPath = 'shy'"},
          "package.preload.shy = function() return {OnShow = function(self) self.panel:Close() end} end");
    Panels().Open("Shy");
    EXPECT_FALSE(Panels().IsShow("Shy"));
    // The close is still reported, so listeners can get a close event with no open event before
    // it.
    EXPECT_EQ(TakeStory(), "-Shy ");
}

TEST_F(PanelScripts, LoadTheLogicOnce) {
    ShipFile("ui/early.sceneobject", R"({"name": "early", "active": false, "rect": {}, "components": [
        {"class": "Canvas"}, {"class": "PanelBase", "fields": {"LuaPath": "early.lua"}}]})");
    // The text ends in the number of loads so far: "x1" after one, "x2" if the logic were loaded
    // again.
    ShipFile("early.lua", "function OnLoadLogic(path) loads = (loads or 0) + 1 ; _G.loaded = path .. loads end");
    // Sets _G to the environment of this chunk, so that early.lua can leave loaded where
    // ScriptGlobals finds it.
    Start({"Early type = 2, templatePath = 'ui/early', logicPath = 'x'"}, "_G = _ENV");
    // Preloading, asking for the environment table and opening all need the logic, and whichever
    // comes first must load it for the others.
    Panels().preLoad("Early");
    Panels().GetLoadedPanel("Early")->GetEnvTable();
    Panels().Open("Early");
    EXPECT_EQ(ScriptGlobals().GetOr<std::string>("loaded"), "x1");
}

TEST_F(PanelScripts, MarkedPartsFireEventsForGuides) {
    Start({"Bag type = 2, templatePath = 'ui/bag'"});
    std::string told;
    // A click is written as "Bag,Sort " and a change of visibility as "Bag,Sort=1 " or "Bag,Sort=0
    // ", so one string records both kinds in order.
    for (const GameEvent ge : {GE_UI_GUIDE_CLICK, GE_UI_GUIDE_ENABLE_CHANGE})
        CoreEntry::gEventMgr()->AddListener(
            ge, EventMgr::EventFunction([&](GameEvent ge, EventArg event) {
                told += event->stringParameter;
                told += ge == GE_UI_GUIDE_CLICK ? " " : engine::Format("={0} ", event->intParameter);
            }));
    PanelBase* bag = Panels().Open("Bag");
    GuideElement* mark = bag->GetGuideWidget("Sort");
    ASSERT_TRUE(mark);
    // The mark doesn't report itself during Open but by the end of the next frame.
    EXPECT_EQ(told, "");
    Step();
    EXPECT_EQ(told, "Bag,Sort=1 ");
    mark->OnButtonClick();
    EXPECT_EQ(mark->GetPosition(), engine::Vec3(0));
    // Each of the three changes is reported although they fall in one frame. They aren't merged
    // into the final state.
    mark->object()->SetActive(false);
    mark->object()->SetActive(true);
    mark->object()->SetActive(false);
    EXPECT_EQ(bag->GetGuideWidget("Sort"), nullptr);
    Step();
    EXPECT_EQ(told, "Bag,Sort=1 Bag,Sort Bag,Sort=0 Bag,Sort=1 Bag,Sort=0 ");

    // A closed panel stays active, but nobody sees its parts.
    const auto after = [&](auto&& change) {
        told.clear();
        change();
        Step();
        return told;
    };
    EXPECT_EQ(after([&] { mark->object()->SetActive(true); }), "Bag,Sort=1 ");
    auto* held = mark->object()->Add<OnButtonPressed>();  // a button that acts while it is held
    held->mgw = mark;
    // The press alone counts as the click, without waiting for the release.
    EXPECT_EQ(after([&] { held->OnPointer(engine::PointerPhase::Down, {}); }), "Bag,Sort ");
    // The mark's own object stays active here, so the report has to come from the panel being
    // hidden. While it is closed, switching the mark off and on reports nothing, and opening the
    // panel again reports the mark as visible.
    EXPECT_EQ(after([&] { Panels().Close("Bag"); }), "Bag,Sort=0 ");
    EXPECT_EQ(after([&] { mark->object()->SetActive(false), mark->object()->SetActive(true); }), "");
    EXPECT_EQ(after([&] { Panels().Open("Bag"); }), "Bag,Sort=1 ");
}

// The panel in front takes the touches until it is hidden, even where it is covered by an invisible area.
TEST_F(PanelScripts, ThePanelInFrontTakesTheTouches) {
    // Shade has a component that takes touches and no image, so it covers the middle of the screen
    // without being seen.
    ShipFile("ui/front.sceneobject", R"({"template": "UI/Templates/root/Panel", "children": [
        {"name": "Shade", "rect": {"size": [400, 400]}, "components": [{"class": "VRN_UIEventElement"}]}]})");
    Start(
        {"Bag type = 2, enumLayerType = 1, templatePath = 'ui/bag'", "Front type = 2, templatePath = 'ui/front'"});
    const engine::Vec2 middle(engine::Device().screenWidth / 2, engine::Device().screenHeight / 2);
    const auto tap = [&] {
        engine::Input::FeedTouch(1, engine::TouchPhase::Began, middle);
        engine::Input::FeedTouch(1, engine::TouchPhase::Ended, middle);
        Step(0.1);
    };
    // Bag is opened last but still lies behind Front, because its row gives it another layer.
    for (const char* name : {"Front", "Bag"}) Panels().Open(name);
    // An empty result means that the area draws nothing, so the tap below is stopped by something
    // invisible.
    EXPECT_TRUE(Panels().GetDialog("Front")->object()->GetBelow<engine::Graphic>()->Rebuild().empty());
    tap();
    EXPECT_TRUE(Panels().IsShow("Bag"));
    Panels().Close("Front");
    tap();  // on the button "Close"
    EXPECT_FALSE(Panels().IsShow("Bag"));
}

TEST_F(PanelScripts, AnAnswerCancelsItsTimeout) {
    Start({"Bag type = 2"});
    PanelBase* bag = Panels().Open("Bag");
    // Starting twice must not leave a second timeout behind that one answer fails to cancel.
    bag->ConnectStart();
    bag->ConnectStart();
    EXPECT_TRUE(bag->IsCallPending<&PanelBase::ConnectTimeOut>());
    bag->ConnectSuccess();
    EXPECT_FALSE(bag->IsCallPending<&PanelBase::ConnectTimeOut>());
}

}  // namespace
