#include "engine/show/fitted_motion.h"

#include <algorithm>
#include <array>
#include <glm/gtc/matrix_transform.hpp>
#include <limits>

#include "engine/show/grips.h"
#include "engine/show/motion.h"
#include "engine/show/posed_motion.h"

namespace engine {
namespace {

using Mat4 = glm::mat4;

constexpr float kHipsHeight = 0.86f;  // metres; of the people for whom the motions were made

// How a person is posed at one moment, whatever the bones.
struct LimbPose {
    std::array<Quat, kLimbs.size()> turns;  // from the pose of the shared motions at rest
    Vec3 hips{0};                           // metres from where they are while the figure stands upright
};

class Fitter {
public:
    explicit Fitter(const FigureBones& bones)
        : bones_(bones), parts_(bones.parts), limbs_(bones.limbs.parts), joints_(bones.limbs.joints) {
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
        constexpr float kLeast = 0.001f;  // a damaged file may have all joints at the same place
        leg_ = std::max(Distance(leg, knee) + Distance(knee, foot), kLeast);
        ankle_ = foot.y;
        tall_ = std::max(joints_[Limb::Head].y - foot.y, kLeast);
    }

    LimbPose SharedPose(const Motion& shared, float time) const {
        LimbPose pose;
        for (std::size_t i = 0; i < kLimbs.size(); ++i) {
            const Quat turn = FromEuler(ValueAt(shared.turns, kLimbs[i].name, time));
            pose.turns[i] = i ? pose.turns[kLimbs[i].above] * turn : turn;
        }
        pose.hips = size_ * ValueAt(shared.moves, kLimbs[Limb::Hips].name, time);
        return pose;
    }

    // Returns the pose of somebody who may have other proportions. The feet tread on the same places, and the body
    // lies on the ground, not in it. `moved`: how the vertices of the other figure move.
    LimbPose PoseLike(const Fitter& other, const std::vector<Mat4>& moved) const {
        LimbPose pose;
        const auto limbs = other.LimbsOf(moved);
        for (std::size_t i = 0; i < kLimbs.size(); ++i)
            pose.turns[i] = TurnOf(limbs[i]) * glm::inverse(other.turns_[i]);
        const auto joints = other.JointsOf(moved);
        const float growth = tall_ / other.tall_, legGrowth = leg_ / other.leg_;
        const float flight = std::max(std::ranges::min(joints, {}, &Vec3::y).y - other.ankle_, 0.0f);
        const auto height = [&](float y) {  // never lower than the ankles at rest
            return ankle_ + flight * growth + std::max(y - other.ankle_ - flight, 0.0f) * legGrowth;
        };
        const Vec3 hips = (joints[Limb::Leg] + joints[Limb::Leg + Limb::ToRight]) / 2.0f;
        pose.hips = growth * (hips - other.joints_[Limb::Hips]);
        pose.hips.y = height(hips.y) - joints_[Limb::Hips].y - rise_;
        const std::vector<Mat4> own = Moved(pose);
        const auto hipJoints = JointsOf(own);
        // The legs carry the hips, but during a roll the head and the back do.
        const float feet = std::min(joints[Limb::Foot].y, joints[Limb::Foot + Limb::ToRight].y) - other.ankle_;
        const float rolls = std::clamp((feet - flight) / other.leg_, 0.0f, 1.0f);
        const float trunk = TrunkHeight(own), otherTrunk = std::max(other.TrunkHeight(moved), 0.0f);
        const float lift = glm::mix(std::max(-trunk, 0.0f), growth * otherTrunk - trunk, rolls);
        pose.hips.y += lift;
        for (const std::size_t leg : {Limb::Leg, Limb::Leg + Limb::ToRight}) {
            const Vec3 foot = joints[leg + 2];
            Vec3 way = legGrowth * (foot - joints[leg]);
            way.y = height(foot.y) - hipJoints[leg].y - lift;
            Bend(pose, leg, way);
        }
        return pose;
    }

    // Returns how the vertices of each part move from their places at rest.
    std::vector<Mat4> Moved(const LimbPose& pose) const {
        std::vector<Mat4> moved(parts_.size(), Mat4(1));
        std::vector<bool> isLimb(parts_.size());
        std::array<Mat4, kLimbs.size()> limbs;
        for (std::size_t i = 0; i < kLimbs.size(); ++i) {
            const Vec3 joint =
                i ? Vec3(limbs[kLimbs[i].above] * Vec4(joints_[i], 1)) : joints_[i] + kUp * rise_ + pose.hips;
            limbs[i] = glm::translate(Mat4(1), joint) * glm::mat4_cast(pose.turns[i] * turns_[i]) *
                       glm::translate(Mat4(1), -joints_[i]);
            moved[limbs_[i]] = limbs[i];
            isLimb[limbs_[i]] = true;
        }
        moved[0] = Mat4(1);  // stands for the limbs that the figure doesn't have
        for (std::size_t part = 1; part < parts_.size(); ++part)
            if (!isLimb[part]) moved[part] = moved[std::size_t(parts_[part].above)];
        return moved;
    }

    // Turns fingers, ears and tails on their limbs as those with the same names turn on the other figure.
    void TurnSmallBones(std::vector<Mat4>& own, const Fitter& other, const std::vector<Mat4>& moved) const {
        std::vector<bool> carriesLimb(parts_.size());
        for (std::size_t part : limbs_)
            for (; part; part = std::size_t(parts_[part].above)) carriesLimb[part] = true;
        for (std::size_t part = 1; part < parts_.size(); ++part) {
            if (carriesLimb[part] || !bones_.limbOf[part]) continue;
            const auto& [name, above, joint, holds] = parts_[part];
            own[part] = own[std::size_t(above)];
            const auto same = std::ranges::find(other.parts_, name, &Mesh::Part::name);
            if (same == other.parts_.end()) continue;
            const Quat turn = glm::inverse(TurnOf(moved[std::size_t(same->above)])) *
                              TurnOf(moved[std::size_t(same - other.parts_.begin())]);
            const std::size_t limb = *bones_.limbOf[part];
            // From the limb's direction at rest to the one that it has in the other figure.
            const Quat toOther = glm::inverse(other.turns_[limb]) * turns_[limb];
            own[part] *= glm::translate(Mat4(1), joint) * glm::mat4_cast(glm::inverse(toOther) * turn * toOther) *
                         glm::translate(Mat4(1), -joint);
        }
    }

private:
    // Sets the turns by which both halves of an arm or a leg point in this direction.
    void Hang(std::size_t limb, Vec3 direction) {
        Quat turn(1, 0, 0, 0);
        for (const std::size_t half : {limb, limb + 1})
            turns_[half] = turn = FromTo(turn * (joints_[half + 1] - joints_[half]), direction) * turn;
    }

    // Turns both halves of a leg so that it leads from the hip to the foot. The knee stays on its side.
    void Bend(LimbPose& pose, std::size_t leg, Vec3 toFoot) const {
        const auto now = [&](std::size_t half) {
            return pose.turns[half] * turns_[half] * (joints_[half + 1] - joints_[half]);
        };
        const Vec3 thigh = now(leg), shin = now(leg + 1), along = Normalized(toFoot);
        const float upper = Length(thigh), lower = Length(shin);
        const float reach = std::clamp(Length(toFoot), std::abs(upper - lower), upper + lower);
        if (reach <= 0) return;
        const float toKnee = (upper * upper + reach * reach - lower * lower) / (2 * reach);
        const float aside = std::sqrt(std::max(upper * upper - toKnee * toKnee, 0.0f));
        const Vec3 knee = toKnee * along + aside * Normalized(thigh - Dot(thigh, along) * along);
        pose.turns[leg] = FromTo(thigh, knee) * pose.turns[leg];
        pose.turns[leg + 1] = FromTo(shin, reach * along - knee) * pose.turns[leg + 1];
    }

    // Limbs without a part of their own follow the limb above.
    std::array<Mat4, kLimbs.size()> LimbsOf(const std::vector<Mat4>& moved) const {
        std::array<Mat4, kLimbs.size()> limbs;
        for (std::size_t i = 0; i < kLimbs.size(); ++i)
            limbs[i] = limbs_[i] || !i ? moved[limbs_[i]] : limbs[kLimbs[i].above];
        return limbs;
    }
    std::array<Vec3, kLimbs.size()> JointsOf(const std::vector<Mat4>& moved) const {
        const auto limbs = LimbsOf(moved);
        std::array<Vec3, kLimbs.size()> joints;
        for (std::size_t i = 0; i < kLimbs.size(); ++i) joints[i] = Vec3(limbs[i] * Vec4(joints_[i], 1));
        return joints;
    }

    // Returns how high the chest or the head, whichever is lower, is above the ground.
    float TrunkHeight(const std::vector<Mat4>& moved) const {
        float height = std::numeric_limits<float>::max();
        for (const auto& [limb, middle, size] : bones_.trunk)
            height = std::min(height, (moved[limbs_[limb]] * Vec4(middle, 1)).y - size);
        return height;
    }

    const FigureBones& bones_;
    const std::vector<Mesh::Part>& parts_;
    const std::array<std::size_t, kLimbs.size()>& limbs_;
    const std::array<Vec3, kLimbs.size()>& joints_;
    std::array<Quat, kLimbs.size()> turns_;  // from this figure's pose at rest to that of the shared motions
    float rise_, size_;                      // legs that are bent at rest get longer
    float leg_, ankle_, tall_;  // the length of a leg, the height of its end, and from there to the head
};

std::shared_ptr<const Motion> Grown(const Motion& animation, float growth) {
    auto motion = std::make_shared<Motion>(animation);
    for (Motion::Track& track : motion->moves)
        for (Curve& axis : track.axes) {
            std::vector<CurveKey> keys = axis.Keys();
            for (CurveKey& key : keys) key.value *= growth, key.inTangent *= growth, key.outTangent *= growth;
            axis = Curve(std::move(keys));
        }
    return motion;
}

}  // namespace

FigureBones::FigureBones(const Mesh& figure)
    : parts(figure.parts), limbs(FindLimbs(figure)), limbOf(parts.size()) {
    for (std::size_t part = 1; part < parts.size(); ++part) {
        const auto limb = std::ranges::find(limbs.parts, part);
        limbOf[part] = limb == limbs.parts.end() ? limbOf[std::size_t(parts[part].above)]
                                                 : std::optional(std::size_t(limb - limbs.parts.begin()));
    }
    for (auto& [limb, middle, size] : trunk) {
        std::vector<Vec3> skin;
        for (std::size_t i = 0; i < figure.partOf.size(); ++i)
            if (limbOf[std::size_t(figure.partOf[i])] == limb) skin.push_back(figure.vertices[i]);
        middle = skin.empty() ? limbs.joints[limb] : Vec3(0);  // heads may be models of their own
        for (const Vec3& vertex : skin) middle += vertex / float(skin.size());
        for (const Vec3& vertex : skin) size += 2 * std::abs(vertex.z - middle.z) / float(skin.size());
    }
}

std::shared_ptr<const Motion> FitMotion(const Motion& shared, const FigureBones& bones) {
    auto motion = std::make_shared<Motion>();
    motion->length = shared.length;
    motion->fade = shared.fade;
    const Fitter fitter(bones);
    PosedMotion posed(bones.parts, *motion);
    for (int step = 0; step <= motion->Steps(); ++step)
        posed.AddPose(fitter.Moved(fitter.SharedPose(shared, motion->TimeAt(step))));
    posed.AddTracks();
    for (const auto tracks : {&Motion::turns, &Motion::moves, &Motion::sizes})
        for (const Motion::Track& track : shared.*tracks)
            if (track.part.empty()) ((*motion).*tracks).push_back(track);
    return motion;
}

std::shared_ptr<const Motion> FitAnimation(const std::shared_ptr<const Motion>& animation, const FigureBones& from,
                                           const FigureBones& to) {
    if (const auto growth = GrowthOf(from.parts, to.parts)) return Grown(*animation, *growth);
    if (!MissingOf(from.limbs).empty() || !MissingOf(to.limbs).empty()) return animation;
    auto motion = std::make_shared<Motion>();
    motion->length = animation->length;
    const Fitter other(from), fitter(to);
    PosedMotion posed(to.parts, *motion);
    for (int step = 0; step <= motion->Steps(); ++step) {
        const std::vector<Mat4> moved = PoseAt(*animation, from.parts, motion->TimeAt(step));
        std::vector<Mat4> own = fitter.Moved(fitter.PoseLike(other, moved));
        fitter.TurnSmallBones(own, other, moved);
        posed.AddPose(own);
    }
    posed.AddTracks();
    return motion;
}

std::optional<float> GrowthOf(const std::vector<Mesh::Part>& from, const std::vector<Mesh::Part>& to) {
    std::vector<std::pair<Vec3, Vec3>> joints;  // of the bones that both have
    float before = 0, now = 0;
    for (const Mesh::Part& part : to) {
        const auto same = std::ranges::find(from, part.name, &Mesh::Part::name);
        if (same == from.end()) continue;
        // A hat has a head without a neck.
        if (part.above > 0 && to[std::size_t(part.above)].name != from[std::size_t(same->above)].name)
            return std::nullopt;
        joints.emplace_back(same->joint, part.joint);
        before += Length(same->joint), now += Length(part.joint);
    }
    if (2 * joints.size() <= std::min(from.size(), to.size())) return std::nullopt;
    const float growth = before > 0 ? now / before : 1, tolerance = 0.02f * now / float(joints.size());
    const bool isAlike = std::ranges::all_of(
        joints, [&](const auto& joint) { return Distance(growth * joint.first, joint.second) <= tolerance; });
    return isAlike ? std::optional(growth) : std::nullopt;
}

}  // namespace engine
