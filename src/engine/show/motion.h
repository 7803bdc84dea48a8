#pragma once
#include <algorithm>
#include <array>
#include <cmath>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/services/assets.h"
#include "engine/services/math.h"
#include "engine/show/curve.h"

namespace engine {

class Json;

// How a clip moves the parts of a mesh, in the picture only: the nodes stay where they are, because play relies on
// their places. Many clips share a motion, which is stretched to the length of each.
//
//     {"kind": "motion", "length": 0.7, "turns": {"LegLeft": [[0, 40], [0.35, -40], [0.7, 40]]},
//      "moves": {"Hips": [[0, 0, 0], [0.35, 0, 0.05], [0.7, 0, 0]]}, "sizes": {"": [[0, 0.1], [0.7, 3]]},
//      "fade": [[0, 1], [0.7, 0]]}
//
// The picture moves smoothly from key to key, or evenly with `"linear": true`. A key is a time and up to three
// numbers: Euler degrees, metres, or factors (a single one counts for all axes).
// The part "" is the whole mesh. Parts that a mesh doesn't have are ignored.
struct Motion : Asset {
    struct Track {
        std::string part;
        std::array<Curve, 3> axes;
        Vec3 At(float time) const { return {axes[0].At(time), axes[1].At(time), axes[2].At(time)}; }
    };
    float length = 1;
    std::vector<Track> turns, moves, sizes;
    Curve fade;               // the opacity of the mesh; without keys it is 1
    bool isFromFile = false;  // from an artist's tool, so it was made for the bones of one figure

    // The screen shows motions in even steps, which are short enough to look smooth.
    int Steps() const {
        constexpr double kEachSecond = 30, kMost = 600;
        return std::max(1, TruncToInt(std::ceil(std::min(double(length) * kEachSecond, kMost))));
    }
    float TimeAt(int step) const { return length * float(step) / float(Steps()); }

    static std::shared_ptr<Motion> Read(const Json& j, std::string_view name);
};

}  // namespace engine
