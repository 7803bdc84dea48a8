/*
 * Checks curves that run through keys of time, value and two tangents. At() interpolates between
 * neighbouring keys, and the wrap mode decides what happens outside them. Smooth() derives
 * tangents from the slopes beside a key.
 */
#include "engine/show/curve.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

namespace engine {
namespace {

TEST(Curve, InterpolatesBetweenItsKeys) {
    EXPECT_EQ(Curve().At(3), 0);
    Curve flat;
    flat.Add(4, 30);
    flat.Add(2, 10);  // keys may come in any order
    // Between flat tangents, 2.5 is a quarter of the way: 3/16 - 2/64 = 0.15625, and 10 + 20 *
    // 0.15625 = 13.125.
    struct {
        float time, value;
    } cases[] = {{-1, 10}, {2, 10}, {2.5f, 13.125f}, {3, 20}, {4, 30}, {99, 30}};
    for (auto c : cases) EXPECT_FLOAT_EQ(flat.At(c.time), c.value) << c.time;
    EXPECT_EQ(flat.LastTime(), 4);

    // Tangents are slopes: two seconds of slope 5 make a straight line from 0 to 10.
    Curve line({{0, 0, 5, 5}, {2, 10, 5, 5}});
    for (float t = 0; t <= 2; t += 0.25f) EXPECT_NEAR(line.At(t), 5 * t, 1e-5);

    float inf = std::numeric_limits<float>::infinity();
    // An infinite tangent holds the value until the next key.
    Curve step({{0, 1, 0, inf}, {1, 2, 0, 0}});
    EXPECT_EQ(step.At(0.99f), 1);
    EXPECT_EQ(step.At(1), 2);
    Curve jump({{0, 0}, {1, 1}, {1, 5}, {2, 5}});  // two keys at one time
    EXPECT_LT(jump.At(0.999f), 1.1f);
    EXPECT_EQ(jump.At(1), 5);
}

TEST(Curve, WrapsOutsideItsKeys) {
    Curve c({{1, 0, 1, 1}, {3, 2, 1, 1}});
    c.wrap = CurveWrap::Loop;
    // The keys span 1 to 3, so 3.5 repeats 1.5; PingPong runs backwards there and gives 2.5.
    EXPECT_NEAR(c.At(3.5f), 0.5f, 1e-5);
    EXPECT_NEAR(c.At(0.5f), 1.5f, 1e-5);
    c.wrap = CurveWrap::PingPong;
    EXPECT_NEAR(c.At(3.5f), 1.5f, 1e-5);
    EXPECT_NEAR(c.At(5.5f), 0.5f, 1e-5);
    EXPECT_NEAR(c.At(0.5f), 0.5f, 1e-5);
    EXPECT_EQ(Curve({{1, 7}}, CurveWrap::Loop).At(5), 7);
}

TEST(Curve, SmoothingTakesTheSlopesOfTheNeighbours) {
    Curve c({{0, 0}, {1, 4}, {3, 8}});
    // The slopes beside this key are 4 and 2: 4 * 0.75 + 2 * 0.25 = 3.5.
    c.Smooth(1, 0.25f);
    EXPECT_FLOAT_EQ(c.Keys()[1].inTangent, 3.5f);
    EXPECT_FLOAT_EQ(c.Keys()[1].outTangent, 3.5f);
    c.Smooth(0, 0.5f);
    EXPECT_FLOAT_EQ(c.Keys()[0].outTangent, 4);
    // There is no key 3; the call must do no harm.
    c.Smooth(3, 0.5f);
    Curve line({{0, 0}, {2, 4}});
    line.Smooth(1, 0.5f);
    EXPECT_FLOAT_EQ(line.Keys()[1].inTangent, 2);
}

TEST(Curve, IgnoresKeysWithoutATime) {
    const float none = std::nanf("");
    Curve c({{none, 1}, {2, 5}, {none, 3}, {1, 4}});
    c.Add(none, 9);
    // NaN can't be ordered among the other times.
    EXPECT_EQ(c.Keys().size(), 2u);
    EXPECT_EQ(c.At(1), 4);
    EXPECT_EQ(c.At(none), 4);
}

}  // namespace
}  // namespace engine
