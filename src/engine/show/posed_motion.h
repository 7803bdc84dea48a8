#pragma once
#include <glm/mat4x4.hpp>
#include <vector>

#include "engine/show/mesh.h"
#include "engine/show/motion.h"

namespace engine {

// Returns the inverse of a place. An object that is scaled to nothing has none.
glm::mat4 Undo(const glm::mat4& place);

// Returns the value of the part's track; `missing` when it has none.
Vec3 ValueAt(const std::vector<Motion::Track>& tracks, std::string_view part, float time, Vec3 missing = Vec3(0));

// Returns how the vertices of each part move from their place at rest.
std::vector<glm::mat4> PoseAt(const Motion& motion, const std::vector<Mesh::Part>& parts, float time);

// The opposite: turns the poses of a figure, one for each step, into the tracks of a motion whose length is known.
class PosedMotion {
public:
    PosedMotion(const std::vector<Mesh::Part>& parts, Motion& motion) : parts_(parts), motion_(motion) {}
    void AddPose(const std::vector<glm::mat4>& moved);  // as `PoseAt` returns it
    void AddTracks();                                   // after the last pose

private:
    // How a part differs from its place on the one above.
    struct Change {
        explicit Change(const glm::mat4& place);
        Vec3 turn{0}, move, size{1};
    };
    void AddTrack(std::vector<Motion::Track>& tracks, std::size_t part, Vec3 Change::*value, float atRest,
                  float least);

    const std::vector<Mesh::Part>& parts_;
    Motion& motion_;
    std::vector<std::vector<Change>> changes_{parts_.size()};  // of each part, at each step
};

}  // namespace engine
