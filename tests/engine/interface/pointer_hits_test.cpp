/*
 * Checks which elements are found at a point of the screen, and in which order from front to back.
 * Fixed cases cover visibility, sorting, groups and lists. Two random tests compare the hits with
 * a second source: the geometry of a turned rectangle, and the same query after the raycasters
 * have collected their elements anew. The last test asks whether a finger or the pointer is over
 * an element.
 */
#include "engine/interface/pointer_hits.h"

#include "engine/interface/stage.h"

using namespace engine;

namespace {

// "back" fills the canvas; "panel" with its "button" lies in the middle.
struct PointerHits : Stage {
    void SetUp() override {
        Stage::SetUp();
        // One unit is two pixels, so this covers the whole screen of 1000 by 500. The panel
        // reaches from x = 400 to 600 and the button from 480 to 520.
        back = Element("back", root, {500, 250});
        panel = Element("panel", root, {100, 100});
        button = Element("button", panel, {20, 20});
    }
    static std::string NamesAt(Vec2 screen) {
        std::string names;
        // The names are in the order of the hits, front first, with a space in between. The random
        // test takes the text up to the first space as the top hit.
        for (auto& object : HitsAt(screen)) names += (names.empty() ? "" : " ") + object->name;
        return names;
    }

    // Makes the panel a small list beside the middle; its button stays there.
    void ScrollOut() const {
        // The panel now covers x = 380 to 420. The button's offset of 50 cancels the panel's -50,
        // so it stays at 500, outside of the viewport.
        panel->node()->AsRect()->SetSize({20, 20});
        panel->node()->AsRect()->SetAnchoredPosition({-50, 0});
        button->node()->AsRect()->SetAnchoredPosition({50, 0});
        panel->Add<ScrollView>()->viewport = panel->node()->AsRect();
    }

    SceneObject *back, *panel, *button;
};

TEST_F(PointerHits, FindTheElementsAtAPointOfTheScreen) {
    struct Case {
        Vec2 screen;
        const char* names;
    };
    // Elements must be found at the same pixels with both projections.
    for (bool orthographic : {false, true}) {
        camera->orthographic = orthographic;
        // The points lie on either side of an edge: the button's at x = 520, the panel's at y =
        // 350 and the screen's at x = 1000.
        for (auto [screen, names] : {Case{{500, 250}, "button panel back"}, Case{{519, 250}, "button panel back"},
                                     Case{{521, 250}, "panel back"}, Case{{500, 349}, "panel back"},
                                     Case{{500, 351}, "back"}, Case{{1, 1}, "back"}, Case{{1001, 250}, ""}})
            EXPECT_EQ(NamesAt(screen), names) << screen.x << ", " << screen.y;
    }
    panel->node()->SetLocalPosition({100, 0, 0});
    panel->node()->SetLocalScale(Vec3(0.5f));
    // The panel's centre is now at 500 + 2 * 100 = 700. At half size the button reaches 10 pixels
    // to each side, so its edge is at 710.
    EXPECT_EQ(NamesAt({709, 250}), "button panel back");
    EXPECT_EQ(NamesAt({711, 250}), "panel back");
}

TEST_F(PointerHits, ExcludeElementsThatAreHiddenOrLetPointersThrough) {
    struct Case {
        const char* what;
        const char* names;
        std::function<void()> change;
    };
    // Each case makes one change to a fresh scene and gives the names expected in the middle,
    // front first. Without a change that would be "button panel back".
    const Case cases[] = {
        {"disabled", "button back", [&] { panel->Get<Image>()->SetEnabled(false); }},
        {"no target", "button back", [&] { panel->Get<Image>()->raycastTarget = false; }},
        {"inactive", "back", [&] { panel->SetActive(false); }},
        {"hidden by scale", "back", [&] { panel->node()->SetLocalScale(Vec3(0)); }},
        {"hidden by depth", "back",
         [&] {
             panel->node()->SetLocalPosition({0, 0, -100000});
         }},
        {"layer", "button back", [&] { panel->layer = LayerOf("outui"); }},
        {"group", "back", [&] { panel->Add<CanvasGroup>()->blocksRaycasts = false; }},
        {"raycaster", "", [&] { root->Get<Raycaster>()->SetEnabled(false); }},
        {"camera", "", [&] { camera->SetEnabled(false); }},
        {"canvas without raycaster", "back", [&] { panel->Add<Canvas>(); }},
        {"later in the tree", "back button panel", [&] { back->node()->SetSiblingIndex(1); }},
        {"own order", "back button panel",
         [&] {
             back->Add<Raycaster>();
             auto* own = back->Add<Canvas>();
             // Without this the sorting order has no effect, as the last case shows.
             own->overrideSorting = true;
             own->sortingOrder = 1;
         }},
        {"group around another canvas", "back",
         [&] {
             panel->Add<CanvasGroup>()->blocksRaycasts = false;
             button->Add<Canvas>();
             // The button has a canvas and a raycaster of its own, but the group on the panel
             // above still lets pointers through.
             button->Add<Raycaster>();
         }},
        {"group around another group", "",
         [&] {
             root->Add<CanvasGroup>()->blocksRaycasts = false;
             // The inner group blocks by default, but that doesn't undo the setting of the one
             // around it.
             panel->Add<CanvasGroup>();
             button->Add<Canvas>();
             button->Add<Raycaster>();
         }},
        {"outside of its list", "back", [&] { ScrollOut(); }},
        {"outside of its list, on a canvas of its own", "back",
         [&] {
             ScrollOut();
             // A canvas of its own doesn't free the button from the viewport of the list around
             // it.
             button->Add<Canvas>();
             button->Add<Raycaster>();
         }},
        {"outside of the list around its row, on a canvas of its own", "back",
         [&] {
             ScrollOut();
             // Puts a level between the list and the button, so looking at the direct parent isn't
             // enough to find the viewport.
             button->node()->SetParent(Element("row", panel, {20, 20})->node());
             button->Add<Canvas>();
             button->Add<Raycaster>();
         }},
        {"no longer on the canvas", "back",
         [&] {
             // This query makes the raycaster collect its elements while the panel is still there.
             // The next one must not find them any more.
             EXPECT_EQ(NamesAt({500, 250}), "button panel back");
             panel->node()->SetParent(nullptr);
         }},
        {"order of a former parent", "button back panel",
         [&] {
             for (SceneObject* object : {panel, button}) object->Add<Canvas>(), object->Add<Raycaster>();
             panel->Get<Canvas>()->overrideSorting = true;
             panel->Get<Canvas>()->sortingOrder = -1;
             // The button's canvas takes over the order -1 of the panel's, so both are behind
             // "back". Asking here also means that the order has been worked out once before the
             // parent changes.
             EXPECT_EQ(NamesAt({500, 250}), "back button panel");
             button->node()->SetParent(back->node());
         }},
        {"part of a list, beside the entries", "button panel back",
         [&] {
             // The viewport is a child of the panel and covers x = 560 to 600. The button lies
             // outside of it, but isn't one of its entries, so it isn't cut off.
             panel->Add<ScrollView>()->viewport = Element("entries", panel, {20, 20}, {40, 0})->node()->AsRect();
             button->Add<Canvas>();
             button->Add<Raycaster>();
         }},
        {"order of the parent", "button panel back",
         [&] {
             back->Add<Raycaster>();
             // overrideSorting stays off, so "back" keeps its place in the tree behind the panel.
             back->Add<Canvas>()->sortingOrder = 1;
         }},
    };
    // Needed for the case "layer", where the panel moves to a layer that the camera doesn't draw.
    camera->cullingMask = LayerMask({"UI"});
    for (const Case& c : cases) {
        c.change();
        EXPECT_EQ(NamesAt({500, 250}), c.names) << c.what;
        TearDown();
        SetUp();
        // SetUp has built a new camera, so the mask must be set again.
        camera->cullingMask = LayerMask({"UI"});
    }
}

TEST_F(PointerHits, TurnedAndDistantElementsAreHitWhereTheyAreSeen) {
    int hits = 0;
    RectNode* rect = panel->node()->AsRect();
    for (int round = 0; round < 600; ++round) {
        camera->orthographic = round % 2;
        Step();
        rect->SetSizeDelta({Random::Float(50, 300), Random::Float(50, 300)});
        rect->SetAnchoredPosition3D({Random::Float(-100, 100), Random::Float(-60, 60), Random::Float(-300, 300)});
        rect->SetLocalEulerAngles({Random::Float(0, 360), Random::Float(0, 360), Random::Float(0, 360)});
        const Vec2 at(Random::Float(0, 1000), Random::Float(0, 500));
        const auto seen = rect->LocalPoint(at, *camera);
        // Turns the point into fractions of the size, with 0 and 1 at the edges: 50 units right of
        // the centre of a panel 200 wide gives 50 / 200 + 0.5 = 0.75. If there is no such point,
        // -1 counts as outside.
        const Vec2 inside = seen ? *seen / rect->size() + 0.5f : Vec2(-1);
        const bool expected = inside.x > 0 && inside.y > 0 && inside.x < 1 && inside.y < 1;
        const float edge =
            std::min({std::abs(inside.x), std::abs(inside.y), std::abs(inside.x - 1), std::abs(inside.y - 1)});
        if (edge < 0.01f) continue;  // too close to the edge for an exact result
        ASSERT_EQ(NamesAt(at).find("panel") != std::string::npos, expected) << "in round " << round;
        hits += expected;
    }
    // Without enough real hits, the comparisons above would mostly agree on misses and prove
    // little.
    EXPECT_GT(hits, 50);
}

// After any change, the cached elements must give the same hits as new ones. Raycasters collect their elements
// again when they are switched off and on.
TEST_F(PointerHits, AreCorrectAfterEveryChange) {
    std::vector<SceneObject*> all{root, back, panel, button};
    for (int i = 0; i < 12; ++i) {
        // The result is used as an index, so the upper bound of Random::Int must be exclusive.
        SceneObject* parent = all[std::size_t(Random::Int(0, int(all.size())))];
        // Puts a node without a rectangle between some elements and their parents. One of the
        // changes moves these nodes, which must move the elements below them too.
        if (i % 4 == 3) parent = NewObject("plain", parent->node());
        all.push_back(Element(("e" + std::to_string(i)).c_str(), parent, {120, 90}));
        if (i % 3 == 0) all.back()->Add<Canvas>(), all.back()->Add<Raycaster>();
        if (i % 5 == 1) all.back()->Add<CanvasGroup>();
        if (i % 5 == 2) all.back()->Add<ScrollView>()->viewport = all.back()->node()->AsRect();
    }
    SceneObject* second = NewObject("second", std::make_unique<RectNode>());
    second->Add<Canvas>()->SetCamera(camera);
    second->Add<Raycaster>();
    all.push_back(second);
    // Lies above both canvases and has a group, so changes outside of a canvas must reach the
    // elements in it as well.
    SceneObject* above = NewObject("above", std::make_unique<RectNode>());
    above->Add<CanvasGroup>();
    for (SceneObject* canvas : {root, second}) canvas->node()->SetParent(above->node(), false);
    all.push_back(above);
    const auto any = [&]() -> SceneObject& { return *all[std::size_t(Random::Int(0, int(all.size())))]; };
    // Accepts null, so a change can be tried on an object that lacks the component.
    const auto flip = [](auto* component) {
        if (component) component->SetEnabled(!component->enabled());
    };
    const std::function<void(SceneObject&)> changes[] = {
        [](SceneObject& o) {
            o.node()->AsRect()->SetAnchoredPosition({Random::Float(-90, 90), 0});
        },
        [](SceneObject& o) {
            o.node()->AsRect()->SetSizeDelta({Random::Float(0, 200), 60});
        },
        [](SceneObject& o) {
            o.node()->AsRect()->SetAnchorMax({Random::Float(0.5f, 1), 0.5f});
        },
        [](SceneObject& o) { o.node()->SetLocalScale(Vec3(Random::Float(0, 1.5f))); },
        [](SceneObject& o) {
            o.node()->SetLocalEulerAngles({0, 0, Random::Float(0, 90)});
        },
        [](SceneObject& o) { o.node()->SetSiblingIndex(Random::Int(0, 4)); },
        [](SceneObject& o) { o.SetActive(!o.ActiveSelf()); },
        [&](SceneObject& o) { flip(o.Get<Image>()); },
        [&](SceneObject& o) { flip(o.Get<Canvas>()); },
        [&](SceneObject& o) { flip(o.Get<CanvasGroup>()); },
        [&](SceneObject& o) { flip(o.Get<ScrollView>()); },
        [](SceneObject& o) {
            auto* sorted = o.Get<Canvas>();
            if (!sorted) return;
            sorted->overrideSorting = Random::Int(0, 2);
            sorted->sortingOrder = Random::Int(0, 3);
        },
        [](SceneObject& o) {
            if (auto* group = o.Get<CanvasGroup>()) group->blocksRaycasts = !group->blocksRaycasts;
        },
        [](SceneObject& o) {
            if (Node* plain = o.node()->Child("plain")) plain->SetLocalPosition({Random::Float(-50, 50), 0, 0});
        },
        [&](SceneObject& o) {
            Node* parent = any().node();
            // "above" has no parent and stays where it is, and a node is never put below its own
            // descendants.
            if (o.node()->Parent() && !parent->IsBelow(o.node())) o.node()->SetParent(parent, false);
        },
    };
    int hits = 0;
    for (int round = 0; round < 3000; ++round) {
        changes[Random::Int(0, int(std::size(changes)))](any());
        // Switched-off objects and tiny scales would pile up until hardly anything could be hit,
        // so they are reset every 50 rounds.
        if (round % 50 == 0)
            for (SceneObject* o : all) o->SetActive(true), o->node()->SetLocalScale(Vec3(1));
        const Vec2 at(Random::Float(300, 700), Random::Float(150, 350));
        // Must be asked before the raycasters are switched, since that is what discards the
        // remembered elements.
        const std::string remembered = NamesAt(at);
        for (SceneObject* o : all)
            if (auto* raycaster = o->Get<Raycaster>()) flip(raycaster), flip(raycaster);
        ASSERT_EQ(remembered, NamesAt(at)) << "in round " << round;
        const PointerHit top = TopHitAt(at);
        // The single top hit must be the first of the full list. With no hits both sides are
        // empty.
        ASSERT_EQ(top.object ? top.object->name : "", remembered.substr(0, remembered.find(' ')));
        hits += !remembered.empty();
    }
    EXPECT_GT(hits, 200);
}

TEST_F(PointerHits, TestFingersAndThePointerSeparately) {
    // It covers the whole screen, so with it every finger would be over an element.
    back->SetActive(false);
    Input::FeedTouch(3, TouchPhase::Began, {10, 10});
    Input::FeedTouch(5, TouchPhase::Began, {500, 250});
    Step();
    EXPECT_FALSE(OverUi());  // without a finger's number it tests the pointer, which follows the first finger
    EXPECT_FALSE(OverUi(3));
    EXPECT_TRUE(OverUi(5));
    // No finger 0 is down.
    EXPECT_FALSE(OverUi(0));
    Input::FeedTouch(5, TouchPhase::Ended, {500, 250});
    // Both events show in the same frame, so finger 5 has an ended touch on the button and a new
    // one in the corner. The new one must count.
    Input::FeedTouch(5, TouchPhase::Began, {10, 10});
    Step();
    EXPECT_FALSE(OverUi(5));
    Input::FeedPointer({500, 250});
    Step();
    EXPECT_TRUE(OverUi());
}

}  // namespace
