#include "engine/services/math.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <mutex>

namespace engine {
namespace {

using DQuat = glm::dquat;
constexpr double kRadians = 3.14159265358979323846 / 180.0;

template <class T>
T Saturate(double v) {
    if (std::isnan(v)) return 0;
    // For 64 bits the largest integer isn't representable as a double: it is rounded up to a value out of range,
    // so the comparison must be >=.
    if (v >= static_cast<double>(std::numeric_limits<T>::max())) return std::numeric_limits<T>::max();
    if (v <= static_cast<double>(std::numeric_limits<T>::min())) return std::numeric_limits<T>::min();
    return static_cast<T>(v);
}

// Rotations are computed in double precision and rounded once. A quaternion without length counts as no rotation.
DQuat Unit(const Quat& q) {
    DQuat d(q.w, q.x, q.y, q.z);
    double length = std::sqrt(d.w * d.w + d.x * d.x + d.y * d.y + d.z * d.z);
    if (!(length > 0) || std::isinf(length)) return DQuat(1, 0, 0, 0);
    return DQuat(d.w / length, d.x / length, d.y / length, d.z / length);
}

Quat Rounded(const DQuat& q) { return Quat(float(q.w), float(q.x), float(q.y), float(q.z)); }

DQuat Turn(double radians, glm::dvec3 axis) {
    double s = std::sin(radians / 2);
    return DQuat(std::cos(radians / 2), axis.x * s, axis.y * s, axis.z * s);
}

float FullCircle(double radians) {
    double degrees = std::fmod(radians / kRadians, 360.0);
    if (degrees < 0) degrees += 360.0;
    float rounded = float(degrees);
    return rounded < 360.0f ? rounded : 0.0f;
}

Quat Interpolate(const Quat& from, const Quat& to, double t) {
    DQuat a = Unit(from), b = Unit(to);
    return Rounded(glm::normalize(glm::slerp(a, b, t)));
}

struct RandomSource {
    std::mutex lock;  // worker threads draw numbers, too
    std::mt19937 engine{std::random_device{}()};
    bool locked = false;
};
RandomSource& Source() {
    static RandomSource& source = *new RandomSource;
    return source;
}
std::uint32_t Draw() {
    std::lock_guard guard(Source().lock);
    return std::uint32_t(Source().engine());
}

}  // namespace

std::int32_t TruncToInt(double v) { return Saturate<std::int32_t>(v); }
std::int64_t TruncToInt64(double v) { return Saturate<std::int64_t>(v); }
std::int32_t RoundHalfEven(double v) { return TruncToInt(std::nearbyint(v)); }

float Length(Vec3 v) { return std::sqrt(SquaredLength(v)); }
float SquaredLength(Vec3 v) { return v.x * v.x + v.y * v.y + v.z * v.z; }
float Distance(Vec3 a, Vec3 b) { return Length(a - b); }
Vec3 Normalized(Vec3 v) {
    float length = Length(v);
    return length > 1e-5f ? v / length : Vec3();  // shorter vectors are rounding noise without a direction
}
float Dot(Vec3 a, Vec3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
Vec3 Cross(Vec3 a, Vec3 b) { return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x}; }
bool SameVector(Vec3 a, Vec3 b) { return SquaredLength(a - b) < 1e-10f; }
bool Approximately(float a, float b) {
    if (a == b) return true;
    float scale = std::max(std::fabs(a), std::fabs(b));
    return std::isfinite(scale) && std::fabs(a - b) <= std::max(1e-6f * scale, std::numeric_limits<float>::min());
}
float Clamp01(float v) { return v > 0 ? std::min(v, 1.0f) : 0.0f; }
float Lerp(float a, float b, float t) { return a + (b - a) * Clamp01(t); }
Vec3 Lerp(Vec3 a, Vec3 b, float t) { return a + (b - a) * Clamp01(t); }

float Angle(Vec3 a, Vec3 b) {
    glm::dvec3 x(a), y(b);
    return float(std::atan2(glm::length(glm::cross(x, y)), glm::dot(x, y)) / kRadians);
}

Vec3 MoveTowards(Vec3 from, Vec3 to, float step) {
    float distance = Distance(from, to);
    return distance <= step || distance == 0 ? to : from + (to - from) / distance * step;
}

Quat FromEuler(Vec3 degrees) {
    glm::dvec3 r = glm::dvec3(degrees) * kRadians;
    return Rounded(Turn(r.y, {0, 1, 0}) * Turn(r.x, {1, 0, 0}) * Turn(r.z, {0, 0, 1}));
}

Vec3 ToEuler(const Quat& rotation) {
    DQuat q = Unit(rotation);
    double sinX = 2 * (q.w * q.x - q.y * q.z);
    double sinZ = 2 * (q.x * q.y + q.w * q.z), cosZ = 1 - 2 * (q.x * q.x + q.z * q.z);  // both multiplied by cos x
    double cosX = std::hypot(sinZ, cosZ);
    double x = std::atan2(sinX, cosX);
    // Looking straight up or down, yaw and roll turn about the same axis: return both together as yaw.
    if (cosX < 1e-6)
        return {FullCircle(x),
                FullCircle(std::atan2(2 * (q.w * q.y - q.x * q.z), 1 - 2 * (q.y * q.y + q.z * q.z))), 0};
    double y = std::atan2(2 * (q.x * q.z + q.w * q.y), 1 - 2 * (q.x * q.x + q.y * q.y));
    return {FullCircle(x), FullCircle(y), FullCircle(std::atan2(sinZ, cosZ))};
}

Quat AngleAxis(float degrees, Vec3 axis) {
    glm::dvec3 a(axis);
    double length = glm::length(a);
    return length > 0 ? Rounded(Turn(degrees * kRadians, a / length)) : Quat(1, 0, 0, 0);
}

Quat Facing(Vec3 direction, Vec3 up) {
    Vec3 z = Normalized(direction);
    if (z == Vec3()) return Quat(1, 0, 0, 0);
    Vec3 x = Normalized(Cross(up, z));
    if (x == Vec3()) return FromTo(kForward, z);
    return Rounded(Unit(glm::quat_cast(glm::mat3(x, Cross(z, x), z))));
}

Quat FromTo(Vec3 a, Vec3 b) {
    a = Normalized(a), b = Normalized(b);
    if (a == Vec3() || b == Vec3()) return Quat(1, 0, 0, 0);
    glm::dvec3 axis = glm::cross(glm::dvec3(a), glm::dvec3(b));
    double w = 1 + glm::dot(glm::dvec3(a), glm::dvec3(b));
    if (w > 1e-9) return Rounded(Unit(Quat(float(w), Vec3(axis))));
    // Opposite directions: any axis at right angles would do. The most upright one keeps objects from turning
    // upside down.
    Vec3 upright = Normalized(kUp - a * a.y);
    return AngleAxis(180, upright == Vec3() ? kRight : upright);
}

Quat TurnTowards(const Quat& from, const Quat& to, float maxDegrees) {
    float angle = Angle(from, to);
    return angle <= maxDegrees || angle == 0 ? to : Interpolate(from, to, double(maxDegrees) / angle);
}

float Angle(const Quat& a, const Quat& b) {
    DQuat turn = glm::conjugate(Unit(a)) * Unit(b);
    return float(2 * std::atan2(std::hypot(turn.x, turn.y, turn.z), std::fabs(turn.w)) / kRadians);
}

Quat Slerp(const Quat& a, const Quat& b, float t) { return Interpolate(a, b, Clamp01(t)); }

float SmoothDamp(float current, float target, float& velocity, float time, float dt) {
    if (!(dt > 0)) return current;
    float w = 2.0f / std::max(time, 0.0001f);
    float x = w * dt;
    float e = 1.0f / (1.0f + x + 0.48f * x * x + 0.235f * x * x * x);
    float c = current - target;
    float k = (velocity + w * c) * dt;
    velocity = (velocity - w * k) * e;
    float result = target + (c + k) * e;
    if ((current <= target && result > target) || (current >= target && result < target)) {
        velocity = 0;
        return target;
    }
    return result;
}

Vec3 SmoothDamp(Vec3 current, Vec3 target, Vec3& velocity, float time, float dt) {
    return {SmoothDamp(current.x, target.x, velocity.x, time, dt),
            SmoothDamp(current.y, target.y, velocity.y, time, dt),
            SmoothDamp(current.z, target.z, velocity.z, time, dt)};
}

int Random::Int(int low, int highExclusive) {
    if (highExclusive <= low) return low;
    auto count = std::uint64_t(std::int64_t(highExclusive) - low);
    return int(low + std::int64_t(count * Draw() >> 32));
}

float Random::Float(float low, float highInclusive) {
    return float(low + (double(highInclusive) - low) * (Draw() / 4294967295.0));
}

Vec3 Random::PointInBall() {
    for (;;) {
        float x = Float(-1, 1), y = Float(-1, 1), z = Float(-1, 1);
        if (SquaredLength({x, y, z}) <= 1) return {x, y, z};
    }
}

void Random::Seed(std::uint32_t seed) {
    std::lock_guard guard(Source().lock);
    if (!Source().locked) Source().engine.seed(seed);
}

void Random::Lock(std::uint32_t seed) {
    std::lock_guard guard(Source().lock);
    Source().engine.seed(seed);
    Source().locked = true;
}

void Random::Unlock() {
    std::lock_guard guard(Source().lock);
    Source().locked = false;
}

}  // namespace engine
