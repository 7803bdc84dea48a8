/*
 * Checks how the panel manager decides what is on screen, in what order and for how long it stays
 * loaded. Full panels replace each other and leave a history to return through, while dialogs lie
 * above them and close when the full panel changes. The tests describe panels by rows given to
 * Start, then compare the opens and closes from TakeStory, the names from History and the
 * manager's own answers. Many of the scripts open or close panels from inside OnShow or OnHide,
 * because such nested calls are where the manager's state is easiest to break.
 */
#include "actor/player_data.h"
#include "core/game_event.h"
#include "engine/interface/pointer_hits.h"
#include "engine/objects/frame.h"
#include "engine/services/device.h"
#include "kit/panel_world.h"
#include "navigation/maps/map_mgr.h"
#include "platform/sdk_mgr.h"

namespace {

using PanelMgr = PanelWorld;

TEST_F(PanelMgr, FullPanelsReplaceEachOtherAndReturnInReverseOrder) {
    Start({"UIMain", "Aaa", "Bbb", "ModelCompound", "Tip type = 2"});
    Panels().ShowPanel("UIMain");
    Panels().ShowPanel("Aaa");
    Panels().ShowDialog("Tip");
    Panels().ShowPanel("ModelCompound");
    Panels().ShowPanel("Bbb");
    // The old full panel is hidden first, then the dialogs above it, and the new panel is shown
    // last.
    EXPECT_EQ(TakeStory(), "+UIMain -UIMain +Aaa +Tip -Aaa -Tip +ModelCompound -ModelCompound +Bbb ");
    // The history holds full panels from the oldest to the current one. Tip is a dialog and never
    // enters it.
    EXPECT_EQ(History(), "UIMain Aaa ModelCompound Bbb ");
    EXPECT_FALSE(Panels().HasDialog());

    int finished = 0;
    Panels().ShowPanel("Bbb", false, PanelManager::Finish([&] { ++finished; }));  // already shown
    EXPECT_EQ(finished, 1);
    EXPECT_EQ(TakeStory(), "");

    EXPECT_TRUE(Panels().ReturnPrePanel());  // skips "ModelCompound", which needs the panel before it
    EXPECT_EQ(TakeStory(), "-Bbb +Aaa ");
    EXPECT_EQ(History(), "UIMain Aaa ");
    Panels().ShowPanel("Bbb");
    Panels().ShowDialog("Tip");
    // Showing UIMain starts the history afresh instead of adding a second UIMain at its end.
    Panels().ShowPanel("UIMain");
    EXPECT_EQ(TakeStory(), "-Aaa +Bbb +Tip -Bbb -Tip +UIMain ");
    EXPECT_EQ(History(), "UIMain ");
    // With nothing before UIMain, a return still succeeds and leaves it shown.
    EXPECT_TRUE(Panels().ReturnPrePanel());
    EXPECT_TRUE(Panels().IsShow("UIMain"));
    EXPECT_EQ(History(), "UIMain ");
    Panels().ShowDialog("Tip");
    engine::Clock::SetScale(0.5f);  // slow motion after a boss's death, for example
    // UIMain is already the current panel, yet asking for it still closes the dialog and sets the
    // time scale back to 1.
    Panels().ShowPanel("UIMain");
    EXPECT_EQ(engine::Clock::Scale(), 1);
    EXPECT_FALSE(Panels().IsShow("Tip"));
    EXPECT_EQ(History(), "UIMain ");
}

TEST_F(PanelMgr, ReturnsToTheLastPanelWhenTheNextCantBeLoaded) {
    // Lost has no file at all. Bare has one, but its object carries no components, so it loads and
    // still can't serve as a panel.
    Start({"UIMain", "Aaa", "Lost templatePath = 'ui/lost'", "Bare templatePath = 'ui/bare'"});
    ShipFile("ui/bare.sceneobject", R"({"name": "bare", "active": false})");
    Panels().ShowPanel("UIMain");
    Panels().ShowPanel("Aaa");
    TakeStory();
    for (const char* name : {"Lost", "Bare"}) {
        ExpectErrors(1);
        Panels().ShowPanel(name);
        // The current panel is hidden before the next one turns out to be unusable, so it has to
        // be shown again. The history and the current name must look as if nothing had been tried.
        EXPECT_EQ(TakeStory(), "-Aaa +Aaa ");
        EXPECT_EQ(History(), "UIMain Aaa ");
        EXPECT_EQ(Panels().CurPanelName(), "Aaa");
    }
    ExpectErrors(1);
    EXPECT_EQ(Panels().ShowDialog("Lost"), nullptr);
    // This name has no row, unlike Lost, whose row exists but whose file doesn't.
    Panels().ShowPanel("Unknown");
    EXPECT_TRUE(Panels().IsShow("Aaa"));
}

TEST_F(PanelMgr, SetsUpPanelsByTheirRows) {
    Start({"Aaa id = 7, fullview = true, subTypeLayer = 5, enumLayerType = 1", "Aaa id = 8", "Bb",
           "Ccc type = 2, id = 'x'"});
    ExpectErrors(1);  // the id in the last row isn't a number
    EXPECT_FALSE(Panels().HasPanel("Bb"));
    EXPECT_FALSE(Panels().HasPanel("Ccc"));
    // Of two rows with the same name the first one counts, so the id is 7 and not 8.
    EXPECT_EQ(Panels().GetPanelConfig("Aaa")->id, 7);

    EXPECT_EQ(Panels().GetPanel("Unknown"), nullptr);
    // Preloading twice and then opening must end with a single copy, which is counted further down
    // among active and inactive objects alike.
    for (int i = 0; i < 2; ++i) Panels().preLoad("Aaa");
    PanelBase* panel = Panels().Open("Aaa");
    ASSERT_TRUE(panel);
    EXPECT_EQ(panel->Layer(), 2);
    EXPECT_EQ(panel->DefaultSortOrder, 900);
    // The row's subTypeLayer is added to the order of its layer: 900 + 5 = 905. The canvas has to
    // get the same number, as the next check confirms.
    EXPECT_EQ(panel->SortOrder(), 905);
    EXPECT_EQ(panel->Canvas()->sortingOrder, 905);
    EXPECT_TRUE(panel->Canvas()->overrideSorting);
    EXPECT_EQ(panel->Canvas()->planeDistance(), 400);
    EXPECT_EQ(panel->Canvas()->camera(), Panels().uiCamera.Get());
    EXPECT_TRUE(panel->Canvas()->camera());
    EXPECT_EQ(panel->object()->name, "Aaa");
    EXPECT_EQ(panel->node()->Parent()->Owner()->AllBelow<PanelBase>(engine::SceneObject::Which::All).size(), 1u)
        << "it was loaded twice";
    EXPECT_TRUE(Panels().IsHaveFullView());
    Panels().Close("Aaa");
    EXPECT_FALSE(Panels().IsHaveFullView());
    // IsOpen still holds after Close, so it doesn't tell whether the panel is visible. IsShow
    // answers that.
    EXPECT_TRUE(Panels().IsOpen("Aaa"));
    EXPECT_EQ(Panels().UIRoot3d->node()->position(), engine::Vec3(0, 1000, 0));
}

TEST_F(PanelMgr, ReadsItsTableAtTheNextInitIfItWasMissing) {
    ShipScript("");
    ExpectErrors(1);
    // There is no table of panels yet, which is logged once. Init must not remember this as a
    // finished read, or the table defined next would be ignored.
    Panels().Init();
    LuaMgr::DoString("t_MainPanelUI = {{panelName = 'UIMain', type = 1, templatePath = 'ui/plain'}}");
    Panels().Init();
    EXPECT_TRUE(Panels().IsShow("UIMain"));
}

TEST_F(PanelMgr, ADialogShownTwiceMustBeHiddenTwice) {
    Start({"Tip type = 2", "CommonTopBar type = 2", "Other type = 5"});
    PanelBase* tip = Panels().ShowDialog("Tip");
    // The second call shows nothing new, but it is counted.
    Panels().ShowDialog("Tip");
    EXPECT_EQ(TakeStory(), "+Tip ");
    EXPECT_EQ(Panels().GetDialog("Tip"), tip);
    // The first hide already takes the dialog off the screen, while the count goes from 2 to 1.
    // HasDialog goes by the count and so still says yes, until the second hide brings it to 0.
    Panels().HideDialog("Tip");
    EXPECT_EQ(TakeStory(), "-Tip ");
    EXPECT_TRUE(Panels().HasDialog());  // because it was shown twice
    EXPECT_FALSE(Panels().HasDialogShow(""));
    Panels().HideDialog("Tip");
    EXPECT_FALSE(Panels().HasDialog());

    // This dialog is left out of the count, so HasDialog stays false even while it is shown.
    Panels().ShowDialog("CommonTopBar");
    EXPECT_FALSE(Panels().HasDialog());
    // The argument names a dialog to leave out. With just CommonTopBar on the screen, the answer
    // is yes when Tip is left out and no when CommonTopBar itself is.
    EXPECT_TRUE(Panels().HasDialogShow("Tip"));
    EXPECT_FALSE(Panels().HasDialogShow("CommonTopBar"));
    Panels().DestroyDialog("CommonTopBar");
    EXPECT_EQ(Panels().GetDialog("CommonTopBar"), nullptr);
    EXPECT_FALSE(Panels().isLoadedPanel("CommonTopBar"));
    // A row with type 5 is neither a full panel nor a dialog, so Open gives null for it.
    EXPECT_EQ(Panels().Open("Other"), nullptr);
    EXPECT_EQ(Panels().CurPanelName(), "");
}

TEST_F(PanelMgr, FindsThePanelInFront) {
    Start({"Back enumLayerType = 2, type = 2", "Front type = 2",
           "CommonTopBar type = 2, subTypeLayer = 9, ignoreguide = true"});
    // With nothing shown there is no panel in front, and callers have to expect null.
    EXPECT_EQ(Panels().GetTopUI(true), nullptr);
    for (const char* name : {"Front", "Back", "CommonTopBar"}) Panels().Open(name);
    // Back was opened after Front but lies on a lower layer, so the layer outweighs the order of
    // opening. Passing false skips CommonTopBar, which would otherwise win, as the next check
    // shows.
    EXPECT_EQ(Panels().GetTopUI(false)->PanelName(), "Front");
    EXPECT_EQ(Panels().GetTopUI(true)->PanelName(), "CommonTopBar");
    Panels().GetDialog("Front")->mCfg = nullptr;  // scripts can set this field
    // A panel without its config is passed over, so the search goes on to the next one behind it.
    EXPECT_EQ(Panels().GetTopUI(false)->PanelName(), "Back");
    EXPECT_FALSE(Panels().IsHaveFullView());
}

TEST_F(PanelMgr, TheDialogThatWasOpenedLastLiesOnTop) {
    // Ground covers the middle of the screen, so a hit test there finds the panel that is drawn on
    // top.
    ShipFile("ui/wide.sceneobject", R"({"template": "UI/Templates/root/Panel", "children": [
        {"name": "Ground", "rect": {"size": [400, 400]}, "components": [{"class": "Image"}]}]})");
    const std::string wide = " templatePath = 'ui/wide'";
    Start({"Tip type = 2," + wide, "Bag" + wide, "Sure type = 2," + wide});
    const engine::Vec2 middle(engine::Device().screenWidth / 2, engine::Device().screenHeight / 2);
    // Gets the panel from the hit test, as the parent of the Ground that was hit, and checks that
    // GetTopUI names the same one. What the player touches and what the manager believes must not
    // drift apart.
    const auto onTop = [&] {
        const engine::SceneObject* hit = engine::TopHitAt(middle).object;
        const std::string name = hit ? hit->node()->Parent()->Name() : "";
        EXPECT_EQ(Panels().GetTopUI(false)->PanelName(), name);
        return name;
    };
    Panels().Open("Tip");
    Panels().Open("Bag");  // loaded after the dialog, and closes it
    EXPECT_EQ(onTop(), "Bag");
    // Tip was loaded before Bag, so it would lie below if the order of loading decided. The latest
    // opening counts.
    Panels().Open("Tip");
    EXPECT_EQ(onTop(), "Tip");
    Panels().Open("Sure");
    EXPECT_EQ(onTop(), "Sure");
    // Opening a dialog that is already open brings it above the others.
    Panels().Open("Tip");  // was still open
    EXPECT_EQ(onTop(), "Tip");
    Panels().Close("Tip");
    EXPECT_EQ(onTop(), "Sure");
}

// A destroyed panel is hidden at once, not at the end of the frame: the next panel may open before that.
TEST_F(PanelMgr, DestroyedPanelsAreHiddenAtOnce) {
    Start({"UIMain", "Tip type = 2"});
    Panels().ShowDialog("Tip");
    Panels().DestroyPanel("Tip");
    EXPECT_FALSE(Panels().isLoadedPanel("Tip"));
    EXPECT_FALSE(Panels().HasDialog());
    PanelBase* again = Panels().ShowDialog("Tip");
    // The frame ends here, and with it the first Tip is finally gone. This must not affect the
    // second one, which has the same name.
    Step();
    EXPECT_EQ(TakeStory(), "+Tip -Tip +Tip ");
    EXPECT_TRUE(again->IsShown());
    // This goes around the manager, so the panel itself has to report its end. Otherwise the
    // manager would keep a pointer to a destroyed panel, and the last ShowDialog couldn't load a
    // new one.
    engine::DestroyNow(again->object());
    EXPECT_EQ(TakeStory(), "-Tip ");
    EXPECT_FALSE(Panels().isLoadedPanel("Tip"));
    EXPECT_TRUE(Panels().ShowDialog("Tip"));
}

TEST_F(PanelMgr, UnloadsTheHiddenPanelThatWasShownLongestAgo) {
    std::vector<std::string> rows = {"Kept type = 2, cache = true", "Shown type = 2", "Asked type = 2"};
    for (int i = 0; i < 11; ++i) rows.push_back(engine::Format("Tip{0} type = 2", i));
    Start(rows);
    // The step gives each panel a show time of its own, so which one was shown longest ago is
    // never a tie.
    const auto use = [&](const std::string& name) {
        Panels().ShowDialog(name);
        Step();
        Panels().HideDialog(name);
    };
    Panels().ShowDialog("Shown");
    use("Kept");
    // Ten hidden Tips are still kept. Tip10 is one too many, and Tip0 goes, as the one shown
    // longest ago. Kept was used even earlier, but its row sets cache.
    for (int i = 0; i < 10; ++i) use(engine::Format("Tip{0}", i));
    EXPECT_TRUE(Panels().isLoadedPanel("Tip0"));
    use("Tip10");
    EXPECT_FALSE(Panels().isLoadedPanel("Tip0"));
    Panels().GetPanel("Asked");  // counts as hidden, but can't be unloaded, as it was never shown
    // Asked brings the number over the limit again. It can't go itself, so the next oldest, Tip1,
    // does.
    Panels().CheckMaxCache();
    EXPECT_FALSE(Panels().isLoadedPanel("Tip1"));
    // Shown has the oldest show time of all, but it is still visible and so must stay.
    for (const char* name : {"Kept", "Shown", "Asked", "Tip2"}) EXPECT_TRUE(Panels().isLoadedPanel(name)) << name;
}

TEST_F(PanelMgr, EachShowKeepsAPanelLoadedForTwentySecondsMore) {
    Start({"UIMain", "Aaa", "Bbb", "Tip type = 2", "Kept type = 2, preload = true"});
    Step();
    for (const char* name : {"UIMain", "Aaa", "Bbb"}) Panels().ShowPanel(name);
    Panels().ShowDialog("Kept");
    Panels().HideDialog("Kept");
    // Three shows add up to 3 * 20 = 60 seconds in memory.
    for (int i = 0; i < 3; ++i) {
        Panels().ShowDialog("Tip");
        Panels().HideDialog("Tip");
    }
    const double hidden = engine::Clock::Now();
    // Takes the time since the hide, not since the last sweep, so going from 60 to 64 lets just 4
    // seconds pass. It returns whether Tip has been unloaded.
    const auto sweepAt = [&](double seconds) {
        Step(hidden + seconds - engine::Clock::Now(), 0.5);
        Panels().CheckDestroyMemery();
        return !Panels().isLoadedPanel("Tip");
    };
    EXPECT_FALSE(sweepAt(60));
    // These seconds come on top of the 60 from the shows, which makes 65. So Tip is still there at
    // 64 and gone at 66.
    Panels().GetLoadedPanel("Tip")->InMemoryTime = 5;
    EXPECT_FALSE(sweepAt(64));
    EXPECT_TRUE(sweepAt(66));
    sweepAt(1000);
    // UIMain and Aaa are hidden but belong to the history, Bbb is shown, and Kept has preload set.
    // Even 1000 seconds must not unload them.
    for (const char* name : {"UIMain", "Aaa", "Bbb", "Kept"}) EXPECT_TRUE(Panels().isLoadedPanel(name)) << name;
}

TEST_F(PanelMgr, PreloadedPanelsSurviveAChangeOfScene) {
    // The role and the Lua flag are set before Start, because the preloading is already done when
    // it returns.
    PlayerData::Instance()->RoleID = 5;
    LuaMgr::SetIsLuaInit(true);
    Start({"UIMain preload = true", "Aaa", "Tip type = 2, preload = true, logicPath = 'tip'", "Ask type = 2"},
          "package.preload.tip = function() ready = true return {} end");
    ASSERT_TRUE(Panels().isLoadedPanel("Tip"));
    EXPECT_TRUE(ScriptGlobals().GetOr<bool>("ready")) << "its script is loaded before the panel opens";
    // Preloading leaves the object inactive and fires no open event, so the player doesn't notice
    // it.
    EXPECT_FALSE(Panels().GetLoadedPanel("Tip")->object()->ActiveSelf());
    EXPECT_EQ(TakeStory(), "");
    Panels().ShowPanel("UIMain");
    Panels().ShowPanel("Aaa");
    Panels().ShowDialog("Tip");
    Panels().ShowDialog("Ask");
    TakeStory();
    // Ends the scene: whatever is shown gets closed, and the panels without preload are unloaded.
    // Tip stays loaded, and UIMain stays in the history.
    Panels().Release();
    EXPECT_EQ(TakeStory(), "-Tip -Aaa -Ask ");
    EXPECT_EQ(History(), "UIMain ");
    EXPECT_EQ(Panels().CurPanelName(), "");
    EXPECT_TRUE(Panels().GetDialog("Tip"));
    EXPECT_FALSE(Panels().isLoadedPanel("Aaa"));
    EXPECT_FALSE(Panels().isLoadedPanel("Ask"));
    Panels().Init();
    EXPECT_EQ(TakeStory(), "+UIMain ");
    EXPECT_TRUE(Panels().GetLoadedPanel("UIMain")->object()->Active());
}

TEST_F(PanelMgr, ShowsOnlyOneFullPanelEvenIfScriptsOpenOthers) {
    Start({"UIMain", "Shop logicPath = 'shop'", "Map", "Bag", "Ask type = 2, logicPath = 'shop'"}, R"(
        package.preload.shop = function() return {OnHide = function() MainPanelMgr.Instance:Open 'Map' end} end)");
    // Lists the visible panels out of all five, so comparing the text also proves that no other
    // one is showing.
    const auto shown = [] {
        std::string names;
        for (const char* name : {"UIMain", "Shop", "Map", "Bag", "Ask"})
            if (Panels().IsShow(name)) names += std::string(name) + " ";
        return names;
    };
    Panels().ShowPanel("UIMain");
    Panels().ShowPanel("Shop");
    Panels().ShowPanel("Bag");  // in place of "Map", which "Shop" has opened in its OnHide
    EXPECT_EQ(shown(), "Bag ");
    Panels().ReturnPrePanel();
    EXPECT_EQ(shown(), "Shop ");
    // The script's wish wins over the plain return here: Map takes the place of UIMain, which
    // comes back with the next return.
    Panels().ReturnPrePanel();  // hiding "Shop" opens "Map"
    EXPECT_EQ(shown(), "Map ");
    Panels().ReturnPrePanel();
    EXPECT_EQ(shown(), "UIMain ");

    // Dialogs close with each change of the panel.
    for (const char* next : {"Bag", "UIMain"}) {
        // Ask runs the same logic as Shop, so closing it opens Map in the middle of the change.
        // Map must be gone again when the change is finished.
        Panels().ShowDialog("Ask");
        Panels().ShowPanel(next);
        EXPECT_EQ(shown(), std::string(next) + " ");
    }
    Panels().ShowPanel("Bag");
    Panels().ShowDialog("Ask");
    // Closing the dialog during a return opens Map as well, and it must end up neither on the
    // screen nor in the history.
    Panels().ReturnPrePanel();
    EXPECT_EQ(shown() + "| " + History(), "UIMain | UIMain ");
}

TEST_F(PanelMgr, PanelsThatOpenEachOtherWhenHiddenCauseNoLoop) {
    // Opens builds a loader whose logic opens the given panel when hidden. Shop and Map call each
    // other, Home calls the main panel, Again calls itself, and Back starts a return while the
    // manager is already changing panels.
    Start({"UIMain", "Shop logicPath = 'shop'", "Map logicPath = 'map'", "Home logicPath = 'home'",
           "Again logicPath = 'again'", "Back logicPath = 'back'", "Bag"},
          R"(
        local function Opens(name)
            return function() return {OnHide = function() MainPanelMgr.Instance:Open(name) end} end
        end
        package.preload.shop, package.preload.map, package.preload.home = Opens 'Map', Opens 'Shop', Opens 'UIMain'
        package.preload.again = Opens 'Again'
        package.preload.back = function()
            return {OnHide = function() MainPanelMgr.Instance:ReturnPrePanel(false) end}
        end)");
    for (const char* first : {"Shop", "Home", "Again", "Back"})
        for (const char* next : {"Bag", "UIMain"}) {
            Panels().ShowPanel("UIMain");
            Panels().ShowPanel(first);
            Panels().ShowPanel(next);
            // The panel that was asked for last must be the one shown, and the rest hidden,
            // whatever the scripts opened on the way.
            for (const char* name : {"UIMain", "Shop", "Map", "Home", "Again", "Back", "Bag"})
                EXPECT_EQ(Panels().IsShow(name), std::string(name) == next) << first << " " << next << " " << name;
            EXPECT_EQ(Panels().CurPanelName(), next);
        }
    for (const char* first : {"Shop", "Home", "Again", "Back"}) {
        Panels().ShowPanel("UIMain");
        Panels().ShowPanel(first);
        Panels().ReturnPrePanel();
        // Where a return ends depends on the scripts, so no name is prescribed. What must hold is
        // that the manager's current panel is shown and no other.
        for (const char* name : {"UIMain", "Shop", "Map", "Home", "Again", "Back", "Bag"})
            EXPECT_EQ(Panels().IsShow(name), Panels().CurPanelName() == name) << first << " " << name;
    }
}

TEST_F(PanelMgr, APanelReopenedInItsOnShowFiresOneOpenEvent) {
    // The flag again lets the script reopen itself just once. Without it, each show would start
    // another and never end.
    Start({"UIMain", "Shop type = 2, logicPath = 'shop'"}, R"(
        package.preload.shop = function()
            local again = false
            return {OnShow = function(self)
                if again then return end
                again = true
                MainPanelMgr.Instance:HideDialog 'Shop'
                MainPanelMgr.Instance:ShowDialog 'Shop'
            end}
        end)");
    int told = 0;
    CoreEntry::gEventMgr()->AddListener(GE_UI_OPEN, [&](GameEvent, EventArg) { ++told; });
    Panels().ShowDialog("Shop");
    EXPECT_TRUE(Panels().IsShow("Shop"));
    // The inner show finishes first and fires the event. The outer one goes on afterwards and must
    // not fire it again for the same opening.
    EXPECT_EQ(told, 1);
}

// Otherwise guides would take the shown panel for a closed one.
TEST_F(PanelMgr, APanelReopenedInItsOnHideFiresNoCloseEvent) {
    Start({"Ask type = 2, logicPath = 'ask'"}, R"(
        package.preload.ask = function()
            local answered = false
            return {OnHide = function()
                if not answered then answered = true MainPanelMgr.Instance:ShowDialog 'Ask' end
            end}
        end)");
    Panels().ShowDialog("Ask");
    // OnHide shows the dialog again before this call is finished. The call then has to notice that
    // the dialog is visible, and leave out the close event.
    Panels().HideDialog("Ask");
    EXPECT_TRUE(Panels().IsShow("Ask"));
    EXPECT_EQ(TakeStory(), "+Ask +Ask ");
    // The script has answered by now and doesn't reopen, so this is a normal close with its event.
    Panels().HideDialog("Ask");
    EXPECT_EQ(TakeStory(), "-Ask ");
}

TEST_F(PanelMgr, ScriptsCantOpenPanelsWhileAllAreClosed) {
    Start({"UIMain", "Shop type = 2, logicPath = 'shop'", "Map", "Ask type = 2"}, R"(
        package.preload.shop = function() return {OnHide = function()
            MainPanelMgr.Instance:Open 'Map'
            MainPanelMgr.Instance:Open 'Ask'
        end} end)");
    // The rule holds both for closing everything within a scene and for leaving the scene.
    for (const bool forNextScene : {false, true}) {
        Panels().ShowPanel("UIMain");
        Panels().ShowDialog("Shop");
        TakeStory();
        forNextScene ? Panels().Release() : Panels().HideAllPanel();
        EXPECT_EQ(TakeStory(), "-UIMain -Shop ");
        // Joins the history and the current name, so that one comparison shows that both are
        // empty. An opened Map would appear in either.
        EXPECT_EQ(History() + Panels().CurPanelName(), "");
        EXPECT_FALSE(Panels().HasDialogShow(""));
    }
    EXPECT_FALSE(Panels().HasDialog());
    // The last pass released the scene, which unloads Shop. Map and Ask must not have been loaded
    // by its OnHide.
    for (const char* name : {"Shop", "Map", "Ask"}) EXPECT_FALSE(Panels().isLoadedPanel(name)) << name;
}

TEST_F(PanelMgr, OpensThePanelThatWasNamedForTheScene) {
    Start({"UIMain", "LoginPanel", "UIWaitDialog type = 2"});
    SDKMgr::Instance()->bLoginStatus = false;
    // Only names the panel. It opens with the next Init.
    MainPanelMgr::gotoPanel("LoginPanel");
    // The first panel may already name the first panel of the next scene.
    CoreEntry::gEventMgr()->AddListener(GE_UI_OPEN, EventMgr::EventFunction([](GameEvent, EventArg event) {
                                            if (event->stringParameter == "LoginPanel")
                                                MainPanelMgr::gotoPanel("UIMain");
                                        }));
    // The listener names UIMain while this Init is still opening LoginPanel. Init therefore has to
    // clear the old name before it opens the panel, or it would wipe out the new one.
    Panels().Init();
    EXPECT_TRUE(SDKMgr::Instance()->bLoginStatus);
    Panels().Init();
    EXPECT_EQ(TakeStory(), "+LoginPanel -LoginPanel +UIMain ");
    // No name was given this time, and UIMain is closed and shown anew.
    Panels().Init();
    EXPECT_EQ(TakeStory(), "-UIMain +UIMain ");
}

// The waiting dialog closes even when the panel can't be opened.
TEST_F(PanelMgr, ClosesTheWaitingDialogAfterEachLoad) {
    Start({"UIWaitDialog type = 2", "Aaa", "Tip type = 2", "Lost type = 2, templatePath = 'ui/lost'",
           "LostToo templatePath = 'ui/lost'", "Bad type = 2, logicPath = 'bad'", "None type = 0"},
          "package.preload.bad = function() return {OnShow = function() error 'no' end} end");
    // Each case has the panel's name, whether it opens, and the number of errors it logs. None has
    // a type that can't be opened, which counts as a refusal without an error.
    const std::tuple<const char*, bool, int> cases[] = {
        {"Aaa", true, 0}, {"Tip", true, 0}, {"Lost", false, 1}, {"LostToo", false, 1}, {"None", false, 0}};
    for (const auto& [name, opens, errors] : cases) {
        ExpectErrors(errors);
        // The start value differs from the empty text for a null panel, so a callback that is
        // never called would be noticed.
        std::string opened = "nothing";
        Panels().OpenAsyn(
            name, MainPanelMgr::Opened([&](PanelBase* panel) { opened = panel ? panel->PanelName() : ""; }));
        Step(0.2);
        EXPECT_TRUE(TakeStory().starts_with("+UIWaitDialog ")) << name;
        EXPECT_EQ(opened, opens ? name : "");
        EXPECT_FALSE(Panels().IsShow("UIWaitDialog")) << name;
    }
    // One error comes from Bad's OnShow and one from the callback that throws. Neither may keep
    // the waiting dialog on the screen.
    ExpectErrors(2);
    Panels().OpenAsyn("Bad");
    Panels().OpenAsyn("Tip", MainPanelMgr::Opened([](PanelBase*) { throw std::runtime_error("no"); }));
    Step(0.2);
    EXPECT_FALSE(Panels().IsShow("UIWaitDialog"));
    EXPECT_EQ(Panels().Open("Typo"), nullptr);
    Panels().OpenAsyn("Unknown");
    EXPECT_FALSE(Panels().IsShow("UIWaitDialog"));
    // Counts the log entries whose whole text equals the line: an unknown name is reported once,
    // not again by each function it passes through.
    for (const char* line : {"has not pannel:Typo", "has not pannel:Unknown"})
        EXPECT_EQ(std::ranges::count(log, line, &engine::LogEntry::text), 1) << line;
}

}  // namespace
