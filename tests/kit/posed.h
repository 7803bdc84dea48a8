#pragma once
#include <algorithm>
#include <glm/gtc/matrix_transform.hpp>
#include <vector>

#include "engine/show/mesh.h"
#include "engine/show/motion.h"

namespace kit {

// Returns the place of a vertex at a moment of the motion, as the screen shows it.
inline engine::Vec3 Posed(const engine::Mesh& mesh, const engine::Motion& motion, float time, std::size_t vertex) {
    using namespace engine;
    std::vector<glm::mat4> places;
    for (const Mesh::Part& part : mesh.parts) {
        const auto at = [&](const std::vector<Motion::Track>& tracks, Vec3 missing) {
            const auto track = std::ranges::find(tracks, part.name, &Motion::Track::part);
            return track == tracks.end() ? missing : track->At(time);
        };
        const bool isRoot = part.above < 0;
        const Vec3 above = isRoot ? Vec3(0) : mesh.parts[std::size_t(part.above)].joint;
        const glm::mat4 place = glm::translate(glm::mat4(1), part.joint - above + at(motion.moves, Vec3(0))) *
                                glm::mat4_cast(FromEuler(at(motion.turns, Vec3(0)))) *
                                glm::scale(glm::mat4(1), at(motion.sizes, Vec3(1)));
        places.push_back(isRoot ? place : places[std::size_t(part.above)] * place);
    }
    const auto part = std::size_t(mesh.partOf[vertex]);
    return Vec3(places[part] * Vec4(mesh.vertices[vertex] - mesh.parts[part].joint, 1));
}

}  // namespace kit
