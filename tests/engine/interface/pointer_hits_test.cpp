#include "engine/interface/pointer_hits.h"

#include "engine/interface/stage.h"

using namespace engine;

namespace {

// "back" fills the canvas; "panel" with its "button" lies in the middle.
struct PointerHits : Stage {
    void SetUp() override {
        Stage::SetUp();
        back = Element("back", root, {500, 250});
        panel = Element("panel", root, {100, 100});
        button = Element("button", panel, {20, 20});
    }
    static std::string NamesAt(Vec2 screen) {
        std::string names;
        for (auto& object : HitsAt(screen)) names += (names.empty() ? "" : " ") + object->name;
        return names;
    }

    SceneObject *back, *panel, *button;
};

TEST_F(PointerHits, RectanglesAreMeasuredOnTheScreen) {
    struct Case {
        Vec2 screen;
        const char* names;
    };
    for (bool orthographic : {false, true}) {
        camera->orthographic = orthographic;
        for (auto [screen, names] : {Case{{500, 250}, "button panel back"}, Case{{519, 250}, "button panel back"},
                                     Case{{521, 250}, "panel back"}, Case{{500, 349}, "panel back"},
                                     Case{{500, 351}, "back"}, Case{{1, 1}, "back"}, Case{{1001, 250}, ""}})
            EXPECT_EQ(NamesAt(screen), names) << screen.x << ", " << screen.y;
    }
    panel->node()->SetLocalPosition({100, 0, 0});
    panel->node()->SetLocalScale(Vec3(0.5f));
    EXPECT_EQ(NamesAt({709, 250}), "button panel back");
    EXPECT_EQ(NamesAt({711, 250}), "panel back");
}

TEST_F(PointerHits, OnlyWhatIsShownAndOpenToPointersIsHit) {
    struct Case {
        const char* what;
        const char* names;
        std::function<void()> change;
    };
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
             own->overrideSorting = true;
             own->sortingOrder = 1;
         }},
        {"order of the parent", "button panel back",
         [&] {
             back->Add<Raycaster>();
             back->Add<Canvas>()->sortingOrder = 1;
         }},
    };
    camera->cullingMask = LayerMask({"UI"});
    for (const Case& c : cases) {
        c.change();
        EXPECT_EQ(NamesAt({500, 250}), c.names) << c.what;
        TearDown();
        SetUp();
        camera->cullingMask = LayerMask({"UI"});
    }
}

TEST_F(PointerHits, FingersAndPointerAreAskedApart) {
    back->SetActive(false);
    Input::FeedTouch(3, TouchPhase::Began, {10, 10});
    Input::FeedTouch(5, TouchPhase::Began, {500, 250});
    Step();
    EXPECT_FALSE(OverUi());  // follows the first finger
    EXPECT_FALSE(OverUi(3));
    EXPECT_TRUE(OverUi(5));
    EXPECT_FALSE(OverUi(0));
    Input::FeedPointer({500, 250});
    Step();
    EXPECT_TRUE(OverUi());
}

}  // namespace
