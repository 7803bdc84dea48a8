#pragma once
#include <glm/mat4x4.hpp>
#include <vector>

#include "engine/show/mesh.h"
#include "engine/show/motion.h"

namespace engine {

// Returns the inverse of a place. An object that is scaled to nothing has none.
glm::mat4 Undo(const glm::mat4& place);

// Turns the poses of a figure, one for each step, into the tracks of a motion whose length is known.
class PosedMotion {
public:
    PosedMotion(const std::vector<Mesh::Part>& parts, Motion& motion) : parts_(parts), motion_(motion) {}
    // `moved`: for each part, how its vertices move from their place at rest.
    void AddPose(const std::vector<glm::mat4>& moved);
    void AddTracks();  // after the last pose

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
