/*
 * Drives buttons, toggles, input fields and scroll views with touches, keys, typed text and wheel
 * messages, and checks what they report and where content ends up. Input is fed in pixels and
 * takes effect in the next step, while positions are in canvas units, so 100 pixels of a finger
 * move a list by 50. A list reports its vertical position as 1 at the top and 0 at the end; for
 * content of 500 in a view of 100 this spans 400 units. Several tests destroy their list before
 * they build the next one, because both would lie in the middle of the screen.
 */
#include "engine/interface/widgets.h"

#include "engine/interface/shortcut.h"
#include "engine/interface/stage.h"
#include "engine/screen/page_input.h"

using namespace engine;

namespace {

struct WidgetsTest : Stage {
    // Adds a scroll view of 100 x 100 units. Its content begins at the upper left.
    ScrollView* List(Vec2 contentSize) {
        SceneObject* view = Element("view", root, {100, 100});
        auto* scroll = view->Add<ScrollView>();
        scroll->viewport = view->node()->AsRect();
        scroll->content = Element("content", view, contentSize)->node()->AsRect();
        // With anchors and pivot at the upper left, an anchored position of zero shows the
        // beginning of the content. Scrolling down makes y grow, and scrolling to the right makes
        // x negative.
        for (auto set : {&RectNode::SetAnchorMin, &RectNode::SetAnchorMax, &RectNode::SetPivot})
            (*scroll->content.*set)({0, 1});
        return scroll;
    }

    const Vec2 middle{500, 250}, outside{10, 10};
};

TEST_F(WidgetsTest, ButtonsAndTogglesReactToATap) {
    int clicks = 0;
    SceneObject* object = Element("button", root, {100, 50});
    // Button and toggle sit on the same object, so one tap must reach both.
    object->Add<Button>()->onClick.Add([&] { ++clicks; });
    auto* toggle = object->Add<Toggle>();
    Tap(middle);
    EXPECT_EQ(clicks, 1);
    EXPECT_TRUE(toggle->isOn());
    auto* group = root->Add<CanvasGroup>();
    group->interactable = false;
    Tap(middle);
    EXPECT_EQ(clicks, 1);
    group->interactable = true;
    toggle->interactable = false;
    Tap(middle);
    EXPECT_EQ(clicks, 2);
    // Still on: neither the tap under the disabled group nor the one on the disabled toggle has
    // switched it.
    EXPECT_TRUE(toggle->isOn());
}

TEST_F(WidgetsTest, FieldsAcceptTypedTextAfterATap) {
    auto* field = Element("field", root, {100, 50})->Add<InputField>();
    std::vector<std::string> ended, submitted;
    field->onEndEdit.Add([&](const std::string& text) { ended.push_back(text); });
    field->onSubmit.Add([&](const std::string& text) { submitted.push_back(text); });
    auto type = [&](const char* text) {
        Input::FeedText(text);
        Step();
    };
    // Text that arrives while no field is being edited is dropped, not kept for the next entry.
    type("no");
    EXPECT_EQ(field->text(), "");
    Tap(middle);
    type("ab中");
    // Each backspace removes a whole character, so two of them take away 中, which has several
    // bytes, and b.
    type("\b\bc");
    EXPECT_EQ(field->text(), "ac");
    Tap(middle);  // a tap inside the field doesn't end the entry
    EXPECT_TRUE(ended.empty());
    Tap(outside);
    type("d");
    EXPECT_EQ(ended, std::vector<std::string>{"ac"});
    Tap(middle);
    // The line break submits the text and ends the entry, so f goes nowhere. The end is reported
    // as well, with the same text.
    type("e\nf");
    EXPECT_EQ(ended, (std::vector<std::string>{"ac", "ace"}));
    EXPECT_EQ(submitted, std::vector<std::string>{"ace"});
    field->interactable = false;
    Tap(middle);
    type("x");
    EXPECT_EQ(field->text(), "ace");
    field->interactable = true;
    Tap(middle);
    // Escape ends the entry without submitting. The f typed before it stays, and the g after it is
    // dropped.
    type("f\x1bg");
    EXPECT_EQ(field->text(), "acef");
    EXPECT_EQ(ended.size(), 3u);
    EXPECT_EQ(submitted.size(), 1u);

    // The last letters arrive together with the tap on "Send".
    Tap(middle);
    // No step follows, so the letter and the touch that ends the entry share a frame. The letter
    // must still reach the field.
    Input::FeedText("g");
    Tap(outside);
    EXPECT_EQ(ended.back(), "acefg");
}

TEST_F(WidgetsTest, AnEntryEndsWhenItsFieldDisappears) {
    // An inactive parent: a panel that is moved below it disappears without being switched off
    // itself.
    SceneObject* away = Element("away", root, {100, 50}, {200, 0});
    away->SetActive(false);
    auto* raycaster = root->Get<Raycaster>();
    const struct {
        std::function<void(SceneObject*)> change;
        const char *typed, *typedWhenKept;  // "!": the end of an entry
    } cases[] = {{[](SceneObject* panel) { panel->SetActive(false); }, "a!", "ab"},
                 {[&](SceneObject* panel) { panel->node()->SetParent(away->node()); }, "a!", "ab"},
                 {[&](SceneObject* panel) { raycaster->SetEnabled(false), LetGo(*panel); }, "a!", "ab"},
                 // The field is still there when the first entry ends, so another one begins.
                 {[](SceneObject* panel) { DestroyNow(panel); }, "a!!", "a"}};
    // Each change runs with and without keepsEntry. A field that keeps its entry takes the b
    // although it can't be seen, except when it is destroyed; then neither the b nor an end is
    // reported.
    for (const auto& c : cases)
        for (const bool keeps : {false, true}) {
            SCOPED_TRACE(&c - cases);
            SceneObject* panel = Element("panel", root, {100, 50});
            auto* field = Element("field", panel, {100, 50})->Add<InputField>();
            field->keepsEntry = keeps;
            std::string typed;
            field->onValueChanged.Add([&](const std::string& text) { typed = text; });
            field->onEndEdit.Add([&](const std::string&) {
                typed += "!";
                // Tries to begin again from within the end of an entry. While the field is hidden
                // this must not lead to a second entry, which would take the b or add another
                // mark.
                field->BeginEdit();  // nobody could see what it says
            });
            Tap(middle);
            Input::FeedText("a");
            Step();
            c.change(panel);
            Input::FeedText("b");
            Step();
            EXPECT_EQ(typed, keeps ? c.typedWhenKept : c.typed);
            // One of the changes switches the raycaster off; without it the taps here and in the
            // next round would hit nothing.
            raycaster->SetEnabled(true);
            // A kept entry is still open here. Its handler would begin a new one as soon as the
            // tap ends it, and the check below would fail.
            if (InputField* kept = InputField::Edited()) kept->onEndEdit.Clear();
            Tap(outside);
            EXPECT_FALSE(InputField::Edited());
        }
}

// A page that learns late of a field sends keys with their letters. A slow network delivers them all at once.
TEST_F(WidgetsTest, AKeyOpensAFieldForTheNextLetters) {
    auto* field = Element("field", root, {100, 50})->Add<InputField>();
    field->object()->Add<Shortcut>()->SetName("Enter");
    std::string said;
    // The first submit reopens the field for the second word, and the second submit leaves it
    // closed. Emptying the text in between keeps the words apart.
    field->onSubmit.Add([&](const std::string& text) {
        said += text + ".";
        field->SetText("");
        if (said == "Hi.") field->BeginEdit();
    });
    // Feeds a key together with the letter it types. Without the lift the key stays down.
    const auto press = [](Key key, const char* letter, bool lifts = true) {
        Input::FeedKey(key, TouchPhase::Began, letter);
        if (lifts) Input::FeedKey(key, TouchPhase::Ended);
    };
    // The shortcut opens the field in this step. The line break of the same key must not count as
    // typed, or an empty text would be submitted at once.
    press(Key::Enter, "\n");
    Step();
    press(Key('H'), "H");
    // Of these two texts the i and the line break take effect, while x must not appear in the
    // result. Together with the H before them they submit "Hi".
    for (const char* typed : {"\vx", "\vi\n"}) Input::FeedText(typed);  // after a tap on the field
    press(Key::Other, "é");
    press(Key::W, "w");
    press(Key::Enter, "\n");
    // By now the second entry has ended, so these two letters don't show up in any text. They
    // remain as keys that were pressed and not lifted.
    press(Key::W, "w", false);
    press(Key::Other, "é", false);
    // Everything since the first step was fed without a frame in between, so the events get
    // several frames to take effect before the checks.
    for (int i = 0; i < 6; ++i) Step();
    EXPECT_EQ(said, "Hi.éw.");
    EXPECT_FALSE(InputField::Edited());
    EXPECT_TRUE(Input::Held(Key::W));
    EXPECT_FALSE(Input::Held(Key::Other));  // nobody may report its end
    Input::FeedKey(Key::W, false);
    Step();
}

// A thumb rests on the joystick meanwhile, so the taps come from second fingers.
TEST_F(WidgetsTest, OnlyOneFieldAcceptsText) {
    InputField* fields[] = {Element("left", root, {100, 50}, {-100, 0})->Add<InputField>(),
                            Element("right", root, {100, 50}, {100, 0})->Add<InputField>()};
    // 100 canvas units are 200 pixels.
    const Vec2 left = middle - Vec2(200, 0), right = middle + Vec2(200, 0);
    const auto type = [&](const char* text) {
        Input::FeedText(text);
        Step();
        return fields[0]->text() + "|" + fields[1]->text();
    };
    Touch(TouchPhase::Began, outside, 7);
    Tap(left);
    EXPECT_EQ(type("a"), "a|");
    Tap(right);
    EXPECT_EQ(type("b"), "a|b");
    Tap(outside + Vec2(30, 0));
    EXPECT_EQ(type("c"), "a|b");

    // Both fingers are down at once, and both lift within one frame, since the first release is
    // fed without a step. The text then goes to the right field, whose finger lifts last.
    Touch(TouchPhase::Began, left, 1);
    Touch(TouchPhase::Began, right, 2);
    Input::FeedTouch(1, TouchPhase::Ended, left);
    Touch(TouchPhase::Ended, right, 2);
    EXPECT_EQ(type("d"), "a|bd");

    // Enter leads from field to field.
    fields[0]->onSubmit.Add([&](const std::string&) { fields[1]->BeginEdit(); });
    fields[0]->BeginEdit();
    EXPECT_EQ(type("e\n"), "ae|bd");
    EXPECT_EQ(type("f"), "ae|bdf");
}

TEST_F(WidgetsTest, TheMouseWheelScrollsTheListUnderThePointer) {
    ScrollView* scroll = List({100, 500});
    // Each message continues from the position the last one left. The second one points beside the
    // list and changes nothing; the last two go far beyond the range and stop at its ends, 400 and
    // 0.
    const std::pair<const char*, float> turns[] = {{R"({"wheel": [500, 250, 100]})", 50},  // two pixels a unit
                                                   {R"({"wheel": [10, 10, 100]})", 50},    // beside the list
                                                   {R"({"wheel": [500, 250, 9999]})", 400},
                                                   {R"({"wheel": [500, 250, -9999]})", 0}};
    for (const auto& [message, scrolled] : turns) {
        ApplyPageInput(1, message);
        Step();
        EXPECT_EQ(scroll->scrolled().y, scrolled) << message;
    }
}

TEST_F(WidgetsTest, ScrollViewsFollowAFingerAndGlideOn) {
    ScrollView* scroll = List({100, 500});
    int clicks = 0;
    scroll->content->Add<Button>()->onClick.Add([&] { ++clicks; });
    std::vector<float> told;
    scroll->onValueChanged.Add([&](Vec2 at) { told.push_back(at.y); });
    auto y = [&] { return scroll->content->anchoredPosition().y; };
    Step();
    EXPECT_TRUE(told.empty());

    Touch(TouchPhase::Began, {500, 200});
    // The finger also moves sideways, but the content is as wide as the view, so x stays 0. The 20
    // pixels upwards are 10 units, reported as 1 - 10 / 400 = 0.975.
    Touch(TouchPhase::Moved, {530, 220});
    Touch(TouchPhase::Moved, {560, 300});
    EXPECT_EQ(scroll->content->anchoredPosition(), Vec2(0, 50));  // 100 pixels
    EXPECT_EQ(told, (std::vector<float>{0.975f, 0.875f}));
    Touch(TouchPhase::Ended, {560, 300});
    // The glide begins in the very frame of the release.
    EXPECT_GT(y(), 50);
    const float thrown = y();
    Step(0.1);
    EXPECT_GT(y(), thrown + 10);
    scroll->StopMovement();
    const float stopped = y();
    Step();
    EXPECT_EQ(y(), stopped);
    Touch(TouchPhase::Began, {500, 200});
    Touch(TouchPhase::Moved, {500, 180});
    Touch(TouchPhase::Moved, {500, -5000});
    EXPECT_EQ(y(), 0);  // stops at the upper end of the content
    EXPECT_EQ(told.back(), 1);
    // A canceled touch doesn't throw the list, and a drag that began on the button doesn't click
    // it.
    Touch(TouchPhase::Canceled, {500, -5000});
    Step(0.1);
    EXPECT_EQ(y(), 0);
    EXPECT_EQ(clicks, 0);

    // The first finger owns the drag: its way from 200 to 260 gives 30 units, whatever the second
    // finger does meanwhile.
    Touch(TouchPhase::Began, {500, 200}, 1);
    Touch(TouchPhase::Moved, {500, 220}, 1);
    Touch(TouchPhase::Began, {500, 290}, 2);  // a second finger changes nothing
    Touch(TouchPhase::Moved, {500, 210}, 2);
    Touch(TouchPhase::Moved, {500, 240}, 1);
    Touch(TouchPhase::Ended, {500, 210}, 2);
    Touch(TouchPhase::Moved, {500, 260}, 1);
    EXPECT_EQ(y(), 30);
    Touch(TouchPhase::Began, {500, 200}, 2);
    Touch(TouchPhase::Moved, {500, 220}, 2);
    Touch(TouchPhase::Ended, {500, 260}, 1);
    // The second finger takes over from where it is when the first one lifts. Its way from 220 to
    // 240 adds 10 units; counted from its own beginning at 200 it would add 20.
    Touch(TouchPhase::Moved, {500, 240}, 2);  // two thumbs take turns
    EXPECT_EQ(y(), 40);
    Touch(TouchPhase::Canceled, {500, 240}, 2);

    // Scripts scale a part of a panel. It may have a canvas of its own, because of its sorting order.
    SceneObject* part = Element("part", root, {100, 100});
    // At half the size, 40 pixels are 20 canvas units but 40 units of the content, so each drag
    // adds 40. The z scale of 0 flattens the part, which leaves its full transform without an
    // inverse. The second round repeats the drag with a canvas and a raycaster on the part itself.
    part->node()->SetLocalScale({0.5f, 0.5f, 0});
    scroll->node()->SetParent(part->node(), false);
    for (const float end : {80, 120}) {
        Touch(TouchPhase::Began, {500, 220});
        Touch(TouchPhase::Moved, {500, 240});
        Touch(TouchPhase::Moved, {500, 260});
        EXPECT_EQ(y(), end);
        Touch(TouchPhase::Canceled, {500, 260});
        part->Add<Canvas>();
        part->Add<Raycaster>();
    }
}

// A frame may begin at any time between the events of the finger.
TEST_F(WidgetsTest, ADragThrowsAListAboutAsFarAtEachFrameRate) {
    const struct {
        float way, seconds;  // of the finger, in pixels
        // The fast drag covers 50 units at 500 units a second, and the glide must add several
        // times that. The slow one covers 6 units and must hardly glide.
        float scrolled, tolerance;
    } kCases[] = {{100, 0.1f, 280, 70}, {12, 0.5f, 9, 4}};
    for (const auto& c : kCases)
        for (const double rate : {12, 20, 30, 60, 144})
            for (double early = 0; early < 1; early += 0.2) {
                ScrollView* scroll = List({100, 2000});
                Step();
                // Moves the frames against the events by a fraction of a frame. At 12 frames a
                // second the whole fast drag fits into one or two frames, so the speed can't
                // depend on where a frame happens to begin.
                double now = -early / rate;
                for (int i = 0; i <= 11; ++i) {
                    // Runs the frames that are due before the next event, so several events may
                    // share a frame or several frames may pass between two. The finger lifts one
                    // tenth of the duration after its last movement, at the same place.
                    for (; now < i * c.seconds / 10; now += 1 / rate) Step(1 / rate, 1 / rate);
                    const auto phase = i == 0 ? TouchPhase::Began : i > 10 ? TouchPhase::Ended : TouchPhase::Moved;
                    Input::FeedTouch(0, phase, middle + Vec2(0, c.way * float(std::min(i, 10)) / 10));
                }
                // Three seconds give the glide time to run out. The content can scroll 1900 units,
                // so the end of the list doesn't cut it short.
                Step(3, 1 / rate);
                EXPECT_NEAR(scroll->scrolled().y, c.scrolled, c.tolerance)
                    << c.way << " pixels, " << rate << " frames per second, " << early;
                DestroyNow(scroll->object());
            }
}

TEST_F(WidgetsTest, AFingerStopsAGlidingListAndHitsVisibleEntriesOnly) {
    SceneObject* below = Element("sort", root, {100, 50}, {0, -100});
    SceneObject* view = Element("view", root, {100, 100});
    SceneObject* content = Element("content", view, {100, 500});
    content->node()->AsRect()->SetPivot({0.5f, 1});
    content->node()->AsRect()->SetAnchorMin({0.5f, 1});
    content->node()->AsRect()->SetAnchorMax({0.5f, 1});
    content->node()->AsRect()->SetAnchoredPosition({0, 0});
    auto* scroll = view->Add<ScrollView>();
    scroll->viewport = view->node()->AsRect();
    scroll->content = content->node()->AsRect();
    int sorts = 0, picks = 0;
    below->Add<Button>()->onClick.Add([&] { ++sorts; });
    for (int i = 0; i < 20; ++i) {
        SceneObject* entry = Element("entry", content, {100, 25});
        // Entries are placed from the middle of the content. The first one, 25 high at 237.5,
        // touches its upper edge at 250, and the twentieth touches its lower edge.
        entry->node()->AsRect()->SetAnchoredPosition({0, 237.5f - 25 * float(i)});
        entry->Add<Button>()->onClick.Add([&] { ++picks; });
    }
    Step();
    // This is 100 units below the centre, on the lower button. Entries of the long content reach
    // down there too and lie in front, but they are outside the viewport and must not take the
    // tap.
    Tap({500, 50});
    EXPECT_EQ(sorts, 1);
    EXPECT_EQ(picks, 0);

    Touch(TouchPhase::Began, {500, 230});
    Touch(TouchPhase::Moved, {500, 250});
    Touch(TouchPhase::Moved, {500, 290});
    Touch(TouchPhase::Ended, {500, 290});
    const float thrown = scroll->content->anchoredPosition().y;
    // A touch beside the list must not stop the glide; the one on the list below must.
    Touch(TouchPhase::Began, {500, 50}, 1);  // beside the list
    Step(0.05);
    EXPECT_GT(scroll->content->anchoredPosition().y, thrown + 5);
    Touch(TouchPhase::Began, {500, 250});
    const float held = scroll->content->anchoredPosition().y;
    Step(0.2);
    EXPECT_EQ(scroll->content->anchoredPosition().y, held);
    Touch(TouchPhase::Ended, {500, 250});
    // The touch that stopped the list hasn't moved, so its release counts as a tap on the entry
    // under it.
    EXPECT_EQ(picks, 1);
}

TEST_F(WidgetsTest, ContentThatShrinksIsPulledBack) {
    ScrollView* scroll = List({500, 500});
    RectNode* content = scroll->content.Get();
    Vec2 told{0};
    scroll->onValueChanged.Add([&](Vec2 at) { told = at; });
    scroll->SetVerticalPosition(0.25f);
    scroll->SetHorizontalPosition(0.5f);
    Step();
    // Both directions have 400 units to scroll: half of that to the left is -200, and three
    // quarters of it down is 300.
    EXPECT_EQ(content->anchoredPosition(), Vec2(-200, 300));
    content->SetSize({400, 250});
    Step();
    // The range shrinks to 300 across and 150 down. So x may stay, and y is pulled back to the new
    // end, which is reported as 0.
    EXPECT_EQ(content->anchoredPosition(), Vec2(-200, 150));
    EXPECT_EQ(told.y, 0);
    content->SetSize({90, 90});
    Step();
    EXPECT_EQ(content->anchoredPosition(), Vec2(0));
    // Content smaller than the view reports the beginning: 0 across and 1 down.
    EXPECT_EQ(told, Vec2(0, 1));
    content->SetAnchoredPosition({5, -5});  // content that fits into the view isn't moved
    Step(0.1);
    EXPECT_EQ(content->anchoredPosition(), Vec2(5, -5));
}

TEST_F(WidgetsTest, ListsWithOneDirectionArePulledBackWhenTheyShrink) {
    // The direction in which the content moves when it is scrolled: up for a vertical list, left
    // for a horizontal one. From 400 it must come back to 150, the range of 250 units in a view of
    // 100.
    for (const Vec2& way : {Vec2(0, 1), Vec2(-1, 0)}) {
        ScrollView* scroll = List({500, 500});
        scroll->horizontal = way.x != 0;
        scroll->vertical = way.y != 0;
        scroll->content->SetAnchoredPosition(way * 400.0f);
        Step();
        scroll->content->SetSize({250, 250});
        Step();
        EXPECT_EQ(scroll->content->anchoredPosition(), way * 150.0f);
        DestroyNow(scroll->object());
    }
}

// A phone is unfolded, for example, or a script enlarges the chat.
TEST_F(WidgetsTest, AListKeepsItsPositionWhileItsViewChangesItsSize) {
    for (const Vec2& anchor : {Vec2(0, 1), Vec2(0.5f, 0.5f)}) {
        for (const float position : {1.0f, 0.25f, 0.0f}) {
            SCOPED_TRACE(testing::Message() << anchor.x << " at " << position);
            ScrollView* scroll = List({100, 500});
            scroll->horizontal = false;
            scroll->content->SetAnchorMin(anchor);
            scroll->content->SetAnchorMax(anchor);
            // In a view of 800 there is nothing to scroll, so the list has to remember the
            // requested position until the view is smaller than the content.
            scroll->viewport->SetSize({100, 800});
            scroll->SetVerticalPosition(position);  // the whole content still fits into the view
            // The step comes before each change so that the list sees every size, also those into
            // which the content fits again. The last size gets its step after the loop.
            for (const float height : {700, 1200, 300, 90, 100}) {
                Step();
                scroll->viewport->SetSize({100, height});
            }
            Step();
            EXPECT_NEAR(scroll->verticalPosition(), position, 0.001f);
            // With a view of 100, position 0.25 means 300 units. Measured by scrolled(), because
            // with a centred anchor the anchored position also depends on the height of the view.
            EXPECT_NEAR(scroll->scrolled().y, (1 - position) * 400, 0.01f);
            // A script moves the content itself when the panel opens again.
            const Vec2 down(0, scroll->scrolled().y);
            // Moves the content to its beginning without telling the scroll view. When the view
            // then shrinks, this place must win over the position remembered from before; the
            // tolerance covers the 10 units by which the view changes.
            scroll->content->SetAnchoredPosition(scroll->content->anchoredPosition() - down);
            scroll->viewport->SetSize({100, 90});
            Step();
            EXPECT_NEAR(scroll->scrolled().y, 0, 10);
            DestroyNow(scroll->object());
        }
    }
}

// A script scrolls to the last message of the chat, and another one arrives in the same frame.
TEST_F(WidgetsTest, AListStaysAtItsEndWhenItGrows) {
    ScrollView* scroll = List({100, 500});
    Step();
    scroll->SetVerticalPosition(0);
    scroll->content->SetSize({100, 800});
    // The end was at 400 and is now at 700. Without this call the list would stay at 400 units,
    // which is position 0.43, as no step runs before the check.
    scroll->KeepPosition();
    EXPECT_EQ(scroll->verticalPosition(), 0);
}

TEST_F(WidgetsTest, ADragKeepsTheMarginOfContentThatFits) {
    ScrollView* scroll = List({500, 60});
    scroll->content->SetAnchoredPosition({0, -20});
    Touch(TouchPhase::Began, middle);
    Touch(TouchPhase::Moved, middle + Vec2(-30, 10));
    Touch(TouchPhase::Moved, middle + Vec2(-100, 30));
    // The width scrolls by 50 units for 100 pixels. The height of 60 fits into the view together
    // with its margin of 20, so the upward part of the drag must not use up the margin.
    EXPECT_EQ(scroll->content->anchoredPosition(), Vec2(-50, -20));
}

TEST_F(WidgetsTest, TheWholeContentCanBeScrolledIntoView) {
    struct Case {
        const char* what;
        Vec2 anchor, pivot, scale;
    };
    const Case cases[] = {{"anchored at its centre", {0.5f, 0.5f}, {0.5f, 0.5f}, {1, 1}},
                          {"scaled up", {0, 1}, {0, 1}, {2, 2}},
                          {"scaled down and anchored elsewhere", {1, 0.5f}, {0.2f, 0}, {0.5f, 0.8f}}};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        ScrollView* scroll = List({300, 400});
        RectNode& content = *scroll->content;
        content.SetAnchorMin(c.anchor);
        content.SetAnchorMax(c.anchor);
        content.SetPivot(c.pivot);
        content.SetLocalScale(Vec3(c.scale, 1));
        // The view doesn't move, so its corners are taken once. In world space they can be
        // compared with the content whatever its scale, anchor and pivot are.
        const auto view = scroll->viewport->WorldCorners();
        const auto drag = [&](Vec2 by) {
            Touch(TouchPhase::Began, middle);
            // A small movement first, 50 pixels each way, and then one that goes far beyond the
            // range, so the content has to stop at its edges.
            Touch(TouchPhase::Moved, middle + by / 100.0f);
            Touch(TouchPhase::Moved, middle + by);
            Touch(TouchPhase::Canceled, middle + by);  // the content doesn't glide on
        };
        drag({-5000, 5000});
        EXPECT_NEAR(content.WorldCorners()[3].x, view[3].x, 0.01f) << "the lower right corner";
        EXPECT_NEAR(content.WorldCorners()[3].y, view[3].y, 0.01f);
        EXPECT_NEAR(scroll->verticalPosition(), 0, 0.001f);
        drag({5000, -5000});
        EXPECT_NEAR(content.WorldCorners()[1].x, view[1].x, 0.01f) << "the upper left corner";
        EXPECT_NEAR(content.WorldCorners()[1].y, view[1].y, 0.01f);
        EXPECT_NEAR(scroll->horizontalPosition(), 0, 0.001f);
        content.SetSize({20, 20});  // shrinks towards its pivot, and must not be left outside of the view
        Step();
        EXPECT_GE(content.WorldCorners()[0].y, view[0].y - 0.01f);
        EXPECT_LE(content.WorldCorners()[2].x, view[2].x + 0.01f);
        DestroyNow(scroll->object());
    }
}

TEST_F(WidgetsTest, ADragGoesOnFromWhereAScriptHasScrolled) {
    ScrollView* scroll = List({100, 500});
    const auto y = [&] { return scroll->content->anchoredPosition().y; };
    Touch(TouchPhase::Began, middle);
    Touch(TouchPhase::Moved, middle + Vec2(0, 20));
    Touch(TouchPhase::Moved, middle + Vec2(0, 100));
    EXPECT_EQ(y(), 50);
    scroll->SetVerticalPosition(0);
    Touch(TouchPhase::Moved, middle + Vec2(0, 90));
    // The finger moves back by 10 pixels, which is 5 units, and they count from the 400 that the
    // script has set, not from the 50 before it.
    EXPECT_EQ(y(), 395);
    Touch(TouchPhase::Moved, middle + Vec2(0, 80));
    EXPECT_EQ(y(), 390);
    scroll->SetVerticalPosition(0.5f);
    Touch(TouchPhase::Moved, middle + Vec2(0, 78));
    Touch(TouchPhase::Ended, middle + Vec2(0, 78));
    Step(1);
    // The jump from 390 to 200 was the script's and must not count as speed. The finger itself
    // moved down 2 pixels, which leaves 199, and the glide stays close to that.
    EXPECT_NEAR(y(), 199, 40) << "the content glides on with the speed of the finger";
    scroll->SetVerticalPosition(0.5f);
    Step(0.1);
    EXPECT_EQ(y(), 200) << "a script stops it";
}

// A finger that taps always moves a little.
TEST_F(WidgetsTest, AListTakesATouchThatMovesFarEnough) {
    // Three times the usual resolution, 6 pixels a unit. The first touch moves 29 pixels and still
    // clicks; the second moves 31 and drags the list, so a single click is counted.
    Device().SetScreenSize(3000, 1500);
    const Vec2 centre(1500, 750);
    ScrollView* scroll = List({100, 500});
    int clicks = 0;
    scroll->content->Add<Button>()->onClick.Add([&] { ++clicks; });
    Step();
    for (const float way : {29.0f, 31.0f}) {
        Touch(TouchPhase::Began, centre);
        Touch(TouchPhase::Moved, centre + Vec2(0, way));
        Touch(TouchPhase::Ended, centre + Vec2(0, way));
    }
    EXPECT_EQ(clicks, 1);
}

TEST_F(WidgetsTest, APageScrollsWhereAListInsideItCant) {
    ScrollView* page = List({100, 500});
    page->horizontal = false;
    SceneObject* row = Element("row", page->content->Owner(), {100, 500});
    // The inner list is as high as its content and can move only sideways by 200 units, while the
    // page can move only up and down. Each drag starts on both.
    auto* list = row->Add<ScrollView>();
    list->viewport = row->node()->AsRect();
    list->content = Element("entries", row, {300, 500})->node()->AsRect();
    const auto drag = [&](Vec2 by) {
        // Returns how far the list moved across and the page down, so that one value tells which
        // of the two took the drag.
        const Vec2 before(list->horizontalPosition(), page->verticalPosition());
        Touch(TouchPhase::Began, middle);
        Touch(TouchPhase::Moved, middle + by / 2.0f);
        Touch(TouchPhase::Moved, middle + by);
        Touch(TouchPhase::Canceled, middle + by);
        return Vec2(list->horizontalPosition(), page->verticalPosition()) - before;
    };
    // The larger part of the movement decides. Moving up lowers the vertical position, and moving
    // left raises the horizontal one; the smaller part must not move the other view.
    const Vec2 up = drag({30, 80}), aside = drag({-80, 30});
    EXPECT_EQ(up.x, 0);
    EXPECT_LT(up.y, 0);
    EXPECT_GT(aside.x, 0);
    EXPECT_EQ(aside.y, 0);
    // Takes the list to its right end. A further drag that way must not scroll the page, which has
    // no horizontal range.
    drag({-1000, 0});
    EXPECT_EQ(drag({-80, 0}), Vec2(0)) << "neither can move further";

    // Now the list can move only upwards, and the page only aside.
    row->node()->AsRect()->SetSize({100, 100});
    // The content of the page is now 400 wide, so -150 from its middle puts the row at the left
    // end, where the view begins.
    row->node()->AsRect()->SetAnchoredPosition({-150, 0});
    list->content->SetSize({100, 300});
    page->horizontal = true;
    page->content->SetSize({400, 100});
    Step();
    drag({-80, 10});
    EXPECT_GT(page->horizontalPosition(), 0);
}

TEST_F(WidgetsTest, FieldsShowWhatIsTyped) {
    SceneObject* object = Element("field", root, {100, 50});
    auto* label = Element("label", object, {100, 50})->Add<Text>();
    // The text the label has at first serves as a placeholder. It stays until a letter is typed
    // and returns when the field is empty again.
    label->text = "Your name";
    auto* field = object->Add<InputField>();
    const auto type = [&](const char* text) {
        Input::FeedText(text);
        Step();
        return label->text;
    };
    Tap(middle);
    EXPECT_EQ(label->text, "Your name");
    EXPECT_EQ(type("Li"), "Li");
    EXPECT_EQ(type("n"), "Lin");
    EXPECT_EQ(type("\b\b\b"), "Your name");
    field->SetText("Mo");
    EXPECT_EQ(label->text, "Mo");

    // A copy of an inactive object is inactive as well, so the text can be set before the copy
    // wakes. It must then appear in the copy's own label and leave the original's alone.
    object->SetActive(false);
    SceneObject* copy = Instantiate(object, {.parent = root->node()});
    copy->Get<InputField>()->SetText("Ann");  // before it wakes
    copy->SetActive(true);
    EXPECT_EQ(copy->GetBelow<Text>()->text, "Ann");
    EXPECT_EQ(label->text, "Mo");
}

TEST_F(WidgetsTest, AFieldMayStartANewEntryWhenOneEnds) {
    auto* field = Element("field", root, {100, 50})->Add<InputField>();
    std::vector<std::string> sent;
    field->onEndEdit.Add([&](const std::string& text) {
        sent.push_back(text);
        field->SetText("");
        // The handler empties the field and reopens it while the entry is ending. The limit keeps
        // it from doing so forever.
        if (sent.size() < 3) field->BeginEdit();
    });
    Tap(middle);
    for (const char* typed : {"a\n", "b", "c\n"}) {
        Input::FeedText(typed);
        Step();
    }
    EXPECT_EQ(sent, (std::vector<std::string>{"a", "bc"}));
    // The second end opened a third entry, which is still running. Destroying the field would end
    // it and call the handler, which refers to the local list of texts.
    field->onEndEdit.Clear();
}

}  // namespace
