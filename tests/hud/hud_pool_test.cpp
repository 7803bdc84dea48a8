/*
 * Checks that a HudPool stays usable when a popup shows the next one while it is being recycled,
 * and that RecycleAll then ends instead of running on.
 */
#include "hud/hud_pool.h"

#include <functional>

#include "hud_world.h"

namespace {

struct Popup : HudElement {
    static constexpr bool kTemplatesLackIt = true;
    void OnDeactivate() override {
        if (end) end();
    }
    std::function<void()> end;
};

using HudPools = WithHud<Actors>;

// The script of a popup may show the next one when the popup ends.
TEST_F(HudPools, ElementsMayShowTheNextOneWhenTheyEnd) {
    ShipFile("ui/popup.sceneobject", R"({"rect": {}, "children": [{"name": "Text", "rect": {}}]})");
    engine::Node* root = engine::NewObject("root")->node();
    HudPool<Popup> popups("ui/popup");
    std::function<void()> show = [&] { popups.Take(root)->end = show; };
    show();
    for (int i = 0; i < 3; ++i) {
        popups.Recycle(popups.Shown()[0].Get());
        ASSERT_EQ(popups.Shown().size(), 1u);
        EXPECT_TRUE(popups.Shown()[0]->node()->Child("Text"));
    }
    popups.RecycleAll();
    EXPECT_EQ(popups.Shown().size(), 1u);
    // Without this the popup could still call `show`, a local that is gone when the world is torn
    // down.
    popups.Shown()[0]->end = nullptr;
}

}  // namespace
