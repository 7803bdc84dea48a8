#include "engine/show/curve.h"

#include <algorithm>
#include <cmath>

namespace engine {
namespace {
bool Earlier(const CurveKey& a, const CurveKey& b) { return a.time < b.time; }
}  // namespace

Curve::Curve(std::vector<CurveKey> keys, CurveWrap wrap) : wrap(wrap), keys_(std::move(keys)) {
    std::erase_if(keys_, [](const CurveKey& key) { return std::isnan(key.time); });
    std::stable_sort(keys_.begin(), keys_.end(), Earlier);
}

void Curve::Add(const CurveKey& key) {
    if (std::isnan(key.time)) return;
    keys_.insert(std::upper_bound(keys_.begin(), keys_.end(), key, Earlier), key);
}

float Curve::Wrapped(float time) const {
    float first = keys_.front().time, length = keys_.back().time - first;
    if (wrap == CurveWrap::Clamp || length <= 0 || (time >= first && time <= first + length)) return time;
    float rounds = (time - first) / length;
    float part = rounds - std::floor(rounds);
    bool back = wrap == CurveWrap::PingPong && std::fmod(std::floor(rounds), 2.0f) != 0;
    return first + (back ? 1 - part : part) * length;
}

float Curve::At(float time) const {
    if (keys_.empty()) return 0;
    time = Wrapped(time);
    if (!(time > keys_.front().time)) return keys_.front().value;
    if (time >= keys_.back().time) return keys_.back().value;
    auto after = std::upper_bound(keys_.begin(), keys_.end(), CurveKey{.time = time}, Earlier);
    const CurveKey &a = after[-1], &b = *after;
    float distance = b.time - a.time;
    float out = a.outTangent * distance, in = b.inTangent * distance;
    if (!std::isfinite(out) || !std::isfinite(in)) return a.value;
    float u = (time - a.time) / distance, u2 = u * u, u3 = u2 * u;
    return (2 * u3 - 3 * u2 + 1) * a.value + (u3 - 2 * u2 + u) * out + (3 * u2 - 2 * u3) * b.value +
           (u3 - u2) * in;
}

void Curve::Smooth(std::size_t index, float weight) {
    if (index >= keys_.size() || keys_.size() < 2) return;
    auto slope = [this](std::size_t from) {
        float distance = keys_[from + 1].time - keys_[from].time;
        return distance > 0 ? (keys_[from + 1].value - keys_[from].value) / distance : 0.0f;
    };
    float tangent;
    if (index == 0)
        tangent = slope(0);
    else if (index + 1 == keys_.size())
        tangent = slope(index - 1);
    else
        tangent = slope(index - 1) * (1 - weight) + slope(index) * weight;
    keys_[index].inTangent = keys_[index].outTangent = tangent;
}

}  // namespace engine
