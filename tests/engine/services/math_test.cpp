/*
 * Checks the vector, rotation, interpolation and random functions, above all at their edges:
 * overflow, NaN, zero vectors, opposite directions and steps beyond the target. Angles are in
 * degrees, and rotations are compared mostly through the vectors they turn, with `Near` allowing
 * for rounding. The random generator is shared state, so its test locks it to a seed and unlocks
 * it at the end.
 */
#include "engine/services/math.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <set>

namespace engine {
namespace {

::testing::AssertionResult Near(Vec3 a, Vec3 b, float error = 1e-5f) {
    // A NaN makes this comparison false, so it counts as a failure.
    if (Distance(a, b) <= error) return ::testing::AssertionSuccess();
    return ::testing::AssertionFailure()
           << "(" << a.x << ", " << a.y << ", " << a.z << ") is not (" << b.x << ", " << b.y << ", " << b.z << ")";
}

TEST(Math, ConversionsToIntegersStayInRange) {
    constexpr double kInf = std::numeric_limits<double>::infinity();
    struct {
        double v;
        std::int32_t i;
        std::int64_t l;
        std::int32_t even;
    } cases[] = {
        {1.9, 1, 1, 2},
        {-1.9, -1, -1, -2},
        {2.5, 2, 2, 2},
        {3.5, 3, 3, 4},
        {-0.5, 0, 0, 0},
        {3e9, INT32_MAX, 3000000000, INT32_MAX},
        {-3e9, INT32_MIN, -3000000000, INT32_MIN},
        {1e30, INT32_MAX, INT64_MAX, INT32_MAX},
        {9223372036854775808.0, INT32_MAX, INT64_MAX, INT32_MAX},
        {-kInf, INT32_MIN, INT64_MIN, INT32_MIN},
        {std::nan(""), 0, 0, 0},
    };
    // Values out of range stop at the nearest limit and NaN becomes 0, where a plain cast would be
    // undefined. 9223372036854775808.0 is 2^63, just one above `INT64_MAX`. Halves go to the even
    // neighbour: 2.5 gives 2, but 3.5 gives 4.
    for (const auto& c : cases) {
        EXPECT_EQ(TruncToInt(c.v), c.i) << c.v;
        EXPECT_EQ(TruncToInt64(c.v), c.l) << c.v;
        EXPECT_EQ(RoundHalfEven(c.v), c.even) << c.v;
    }
}

TEST(Math, YawTurnsFromForwardToRightAndPitchLooksDown) {
    EXPECT_TRUE(Near(FromEuler({0, 90, 0}) * kForward, kRight));
    // Sine and cosine of 30 degrees are 0.5 and the root of 0.75. The same numbers serve for
    // pitch, where a positive angle lowers y.
    EXPECT_TRUE(Near(FromEuler({0, 30, 0}) * kForward, {0.5f, 0, std::sqrt(0.75f)}));
    EXPECT_TRUE(Near(FromEuler({30, 0, 0}) * kForward, {0, -0.5f, std::sqrt(0.75f)}));
    // The order is roll, pitch, yaw.
    EXPECT_TRUE(Near(FromEuler({90, 90, 90}) * kRight, FromEuler({0, 90, 0}) * (FromEuler({90, 0, 0}) * kUp)));
}

TEST(Math, EulerAnglesReadBackBetween0And360Degrees) {
    for (Vec3 angles :
         {Vec3{10, 200, 350}, {350, 0, 0}, {0, 270, 0}, {0, 359.5f, 0}, {45, 45, 45}, {89.9f, 10, 20}})
        EXPECT_TRUE(Near(ToEuler(FromEuler(angles)), angles, 2e-3f));
    EXPECT_TRUE(Near(ToEuler(FromEuler({0, -90, 0})), {0, 270, 0}, 1e-4f));
    EXPECT_TRUE(Near(ToEuler(FromEuler({90, 30, 0})), {90, 30, 0}, 0.01f));
    // Looking straight up or down, yaw and roll turn about the same axis, so only their
    // combination can be read back. All of it goes to yaw: 30 and 20 become 50 with roll 0.
    EXPECT_TRUE(Near(ToEuler(FromEuler({-90, 30, 20})), {270, 50, 0}, 0.01f));
    // Adding 360 to such a small negative angle rounds to exactly 360 in a float, which is outside
    // the range.
    float tiny = ToEuler(FromEuler({0, -1e-20f, 0})).y;
    EXPECT_TRUE(tiny >= 0 && tiny < 360);
    EXPECT_EQ(ToEuler(Quat(0, 0, 0, 0)), Vec3());
}

TEST(Math, RotationsHandleZeroAndOppositeVectors) {
    EXPECT_EQ(Normalized({}), Vec3());
    EXPECT_EQ(Facing({}), Quat(1, 0, 0, 0));
    const Vec3 directions[] = {kRight, -kRight, kUp, -kUp, kForward, -kForward, Normalized({1, 2, 3})};
    // The pairs include equal and opposite vectors. Their cross product is zero, so it can't
    // supply the axis of the turn. The factor 7 shows that length doesn't matter.
    for (Vec3 to : directions) {
        EXPECT_TRUE(Near(Facing(to * 7.0f) * kForward, to));
        for (Vec3 from : directions) EXPECT_TRUE(Near(FromTo(from, to) * from, to));
    }
    EXPECT_TRUE(Near(Facing({1, 0, 0}) * kUp, kUp));
    EXPECT_TRUE(Near(FromTo(kForward, -kForward) * kUp, kUp));
}

TEST(Math, TurnsAndMovesStopAtTheirLimit) {
    EXPECT_FLOAT_EQ(Angle(kUp, kRight * 5.0f), 90);
    EXPECT_FLOAT_EQ(Angle(kUp, -kUp), 180);
    EXPECT_EQ(Angle(kUp, Vec3()), 0);
    Quat a = FromEuler({0, 350, 0}), b = FromEuler({0, 20, 0});
    EXPECT_NEAR(Angle(a, b), 30, 1e-4);
    // The short way from 350 to 20 is 30 degrees across zero, so 15 degrees lead to 5. A limit of
    // 31 exceeds the distance and gives exactly `b`.
    EXPECT_NEAR(ToEuler(TurnTowards(a, b, 15)).y, 5, 1e-4);
    EXPECT_EQ(TurnTowards(a, b, 31), b);
    EXPECT_NEAR(ToEuler(Slerp(a, -b, 0.5f)).y, 5, 1e-4);  // -b is the same rotation as b
    EXPECT_EQ(MoveTowards({}, {10, 0, 0}, 4), Vec3(4, 0, 0));
    EXPECT_EQ(MoveTowards({}, {10, 0, 0}, 40), Vec3(10, 0, 0));
    // The share is limited to 0 to 1: 1.5 counts as 1, and NaN as 0.
    EXPECT_EQ(Lerp(2.0f, 4.0f, 1.5f), 4);
    EXPECT_EQ(Lerp(2.0f, 4.0f, std::nanf("")), 2);
}

TEST(Math, SmoothDampNeverPassesItsTarget) {
    float v = 0;
    // `e` is the damping factor for smooth time 1 and step 0.1, with x = 2 / 1 * 0.1 = 0.2. The
    // first step starts 10 short at speed 0, which gives the position 10 - 12e and the speed 4e.
    float at = 0, e = 1.0f / (1 + 0.2f + 0.48f * 0.04f + 0.235f * 0.008f);
    at = SmoothDamp(at, 10, v, 1, 0.1f);
    EXPECT_NEAR(at, 10 - 12 * e, 1e-5);
    EXPECT_NEAR(v, 4 * e, 1e-5);
    for (int i = 0; i < 200; ++i) {
        float next = SmoothDamp(at, 10, v, 1, 0.1f);
        EXPECT_GE(next, at);
        EXPECT_LE(next, 10);
        at = next;
    }
    EXPECT_NEAR(at, 10, 1e-3);
    // At this speed the step would pass 10, so it ends there and the speed is cleared.
    v = 100;
    EXPECT_EQ(SmoothDamp(9, 10, v, 1, 0.1f), 10);
    EXPECT_EQ(v, 0);
    // A step of no time must change neither position nor speed, and mustn't divide by zero.
    v = 3;
    EXPECT_EQ(SmoothDamp(1, 10, v, 1, 0), 1);
    EXPECT_EQ(v, 3);
    EXPECT_FALSE(std::isnan(SmoothDamp(1, 10, v, 0, 0.1f)));
}

TEST(Math, ComparisonsAllowRoundingErrors) {
    EXPECT_TRUE(SameVector({1, 2, 3}, {1.000009f, 2, 3}));
    EXPECT_FALSE(SameVector({1, 2, 3}, {1.00002f, 2, 3}));
    // The tolerance grows with the values: 0.0005 is small beside 1000, while 0.00001 is too much
    // beside 1.
    EXPECT_TRUE(Approximately(1000, 1000.0005f));
    EXPECT_FALSE(Approximately(1, 1.00001f));
    EXPECT_FALSE(Approximately(std::numeric_limits<float>::infinity(), 1));
}

TEST(Random, CoversItsRangesAndRepeatsWhenLocked) {
    Random::Lock(7);
    std::set<int> seen;
    for (int i = 0; i < 1000; ++i) seen.insert(Random::Int(-2, 3));
    // The upper bound is excluded, so 3 never appears. An empty or reversed range gives the lower
    // bound.
    EXPECT_EQ(seen, (std::set<int>{-2, -1, 0, 1, 2}));
    EXPECT_EQ(Random::Int(5, 5), 5);
    EXPECT_EQ(Random::Int(5, 1), 5);
    for (int i = 0; i < 1000; ++i) {
        // This range is wider than an `int` can express, so its width must be computed in a larger
        // type.
        int wide = Random::Int(INT32_MIN, INT32_MAX);
        EXPECT_LT(wide, INT32_MAX);
        float f = Random::Float(2, 3);
        EXPECT_TRUE(f >= 2 && f <= 3);
        EXPECT_LE(Length(Random::PointInBall()), 1.000001f);
    }
    // Locking with the same seed restarts the sequence. `Seed` is called between the two draws,
    // and the second still matches.
    Random::Lock(7);
    int first = Random::Int(0, 1 << 30), second = Random::Int(0, 1 << 30);
    Random::Lock(7);
    EXPECT_EQ(Random::Int(0, 1 << 30), first);
    Random::Seed(99);  // no effect while locked
    EXPECT_EQ(Random::Int(0, 1 << 30), second);
    Random::Unlock();
}

}  // namespace
}  // namespace engine
