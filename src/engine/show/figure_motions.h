#pragma once
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/show/clip_player.h"
#include "engine/show/limbs.h"
#include "engine/show/mesh.h"

namespace engine {

class ModelFile;
struct Motion;

// The animations of a figure from an artist's tool. They show the same clips as the motions that other figures
// share:
//
//     {"kind": "mesh", "file": "Model/hero/hero", "animations": {"run": "Running_A", "stand": "Idle"}}
//
// The animation of a clip has its name in the file, unless "animations" says otherwise. Clothes, which have the
// same bones, name the figure's mesh instead: "animations": "Model/hero/body". Without an animation for a clip,
// the figure shows the clip's own motion if it has the limbs of a person or the bones' names, else how it stands.
class FigureMotions {
public:
    using Names = std::map<std::string, std::string>;  // clip → animation
    FigureMotions(std::shared_ptr<const ModelFile> file, const Mesh& figure, const Names& names);

    struct Choice {
        std::shared_ptr<const Motion> motion;
        bool isStretched = true;  // to the length of the clip; else it goes round at its own pace
        bool isMissing = false;   // the figure has animations, but none for this clip
    };
    const Choice& Of(const Clip& clip) const;
    const ModelFile& File() const { return *file_; }
    std::vector<std::string> MissingLimbs() const { return MissingOf(limbs_); }
    Vec3 JointOf(std::size_t limb) const { return limbs_.joints[limb]; }

private:
    Choice Choose(const Clip& clip) const;
    // Returns the animation of the file for this clip; null when there is none.
    std::shared_ptr<const Motion> Find(const std::string& clip) const;

    std::shared_ptr<const ModelFile> file_;
    const std::vector<Mesh::Part> parts_;
    const FigureLimbs limbs_;
    Names names_;  // the clips in lower case, because those of downloaded content are
    // Filled when a clip first plays, because a file may have a hundred animations.
    mutable std::map<std::string, std::shared_ptr<const Motion>> read_;
    // By the clip's name and its own motion: templates with the same mesh may have different clips of one name.
    mutable std::map<std::pair<std::string, std::shared_ptr<const Motion>>, Choice> choices_;
};

// What a mesh shows at one moment.
struct Moment {
    std::shared_ptr<const Motion> motion;  // null: the mesh doesn't move
    float time = 0;                        // 0 to 1
};
Moment MomentOf(const Mesh* mesh, const ClipPlayer* player);

}  // namespace engine
