#pragma once
#include <glm/mat4x4.hpp>
#include <string_view>
#include <vector>

#include "engine/show/mesh.h"

// How figures from artists' tools hold swords and wings, though their skeletons know nothing of the game's
// templates.
namespace engine {

// Finds the hands and the back of the figure by the names of its parts. `toBound` moves each part from its place
// in the mesh to the pose in which the mesh was bound to its bones: the mesh itself may rest in any other pose.
// `rest`: the parts' places in the mesh.
void AddGrips(Mesh& mesh, const std::vector<glm::mat4>& toBound, const std::vector<glm::mat4>& rest);

// Returns the grip that replaces the place of this node of the template. An artist's own object with its name
// comes first, then a hand for nodes such as "DM_R_Hand" and "E_Righthand", and the back for "E_back".
const Mesh::Grip* FindGrip(const Mesh& mesh, std::string_view node);

Quat TurnOf(const glm::mat4& place);  // without its scale

}  // namespace engine
