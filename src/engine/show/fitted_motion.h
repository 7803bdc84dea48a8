#pragma once
#include <memory>
#include <vector>

#include "engine/show/limbs.h"
#include "engine/show/mesh.h"

namespace engine {

struct Motion;

// Returns the motion of a person for a figure with other bones and another pose at rest: at each moment, its limbs
// point in the same directions. All `limbs` must be there, except for the head, the hands and the feet.
//
// Such motions turn the parts that `kLimbs` lists. They are made for people whose arms and legs hang at rest, but
// whose forearms point forward.
std::shared_ptr<const Motion> FitMotion(const Motion& shared, const std::vector<Mesh::Part>& parts,
                                        const FigureLimbs& limbs);

}  // namespace engine
