#include "engine/interface/input.h"
#include "engine/screen/page_input.h"
#include "engine/screen/shown.h"

using namespace engine;

namespace {

// Weak devices draw the scene with fewer pixels. Texts stay sharp, and touches reach what they touch.
TEST_F(Shown, ALowerResolutionChangesNeitherPlacesNorTouches) {
    Element("button", root, {100, 50}, {20, 30});
    const auto full = Frame().elements.at(0).matrix;
    Device().SetScreenSize(750, 375);
    const auto low = Frame().elements.at(0).matrix;
    for (std::size_t i = 0; i < full.size(); ++i) EXPECT_NEAR(low[i], full[i], 1e-3f) << i;

    ApplyPageInput(1, R"({"size": [1000, 500]})");  // sent with each touch
    EXPECT_EQ(Device().screenWidth, 750);
    ApplyPageInput(1, R"({"touch": [0, "down", 100, 400]})");
    Step();
    EXPECT_EQ(Input::Touches().at(0).position, Vec2(75, 75));
    ApplyPageInput(1, R"({"size": [600, 400]})");
    EXPECT_EQ(Device().screenWidth, 450);
    EXPECT_EQ(Device().screenHeight, 300);
    ApplyPageInput(1, "");
}

}  // namespace
