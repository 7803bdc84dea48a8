#include "engine/physics/capsule_mover.h"

#include <algorithm>
#include <cmath>

#include "engine/objects/frame.h"

namespace engine {
namespace {

using DVec3 = glm::dvec3;

struct Line : Convex {
    DVec3 low, high;
    DVec3 Farthest(const DVec3& direction) const override { return direction.y < 0 ? low : high; }
};

}  // namespace

bool CapsuleMover::SimpleMove(Vec3 speed) {
    constexpr double kGravity = 9.81, kFastest = 100;
    double dt = Clock::Delta();
    if (dt <= 0 || !ActiveAndEnabled()) return grounded_;
    fall_ = std::min((grounded_ ? 0 : fall_) + kGravity * dt, kFastest);
    DVec3 scale = glm::abs(DVec3(node()->lossyScale())), at(node()->position());
    double reach = double(radius) * std::max(scale.x, scale.z);
    DVec3 way = DVec3(double(speed.x), -fall_, double(speed.z)) * dt;
    // Move in small steps: in a large one the capsule's axis could get behind a thin wall.
    int steps = std::clamp(TruncToInt(glm::length(way) / std::max(reach / 2, 0.01) + 1), 1, 1000);
    for (int i = 0; i < steps; ++i) {
        at += way / double(steps);
        PushOut(at, reach);
        if (grounded_) way.y = 0;
    }
    node()->SetPosition(Vec3(at));
    return grounded_;
}

void CapsuleMover::PushOut(DVec3& at, double reach) {
    constexpr int kRounds = 4;  // in a corner, the push out of one wall may lead into the next
    double steep = std::cos(double(slopeLimit * kDegToRad));
    DVec3 scale = glm::abs(DVec3(node()->lossyScale()));
    double half = std::max(0.0, double(height) / 2 * scale.y - reach);
    DVec3 middle = DVec3(node()->ToWorld(center)) - DVec3(node()->position());
    grounded_ = false;
    for (int round = 0; round < kRounds; ++round) {
        bool pushed = false;
        Line axis;
        auto place = [&] {
            axis.low = at + middle - DVec3(0, half, 0), axis.high = at + middle + DVec3(0, half, 0);
        };
        place();
        Extent area{axis.low - reach, axis.high + reach};
        for (Collider* c : Physics::Near(area)) {
            if (c->object() == object()) continue;
            c->EachGap(axis, area, [&](const DVec3& gap) {
                double distance = glm::length(gap);
                if (distance <= 0 || distance >= reach) return;
                DVec3 out = gap / distance;
                bool stands = out.y >= steep;
                grounded_ = grounded_ || stands;
                // On walkable ground push straight up. A push along the slope's normal would make a standing
                // capsule slide down slowly.
                at += stands ? DVec3(0, (reach - distance) / out.y, 0) : out * (reach - distance);
                pushed = pushed || reach - distance > 1e-6;
                place();
            });
        }
        if (!pushed) return;
    }
}

}  // namespace engine
