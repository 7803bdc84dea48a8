/*
 * Checks which components get pointer events when touches, the pointer or shortcut keys act on a
 * small tree of elements. The label lies in the cell and the cell in the list, so a test can see
 * how far up the tree an event goes to find a taker. Hearers append what they get to one shared
 * string, which keeps the order between objects, and the tests compare and empty it after each
 * step. The later tests destroy or switch off targets while events are being sent, and a long
 * random run checks that what begins also ends.
 */
#include "engine/interface/pointer_events.h"

#include <random>

#include "engine/interface/shortcut.h"
#include "engine/interface/stage.h"

using namespace engine;

namespace {

std::string heard;

// Records the events that it gets, for example "name.down"; cancelled events end with "!".
struct Hearer : Component, PointerTarget {
    // The phases that this component takes. For the others the search goes on to the objects above
    // it.
    std::vector<PointerPhase> phases;
    std::function<void(PointerPhase, const PointerEvent&)> act;
    bool Takes(PointerPhase phase) const override {
        return std::find(phases.begin(), phases.end(), phase) != phases.end();
    }
    void OnPointer(PointerPhase phase, const PointerEvent& event) override {
        // Indexed by the phase, so the names must stay in the order of PointerPhase.
        constexpr const char* kNames[] = {"enter", "exit", "down", "up", "click", "begin", "drag", "end", "drop"};
        heard += (heard.empty() ? "" : " ") + object()->name + "." + kNames[int(phase)];
        if (event.cancelled) heard += "!";
        // The entry is written before act runs, so an event is recorded even when act throws or
        // destroys the object.
        if (act) act(phase, event);
    }
};

using P = PointerPhase;
const std::vector<P> kTaps{P::Down, P::Up, P::Click}, kDrags{P::DragBegin, P::Drag, P::DragEnd};

struct PointerEvents : Stage {
    void SetUp() override {
        Stage::SetUp();
        heard.clear();
        // All three are centred in the middle of the screen, and one unit is two pixels. At x =
        // 500 the list therefore covers 300 to 700, the cell 400 to 600 and the label 480 to 520.
        list = Element("list", root, {200, 200});
        cell = Element("cell", list, {100, 100});
        label = Element("label", cell, {20, 20});
    }
    static Hearer* Hear(SceneObject* object, std::vector<P> phases) {
        auto* hearer = object->Add<Hearer>();
        hearer->phases = std::move(phases);
        return hearer;
    }
    // Empties the record as well, so each check sees just the events since the one before it.
    static std::string Heard() { return std::exchange(heard, {}); }

    // onCell is 40 pixels from the middle: beyond the label's edge at 520, still on the cell, and
    // far enough to begin a drag.
    const Vec2 middle{500, 250}, onCell{540, 250}, outside{10, 10};
    SceneObject *list, *cell, *label;
};

TEST_F(PointerEvents, ATapGoesToTheNearestObjectThatTakesIt) {
    Hear(list, kTaps);
    Hear(cell, kTaps)->act = [&](P, const PointerEvent& event) {
        // pressed is the element under the finger, although the label takes no taps and the cell
        // handles the event.
        EXPECT_EQ(event.pressed, label);
        EXPECT_EQ(event.camera, camera);
        EXPECT_EQ(event.position, middle);
        EXPECT_EQ(event.pointer, 0);
    };
    Hear(label, {P::Drag});
    Tap(middle);
    EXPECT_EQ(Heard(), "cell.down cell.up cell.click");
    Tap(outside);
    EXPECT_EQ(Heard(), "");
}

TEST_F(PointerEvents, UpIsSentWhereverTheFingerIsLifted) {
    Hear(cell, kTaps);
    Touch(TouchPhase::Began, middle);
    Touch(TouchPhase::Moved, outside);
    Touch(TouchPhase::Ended, outside);
    // The cell gets its up because it got the down, but no click, as the finger was lifted
    // elsewhere.
    EXPECT_EQ(Heard(), "cell.down cell.up");
    Touch(TouchPhase::Began, middle);
    Touch(TouchPhase::Moved, onCell);  // no component takes drags, so this still becomes a click
    Touch(TouchPhase::Ended, onCell);
    EXPECT_EQ(Heard(), "cell.down cell.up cell.click");
}

// The first part loses the target during a drag in four ways. The second part cancels a touch, and
// then interrupts a press before a drag has begun.
TEST_F(PointerEvents, PressesAndDragsEndWhenTheirTargetIsSwitchedOff) {
    struct Case {
        const char* what;
        std::function<void(Component&)> change;
    };
    const Case cases[] = {
        {"disabled", [](Component& c) { c.SetEnabled(false); }},
        {"inactive", [&](Component&) { list->SetActive(false); }},
        {"destroyed", [&](Component&) { DestroyNow(cell); }},
        {"raycaster", [&](Component&) { root->Get<Raycaster>()->SetEnabled(false); }},
    };
    for (const Case& c : cases) {
        std::vector<P> phases = kTaps;
        phases.insert(phases.end(), kDrags.begin(), kDrags.end());
        // Added in each pass, because the end of the loop builds a new scene.
        Hearer* hearer = Hear(cell, phases);
        Touch(TouchPhase::Began, middle);
        Touch(TouchPhase::Moved, onCell);
        EXPECT_EQ(Heard(), "cell.down cell.begin cell.drag") << c.what;
        c.change(*hearer);
        // Checked without a step in between: the cancelled events are sent during the change
        // itself, while the target can still hear them. The up comes before the end of the drag.
        EXPECT_EQ(Heard(), "cell.up! cell.end!") << c.what;
        Touch(TouchPhase::Ended, onCell);
        EXPECT_EQ(Heard(), "") << c.what;
        // The changes can't be undone in general, for example after a destroyed cell, so the next
        // case gets a fresh scene.
        TearDown();
        SetUp();
    }
    Hear(cell, kTaps);
    Hear(list, kDrags);
    Touch(TouchPhase::Began, middle);
    Touch(TouchPhase::Canceled, middle);
    EXPECT_EQ(Heard(), "cell.down cell.up!");
    Touch(TouchPhase::Began, middle);
    // Being off for a moment is enough to end the press. The finger is still down and moves 40
    // pixels afterwards, but that begins no drag on the list.
    root->Get<Raycaster>()->SetEnabled(false);
    root->Get<Raycaster>()->SetEnabled(true);
    Touch(TouchPhase::Moved, onCell);
    Touch(TouchPhase::Ended, onCell);
    EXPECT_EQ(Heard(), "cell.down cell.up!");
}

TEST_F(PointerEvents, ADragBeginsAfterTenPixels) {
    Hear(cell, kTaps);
    Vec2 moved{0};
    Hear(list, kDrags)->act = [&](P phase, const PointerEvent& event) {
        // Adds up the movement of all drag events, to compare it with the finger's path.
        if (phase == P::Drag) moved += event.movement;
    };
    // At two pixels per unit its centre is at x = 500 - 2 * 200 = 100, where the finger is lifted
    // later.
    SceneObject* bin = Element("bin", root, {50, 50}, {-200, 0});
    Hear(bin, {P::Drop})->act = [&](P, const PointerEvent& event) { EXPECT_EQ(event.pressed, label); };
    Touch(TouchPhase::Began, middle);
    Touch(TouchPhase::Moved, middle + Vec2(9, 0));
    EXPECT_EQ(Heard(), "cell.down");
    Touch(TouchPhase::Moved, middle + Vec2(10, 0));
    // The drag goes to another object than the press, so the press is cancelled and can't become a
    // click.
    EXPECT_EQ(Heard(), "cell.up! list.begin list.drag");
    Step();
    EXPECT_EQ(Heard(), "");   // no event while the finger rests
    label->SetActive(false);  // as when a script shows its picture at the finger instead
    Touch(TouchPhase::Moved, {100, 250});
    // The first drag event reports the 1 pixel since the last frame (509 to 510), not the 10 since
    // the press. The second one adds 100 - 510 = -410.
    EXPECT_EQ(moved, Vec2(1 - 410, 0));
    Touch(TouchPhase::Ended, {100, 250});
    // The drop comes before the end of the drag, and the drag survives although the pressed label
    // is inactive.
    EXPECT_EQ(Heard(), "list.drag bin.drop list.end");
}

// A list may be filled again while a finger rests on an entry.
TEST_F(PointerEvents, TheListFollowsAFingerWhoseEntryIsDestroyed) {
    Hear(list, kDrags);
    for (const bool hasOwnCanvas : {false, true}) {
        list->GetOrAdd<Raycaster>()->SetEnabled(hasOwnCanvas);
        // The first pass has destroyed the cell from SetUp. The new one has its own canvas and
        // raycaster, so the press starts on a different canvas than the list's.
        if (hasOwnCanvas) cell = Element("cell", list, {100, 100}), cell->Add<Canvas>(), cell->Add<Raycaster>();
        Hear(cell, kDrags);
        Touch(TouchPhase::Began, middle);
        // The cell takes drags too and would have been the nearest target. As no drag has begun
        // yet, the list can still take it over.
        DestroyNow(cell);
        Touch(TouchPhase::Moved, onCell);
        Touch(TouchPhase::Ended, onCell);
        EXPECT_EQ(Heard(), "list.begin list.drag list.end") << hasOwnCanvas;
    }
}

TEST_F(PointerEvents, ADraggedObjectStaysPressedButIsNotClicked) {
    std::vector<P> all = kTaps;
    all.insert(all.end(), kDrags.begin(), kDrags.end());
    Hear(cell, all);
    Touch(TouchPhase::Began, middle);
    Touch(TouchPhase::Moved, onCell);
    Touch(TouchPhase::Ended, onCell);
    // Unlike a drag that goes to a parent, this one leaves the press alone: the up isn't
    // cancelled, but there is no click.
    EXPECT_EQ(Heard(), "cell.down cell.begin cell.drag cell.up cell.end");
}

TEST_F(PointerEvents, EnterAndExitIncludeTheChildren) {
    Hear(list, {P::Enter, P::Exit});
    Hear(cell, {P::Enter, P::Exit});
    Input::FeedPointer(middle);
    Step();
    // Enter goes from the inner object outwards, and both get it although the pointer is on the
    // label.
    EXPECT_EQ(Heard(), "cell.enter list.enter");
    Input::FeedPointer(onCell);  // the pointer moves from the label to its cell
    Step();
    EXPECT_EQ(Heard(), "");
    // Beyond the cell's edge at 600, but within the list's at 700.
    Input::FeedPointer({660, 250});
    Step();
    EXPECT_EQ(Heard(), "cell.exit");
    Input::FeedPointer(onCell);
    Step();
    Heard();
    cell->SetActive(false);
    // Switching off sends the exit at once, without a step. The list hears nothing, since the
    // pointer is still over it.
    EXPECT_EQ(Heard(), "cell.exit!");
    cell->SetActive(true);
    Step();
    EXPECT_EQ(Heard(), "cell.enter");
    Input::FeedPointer(outside);
    Step();
    EXPECT_EQ(Heard(), "cell.exit list.exit");
    Touch(TouchPhase::Began, middle, 3);
    Touch(TouchPhase::Ended, middle, 3);  // a lifted finger leaves all elements
    EXPECT_EQ(Heard(), "cell.enter list.enter cell.exit list.exit");
}

// The player answers a phone call. Nobody reports what is released meanwhile.
TEST_F(PointerEvents, AreCancelledByAPause) {
    Hear(cell, kTaps);
    Input::FeedTouch(0, TouchPhase::Began, middle);
    Input::FeedKey(Key::W, true);
    Step();
    // Fed without a step, so this end is still waiting when the pause comes. The pause must drop
    // it: the press ends as cancelled, not with a click.
    Input::FeedTouch(0, TouchPhase::Ended, middle);
    SetPaused(true);
    SetPaused(false);
    Tap(middle);
    EXPECT_EQ(Heard(), "cell.down cell.up! cell.down cell.up cell.click");
    // The release of W is never fed, so the pause has to let go of the key.
    EXPECT_FALSE(Input::Held(Key::W));
}

TEST_F(PointerEvents, FingersPressIndependently) {
    SceneObject* other = Element("other", root, {50, 50}, {-200, 0});
    Hear(cell, kTaps);
    Hear(other, kTaps);
    Touch(TouchPhase::Began, middle, 1);
    Touch(TouchPhase::Began, {100, 250}, 2);
    Touch(TouchPhase::Ended, middle, 1);
    Touch(TouchPhase::Ended, {100, 250}, 2);
    // Each finger has its own press: lifting finger 1 clicks the cell and leaves the press of
    // finger 2 as it is.
    EXPECT_EQ(Heard(), "cell.down other.down cell.up cell.click other.up other.click");
}

TEST_F(PointerEvents, AKeyPressesTheFrontElementThatIsntCovered) {
    const auto add = [&](const char* name, Vec2 at) {
        SceneObject* object = Element(name, root, {60, 30}, at);
        Hear(object, kTaps);
        object->Add<Shortcut>()->SetName("Enter");
        return object;
    };
    // Presses and releases Enter with a step for each and returns what was heard. The record must
    // be empty before the call, because the check inside uses it to tell whether an element has
    // answered.
    const auto press = [&](TouchPhase end = TouchPhase::Ended) {
        for (const TouchPhase phase : {TouchPhase::Began, end}) {
            Input::FeedKey(Key::Enter, phase);
            Step();
            // The key counts as used just in the frame where it goes down, and just if it has
            // pressed an element.
            EXPECT_EQ(Presses(Key::Enter), phase == TouchPhase::Began && !heard.empty());
        }
        return Heard();
    };
    EXPECT_EQ(press(), "");
    add("back", {-150, 50});
    SceneObject* front = add("front", {150, 50});
    // Its centre is at x = 500 + 2 * 300 = 1100 on a screen 1000 wide. As the last one added it
    // would be in front, but it can't be seen and must be passed over.
    add("beside the screen", {300, 50});
    EXPECT_EQ(press(), "front.down front.up front.click");
    EXPECT_EQ(press(TouchPhase::Canceled), "front.down front.up!");  // the page has lost the focus
    // Lies over "front" and is larger, so the key goes to the next element that is free.
    Element("notice", root, {100, 60}, {150, 50});
    EXPECT_EQ(press(), "back.down back.up back.click");
    Element("shade", root, {1000, 1000});
    EXPECT_EQ(press(), "");
    // Beyond the number of siblings, which puts the element last and so in front of the notice and
    // the shade.
    front->node()->SetSiblingIndex(99);

    // The panel of a button may still pop up.
    root->node()->Child("shade")->Owner()->SetActive(false);
    Input::FeedKey(Key::Enter, true);
    Step();
    // The element moves away between down and up. A key has no position, so it still clicks.
    front->node()->AsRect()->SetAnchoredPosition({0, -80});
    Input::FeedKey(Key::Enter, false);
    Step();
    EXPECT_EQ(Heard(), "front.down front.up front.click");

    // A held key presses nothing else when its button disappears.
    Input::FeedKey(Key::Enter, true);
    Step();
    // "back" is free and has the same shortcut, so it would go down now if a held key looked for a
    // new target.
    front->SetActive(false);
    Step();
    Input::FeedKey(Key::Enter, false);
    Step();
    EXPECT_EQ(Heard(), "front.down front.up!");

    EXPECT_THROW(front->Get<Shortcut>()->SetName("Esc"), std::exception);
    SceneObject* silent = Element("silent", root, {60, 30});
    silent->Add<Shortcut>();
    // A shortcut that never got a name has no key. Its copy must not have one either, and copying
    // must not fail on the missing name.
    EXPECT_EQ(Instantiate(silent)->Get<Shortcut>()->key(), std::nullopt);
}

TEST(Keys, OfLettersAndDigitsHaveNames) {
    EXPECT_EQ(KeyNamed("KeyW"), Key::W);
    EXPECT_EQ(KeyNamed("KeyB"), Key('B'));
    EXPECT_EQ(KeyNamed("Digit0"), Key('0'));
    // Covers the prefix alone, a missing prefix, the wrong kind of character, a small letter and
    // one character too many.
    for (const char* name : {"", "W", "Key", "Key1", "Keyw", "KeyWW", "DigitA", "Digit10"})
        EXPECT_EQ(KeyNamed(name), std::nullopt) << name;
}

TEST_F(PointerEvents, AnErrorInOneTargetDoesntAffectOthers) {
    Hear(cell, kTaps)->act = [](P, const PointerEvent&) { throw std::runtime_error("broken"); };
    Hear(cell, {P::Click});
    // One error for each of down, up and click. The second hearer on the same object still gets
    // its click, so that event is recorded twice.
    ExpectErrors(3);
    Tap(middle);
    EXPECT_EQ(Heard(), "cell.down cell.up cell.click cell.click");
}

TEST_F(PointerEvents, TargetsMayDestroyThemselves) {
    Hear(cell, kTaps)->act = [&](P phase, const PointerEvent&) {
        // Destroys the cell as well, while its own down event is being handled. It still gets the
        // cancelled up that belongs to the down.
        if (phase == P::Down) DestroyNow(list);
    };
    Tap(middle);
    EXPECT_EQ(Heard(), "cell.down cell.up!");
}

TEST_F(PointerEvents, AnElementDestroyedOnEnterIsNotPressed) {
    Hear(list, kTaps);
    Hear(cell, {P::Enter, P::Down})->act = [&](P, const PointerEvent&) { DestroyNow(cell); };
    Tap(middle);
    // The enter comes before the press in the same frame. The target must be looked up again after
    // it, and then the list is what is left under the finger.
    EXPECT_EQ(Heard(), "cell.enter list.down list.up list.click");
}

struct Unsure : Image {
    bool TakesHit(Vec2, const Camera*) const override { throw std::runtime_error("no outline"); }
};

TEST_F(PointerEvents, AGraphicCountsAsHitWhenItsHitTestThrows) {
    SceneObject* odd = NewObject("odd", std::make_unique<RectNode>(), cell->node());
    odd->Add<Unsure>();
    Hear(odd, kTaps);
    Touch(TouchPhase::Began, middle);
    EXPECT_EQ(Heard(), "odd.down");
    ExpectErrors(1);
}

// Checks that every press, drag and hover that begins also ends, whatever happens to the elements in between.
struct Keeper : Component, PointerTarget {
    // Runs inside the events of all keepers, which lets the random test change the tree while
    // events are being sent.
    static inline std::function<void()> act;
    bool over = false, pressed = false, dragged = false;
    bool Takes(PointerPhase) const override { return true; }
    void OnPointer(PointerPhase phase, const PointerEvent&) override {
        // Fails if the state already has the new value, so it finds a second begin as well as an
        // end without a begin.
        auto turn = [](bool& state, bool on) { EXPECT_NE(std::exchange(state, on), on); };
        if (phase == P::Enter || phase == P::Exit) turn(over, phase == P::Enter);
        if (phase == P::Down || phase == P::Up) turn(pressed, phase == P::Down);
        if (phase == P::DragBegin || phase == P::DragEnd) turn(dragged, phase == P::DragBegin);
        EXPECT_TRUE(dragged || phase != P::Drag);
        // Must come after the states are updated: act may switch off this very keeper, which sends
        // it further events and OnDeactivate.
        if (act) act();
    }
    // The cancelled ends must have arrived before the component is deactivated.
    void OnDeactivate() override { EXPECT_FALSE(over || pressed || dragged); }
};

TEST_F(PointerEvents, EveryPressDragAndHoverEnds) {
    // The fixed seed makes a failing run repeatable.
    std::mt19937 dice(1);
    auto roll = [&](std::size_t sides) { return dice() % sides; };
    std::vector<Ref<SceneObject>> objects;
    auto any = [&]() -> SceneObject* {
        // Forgets the objects that have been destroyed since the last call. With none left, root
        // stands in.
        std::erase_if(objects, [](auto& object) { return !object; });
        return objects.empty() ? root : objects[roll(objects.size())].Get();
    };
    auto change = [&] {
        SceneObject* object = any();
        if (objects.size() < 6) {
            objects.emplace_back(Element("x", object, {100, 100}, {float(roll(80)), float(roll(80))}));
            // roll(2) is drawn again for each comparison: the first pass always runs, the second
            // half of the time and a third never. So an object gets one or two keepers.
            for (std::size_t i = 0; i <= roll(2); ++i) objects.back()->Add<Keeper>();
            return;
        }
        switch (roll(8)) {
            case 0:
                return DestroyNow(object);
            case 1:
                return DestroyNow(object->Get<Keeper>());
            case 2:
                return object->SetActive(!object->ActiveSelf());
            case 3:
                if (auto* keeper = object->Get<Keeper>()) keeper->SetEnabled(!keeper->enabled());
                return;
            case 4:
                // A node can't move below one of its own descendants, so such a draw changes
                // nothing.
                if (SceneObject* parent = any(); !parent->node()->IsBelow(object->node()))
                    object->node()->SetParent(parent->node(), false);
                return;
            case 5:
                return root->Get<Raycaster>()->SetEnabled(!root->Get<Raycaster>()->enabled());
            case 6:
                return Destroy(object);
            case 7:
                return LetGo(*object);
        }
    };
    int inside = 0;  // changes that callbacks may still make in this round
    Keeper::act = [&] {
        // Counted down before the change, because the change can send events that call act again.
        // This limits the nesting to three changes per round.
        if (inside > 0 && roll(3) == 0) --inside, change();
    };
    bool down = false;
    for (int i = 0; i < 10000 && !HasFailure(); ++i) {
        inside = 3;
        SCOPED_TRACE(i);
        const Vec2 at = middle + Vec2(float(roll(120)), float(roll(120)));
        // The pause has dropped the finger, so the next touch must be a new Began.
        if (roll(50) == 0) SetPaused(true), SetPaused(false), down = false;
        if (roll(3) == 0)
            change();
        else if (!down)
            Touch(TouchPhase::Began, at), down = true;
        else if (roll(3))
            Touch(TouchPhase::Moved, at);
        else  // the finger may be down again before the next frame
            Input::FeedTouch(0, roll(4) ? TouchPhase::Ended : TouchPhase::Canceled, at), down = false;
    }
    // act refers to local variables of this test, and it would go on changing the tree during the
    // final checks.
    Keeper::act = nullptr;
    ClearLog([](const LogEntry& entry) { return entry.text.find("can't be moved") != entry.text.npos; });
    // Lifts a finger that may still be down. After this no keeper may have an open press, drag or
    // hover.
    Touch(TouchPhase::Ended, middle);
    Step();
    EachComponent([](Component& c) {
        auto* keeper = dynamic_cast<Keeper*>(&c);
        EXPECT_FALSE(keeper && (keeper->over || keeper->pressed || keeper->dragged));
        return true;
    });
}

}  // namespace
