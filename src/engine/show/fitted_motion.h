#pragma once
#include <memory>
#include <optional>
#include <vector>

#include "engine/show/limbs.h"
#include "engine/show/mesh.h"

namespace engine {

struct Motion;

// The bones of a figure, and which of them are the limbs of a person.
struct FigureBones {
    explicit FigureBones(const Mesh& figure);
    std::vector<Mesh::Part> parts;
    FigureLimbs limbs;
    // To which limb each part is fixed.
    std::vector<std::optional<std::size_t>> limbOf;
    struct Ball {  // about as large as the limb, which mustn't be in the ground
        std::size_t limb;
        Vec3 middle{0};
        float size = 0;  // from the middle to the skin
    };
    std::array<Ball, 2> trunk{{{Limb::Chest}, {Limb::Head}}};
};

// Both functions return a motion for a figure with other bones and another pose at rest: at each moment, its limbs
// point in the same directions. All limbs must be there, except for the head, the hands and the feet.

// `shared` turns the parts that `kLimbs` lists. Such motions are made for people whose arms and legs hang at rest,
// but whose forearms point forward.
std::shared_ptr<const Motion> FitMotion(const Motion& shared, const FigureBones& bones);
// `animation` turns the bones of the figure `from`. The feet tread on the same places, and whoever lies isn't in
// the ground. With the same bones and proportions, all bones move, also those of other creatures. Returns the
// animation unchanged when neither is possible.
std::shared_ptr<const Motion> FitAnimation(const std::shared_ptr<const Motion>& animation, const FigureBones& from,
                                           const FigureBones& to);
// Returns how much larger the second figure is; null when its bones or its proportions are different. Clothes may
// have only some of the bones.
std::optional<float> GrowthOf(const std::vector<Mesh::Part>& from, const std::vector<Mesh::Part>& to);

}  // namespace engine
