#pragma once
#include <cstdint>
#include <glm/gtc/quaternion.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>
#include <random>

// Coordinates: y is up, z forward, x right. Vectors and rotations consist of 32-bit floats. Angles are in degrees
// unless a name says otherwise.
namespace engine {

using Vec2 = glm::vec2;
using Vec3 = glm::vec3;
using Vec4 = glm::vec4;
using Quat = glm::quat;
struct Color {
    float r = 0, g = 0, b = 0, a = 1;
    bool operator==(const Color&) const = default;
};

constexpr float kPi = 3.14159265358979f;
constexpr float kDegToRad = kPi / 180.0f;
constexpr float kRadToDeg = 180.0f / kPi;
constexpr Vec3 kUp{0, 1, 0};
constexpr Vec3 kForward{0, 0, 1};
constexpr Vec3 kRight{1, 0, 0};

// Use only these to convert floating point to integers. They limit the result to the type's range, and NaN becomes
// 0. `Trunc…` rounds toward zero.
std::int32_t TruncToInt(double v);
std::int64_t TruncToInt64(double v);
std::int32_t RoundHalfEven(double v);

float Length(Vec3 v);
float SquaredLength(Vec3 v);
float Distance(Vec3 a, Vec3 b);
Vec3 Normalized(Vec3 v);  // zero for vectors shorter than 1e-5
float Dot(Vec3 a, Vec3 b);
Vec3 Cross(Vec3 a, Vec3 b);
bool SameVector(Vec3 a, Vec3 b);  // squared distance below 1e-10
bool Approximately(float a, float b);
float Clamp01(float v);
float Lerp(float a, float b, float t);  // t is clamped to [0, 1]
Vec3 Lerp(Vec3 a, Vec3 b, float t);
float Angle(Vec3 a, Vec3 b);
Vec3 MoveTowards(Vec3 from, Vec3 to, float step);

Quat FromEuler(Vec3 degrees);  // Ry * Rx * Rz
Vec3 ToEuler(const Quat& q);   // in [0, 360)
Quat AngleAxis(float degrees, Vec3 axis);
Quat Facing(Vec3 direction, Vec3 up = kUp);  // no rotation for the zero vector
Quat FromTo(Vec3 a, Vec3 b);                 // the smallest rotation from a to b
Quat TurnTowards(const Quat& from, const Quat& to, float maxDegrees);
float Angle(const Quat& a, const Quat& b);
Quat Slerp(const Quat& a, const Quat& b, float t);
// Moves smoothly towards the target without passing it. The caller keeps `velocity` between calls.
float SmoothDamp(float current, float target, float& velocity, float time, float dt);
Vec3 SmoothDamp(Vec3 current, Vec3 target, Vec3& velocity, float time, float dt);

// The random numbers of the game. Tests can make them repeatable with `Lock`. Any thread may use them.
class Random {
public:
    static int Int(int low, int highExclusive);  // returns `low` when the range is empty
    static float Float(float low, float highInclusive);
    static Vec3 PointInBall();
    static void Seed(std::uint32_t seed);
    static void Lock(std::uint32_t seed);  // seeds, and makes later calls of `Seed` do nothing; for tests
    static void Unlock();
};

}  // namespace engine
