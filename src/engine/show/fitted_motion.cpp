#include "engine/show/fitted_motion.h"

#include <algorithm>
#include <glm/gtc/matrix_transform.hpp>

#include "engine/show/motion.h"
#include "engine/show/posed_motion.h"

namespace engine {
namespace {

using Mat4 = glm::mat4;

constexpr float kHipsHeight = 0.86f;  // metres; of the people for whom the motions were made

Vec3 ValueAt(const std::vector<Motion::Track>& tracks, const char* part, float time) {
    const auto track = std::ranges::find(tracks, part, &Motion::Track::part);
    return track == tracks.end() ? Vec3(0) : track->At(time);
}

class Fitter {
public:
    Fitter(const std::vector<Mesh::Part>& parts, const FigureLimbs& limbs)
        : parts_(parts), limbs_(limbs.parts), joints_(limbs.joints) {
        turns_.fill(Quat(1, 0, 0, 0));
        for (const std::size_t side : {std::size_t(0), Limb::ToRight}) {
            Hang(Limb::Leg + side, -kUp);
            Hang(Limb::Arm + side, {side ? 0.25f : -0.25f, -1, 0});  // clear of the hips
            turns_[Limb::Forearm + side] = turns_[Limb::Hand + side] =
                FromEuler({-90, 0, 0}) * turns_[Limb::Forearm + side];
        }
        const Vec3 leg = joints_[Limb::Leg], knee = joints_[Limb::Shin], foot = joints_[Limb::Foot];
        rise_ = Distance(leg, knee) + Distance(knee, foot) - (leg.y - foot.y);
        size_ = (leg.y + rise_) / kHipsHeight;
    }

    // Returns how the vertices of each part move from their places at rest.
    std::vector<Mat4> PoseAt(const Motion& shared, float time) const {
        std::vector<Mat4> moved(parts_.size(), Mat4(1));
        std::vector<bool> isLimb(parts_.size());
        std::array<Quat, kLimbs.size()> turns;
        std::array<Mat4, kLimbs.size()> limbs;
        for (std::size_t i = 0; i < kLimbs.size(); ++i) {
            const auto& [name, above] = kLimbs[i];
            const Quat turn = FromEuler(ValueAt(shared.turns, name, time));
            turns[i] = i ? turns[above] * turn : turn;
            const Vec3 joint = i ? Vec3(limbs[above] * Vec4(joints_[i], 1))
                                 : joints_[i] + kUp * rise_ + size_ * ValueAt(shared.moves, name, time);
            limbs[i] = glm::translate(Mat4(1), joint) * glm::mat4_cast(turns[i] * turns_[i]) *
                       glm::translate(Mat4(1), -joints_[i]);
            moved[limbs_[i]] = limbs[i];
            isLimb[limbs_[i]] = true;
        }
        moved[0] = Mat4(1);  // stands for the limbs that the figure doesn't have
        for (std::size_t part = 1; part < parts_.size(); ++part)
            if (!isLimb[part]) moved[part] = moved[std::size_t(parts_[part].above)];
        return moved;
    }

private:
    // Sets the turns by which both halves of an arm or a leg point in this direction.
    void Hang(std::size_t limb, Vec3 direction) {
        Quat turn(1, 0, 0, 0);
        for (const std::size_t half : {limb, limb + 1})
            turns_[half] = turn = FromTo(turn * (joints_[half + 1] - joints_[half]), direction) * turn;
    }

    const std::vector<Mesh::Part>& parts_;
    const std::array<std::size_t, kLimbs.size()>& limbs_;
    const std::array<Vec3, kLimbs.size()>& joints_;
    std::array<Quat, kLimbs.size()> turns_;  // from this figure's pose at rest to that of the shared motions
    float rise_, size_;                      // legs that are bent at rest get longer
};

}  // namespace

std::shared_ptr<const Motion> FitMotion(const Motion& shared, const std::vector<Mesh::Part>& parts,
                                        const FigureLimbs& limbs) {
    auto motion = std::make_shared<Motion>();
    motion->length = shared.length;
    motion->fade = shared.fade;
    const Fitter fitter(parts, limbs);
    PosedMotion posed(parts, *motion);
    for (int step = 0; step <= motion->Steps(); ++step) posed.AddPose(fitter.PoseAt(shared, motion->TimeAt(step)));
    posed.AddTracks();
    for (const auto tracks : {&Motion::turns, &Motion::moves, &Motion::sizes})
        for (const Motion::Track& track : shared.*tracks)
            if (track.part.empty()) ((*motion).*tracks).push_back(track);
    return motion;
}

}  // namespace engine
