#include "engine/show/posed_motion.h"

#include <algorithm>
#include <cmath>
#include <glm/gtc/matrix_transform.hpp>

namespace engine {

glm::mat4 Undo(const glm::mat4& place) {
    return std::isfinite(1 / glm::determinant(place)) ? glm::inverse(place) : glm::mat4(1);
}

Vec3 ValueAt(const std::vector<Motion::Track>& tracks, std::string_view part, float time, Vec3 missing) {
    const auto track = std::ranges::find(tracks, part, &Motion::Track::part);
    return track == tracks.end() ? missing : track->At(time);
}

std::vector<glm::mat4> PoseAt(const Motion& motion, const std::vector<Mesh::Part>& parts, float time) {
    std::vector<glm::mat4> moved{glm::mat4(1)};
    for (std::size_t i = 1; i < parts.size(); ++i) {
        const auto& [name, above, joint, holds] = parts[i];
        const glm::mat4 place = glm::translate(glm::mat4(1), joint + ValueAt(motion.moves, name, time)) *
                                glm::mat4_cast(FromEuler(ValueAt(motion.turns, name, time))) *
                                glm::scale(glm::mat4(1), ValueAt(motion.sizes, name, time, Vec3(1)));
        moved.push_back(moved[std::size_t(above)] * glm::translate(place, -joint));
    }
    return moved;
}

PosedMotion::Change::Change(const glm::mat4& place) : move(place[3]) {
    glm::mat3 axes(place);
    for (int i = 0; i < 3; ++i) {
        size[i] = glm::length(axes[i]);
        axes[i] = size[i] > 1e-6f ? axes[i] / size[i] : glm::mat3(1)[i];
    }
    turn = ToEuler(glm::quat_cast(axes));
}

void PosedMotion::AddPose(const std::vector<glm::mat4>& moved) {
    for (std::size_t part = 1; part < parts_.size(); ++part) {
        const Vec3 joint = parts_[part].joint;
        const glm::mat4 place = glm::translate(Undo(moved[std::size_t(parts_[part].above)]) * moved[part], joint);
        changes_[part].emplace_back(glm::translate(glm::mat4(1), -joint) * place);
    }
}

void PosedMotion::AddTracks() {
    for (std::size_t part = 1; part < parts_.size(); ++part) {
        AddTrack(motion_.turns, part, &Change::turn, 0, 0.05f);
        AddTrack(motion_.moves, part, &Change::move, 0, 0.0005f);
        AddTrack(motion_.sizes, part, &Change::size, 1, 0.001f);
    }
}

void PosedMotion::AddTrack(std::vector<Motion::Track>& tracks, std::size_t part, Vec3 Change::*value, float atRest,
                           float least) {
    Motion::Track track{parts_[part].name, {}};
    bool changes = false;
    for (int axis = 0; axis < 3; ++axis) {
        Curve& curve = track.axes[std::size_t(axis)];
        float before = atRest;
        for (int step = 0; step <= motion_.Steps(); ++step) {
            float now = (changes_[part][std::size_t(step)].*value)[axis];
            if (value == &Change::turn) now += 360 * std::round((before - now) / 360);  // the shorter way round
            changes = changes || std::abs(now - atRest) > least;
            curve.Add(motion_.TimeAt(step), now);
            before = now;
        }
        for (std::size_t i = 0; i < curve.Keys().size(); ++i) curve.Smooth(i, 0.5f);
    }
    if (changes) tracks.push_back(std::move(track));
}

}  // namespace engine
