#pragma once
#include <cstddef>
#include <vector>

namespace engine {

struct CurveKey {
    float time = 0;
    float value = 0;
    float inTangent = 0;  // tangents are slopes; an infinite slope holds the earlier value
    float outTangent = 0;
    int mode = 0;  // only for tools that draw curves; not used here
    bool operator==(const CurveKey&) const = default;
};

enum class CurveWrap { Clamp, Loop, PingPong, Once = Clamp };  // `Once` keeps the last value

// A value over time, cubic between its keys. Keys are sorted by time; keys whose time is NaN are ignored.
class Curve {
public:
    Curve() = default;
    explicit Curve(std::vector<CurveKey> keys, CurveWrap wrap = CurveWrap::Clamp);

    float At(float time) const;  // 0 without keys
    void Add(const CurveKey& key);
    void Add(float time, float value) { Add({time, value}); }
    // Sets both tangents of a key to a mix of the slopes to its neighbours; `weight` is the share of the slope to
    // the next key. The first and the last key take the slope to their only neighbour.
    void Smooth(std::size_t index, float weight);

    const std::vector<CurveKey>& Keys() const { return keys_; }
    float LastTime() const { return keys_.empty() ? 0 : keys_.back().time; }

    CurveWrap wrap = CurveWrap::Clamp;  // how times before the first key and after the last are treated
    bool operator==(const Curve&) const = default;

private:
    float Wrapped(float time) const;
    std::vector<CurveKey> keys_;
};

}  // namespace engine
