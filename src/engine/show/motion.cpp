#include "engine/show/motion.h"

#include <algorithm>
#include <cmath>

#include "engine/services/asset_mistakes.h"
#include "engine/services/json.h"

namespace engine {
namespace {

// The slopes at the keys let the value pass through them without a jolt. It never goes beyond a key where it turns
// back. When the last key equals the first one, the motion goes round, and its ends get their slope like other
// keys.
Curve Smooth(std::vector<CurveKey> keys, bool linear) {
    const std::size_t count = keys.size();
    const bool goesRound = count > 2 && keys.front().value == keys.back().value;
    const auto slopeTo = [&](std::size_t i) {  // from the key before
        const float time = keys[i].time - keys[i - 1].time;
        return time > 0 ? (keys[i].value - keys[i - 1].value) / time : 0.0f;
    };
    for (std::size_t i = 0; i < count; ++i) {
        const bool isEnd = i == 0 || i + 1 == count;
        if (linear) {
            keys[i].inTangent = slopeTo(std::max<std::size_t>(i, 1));
            keys[i].outTangent = slopeTo(std::min(i + 1, count - 1));
        } else if (!isEnd || goesRound) {
            const float before = slopeTo(i == 0 ? count - 1 : i), after = slopeTo(i + 1 == count ? 1 : i + 1);
            constexpr float kSteepest = 3;  // times the flatter side; a steeper curve would leave the keys' range
            const float steepest = kSteepest * std::min(std::abs(before), std::abs(after));
            const float slope = before * after > 0 ? std::clamp((before + after) / 2, -steepest, steepest) : 0;
            keys[i].inTangent = keys[i].outTangent = slope;
        }
    }
    return Curve(std::move(keys));
}

Curve ReadAxis(const Json& keys, std::size_t axis, bool linear, bool sameForAll = false) {
    std::vector<CurveKey> read;
    for (const Json& key : keys.Items()) {
        const std::size_t numbers = key.Items().size();
        const std::size_t at = sameForAll && numbers == 2 ? 1 : axis + 1;
        read.push_back({key.At(0).As<float>(), at < numbers ? key.At(at).As<float>() : 0.0f});
    }
    if (read.size() < 2) return Curve(std::move(read));
    return Smooth(std::move(read), linear);
}

std::vector<Motion::Track> ReadTracks(const Json& j, std::string_view name, bool sameForAll = false) {
    const bool linear = j.Get("linear", false);
    std::vector<Motion::Track> tracks;
    if (const Json* parts = j.Find(name))
        for (const auto& [part, keys] : parts->Fields()) {
            Motion::Track track{part, {}};
            for (std::size_t axis = 0; axis < 3; ++axis)
                track.axes[axis] = ReadAxis(keys, axis, linear, sameForAll);
            tracks.push_back(std::move(track));
        }
    return tracks;
}

}  // namespace

std::shared_ptr<Motion> Motion::Read(const Json& j, std::string_view name) {
    CheckKeys(j, "a motion", {"kind", "length", "linear", "turns", "moves", "sizes", "fade"});
    auto motion = std::make_shared<Motion>();
    motion->name = name;
    motion->length = j.Get("length", 1.0f);
    motion->turns = ReadTracks(j, "turns");
    motion->moves = ReadTracks(j, "moves");
    motion->sizes = ReadTracks(j, "sizes", true);
    if (const Json* fade = j.Find("fade")) motion->fade = ReadAxis(*fade, 0, j.Get("linear", false));
    return motion;
}

}  // namespace engine
