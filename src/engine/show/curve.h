#pragma once
#include <cstddef>
#include <vector>

namespace engine {

struct CurveKey {
    float time = 0;
    float value = 0;
    float inTangent = 0;  // slopes; an infinite one makes a step that holds the earlier value
    float outTangent = 0;
    int mode = 0;  // kept for the tools that draw curves
    bool operator==(const CurveKey&) const = default;
};

enum class CurveWrap { Clamp, Loop, PingPong, Once = Clamp };  // played once it keeps its end

// A value over time, cubic between its keys. Keys stay in order of time; one whose time is no number is refused.
class Curve {
public:
    Curve() = default;
    explicit Curve(std::vector<CurveKey> keys, CurveWrap wrap = CurveWrap::Clamp);

    float At(float time) const;  // 0 without keys
    void Add(const CurveKey& key);
    void Add(float time, float value) { Add({time, value}); }
    // Gives an inner key one tangent: the slopes to its neighbours, `weight` of it from the one after. At the ends
    // the only neighbour decides.
    void Smooth(std::size_t index, float weight);

    const std::vector<CurveKey>& Keys() const { return keys_; }
    float LastTime() const { return keys_.empty() ? 0 : keys_.back().time; }

    CurveWrap wrap = CurveWrap::Clamp;  // what holds before the first key and after the last
    bool operator==(const Curve&) const = default;

private:
    float Wrapped(float time) const;
    std::vector<CurveKey> keys_;
};

}  // namespace engine
