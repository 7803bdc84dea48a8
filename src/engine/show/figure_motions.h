#pragma once
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/show/clip_player.h"
#include "engine/show/fitted_motion.h"
#include "engine/show/mesh.h"

namespace engine {

class ModelFile;
struct Motion;

// The animations of a figure from an artist's tool. They show the same clips as the motions that other figures
// share:
//
//     {"kind": "mesh", "file": "Model/hero/hero", "animations": {"run": "Running_A", "stand": "Idle"}}
//
// The animation of a clip has its name in the file, unless "animations" says otherwise. Without an animation for a
// clip, the figure shows the clip's own motion if it has the limbs of a person or the bones' names, else how it
// stands.
//
// Clothes, which have the same bones, name the figure's mesh instead: "animations": "Model/hero/body". People with
// other bones may name it, too. The animations are then fitted to them.
class FigureMotions {
public:
    using Names = std::map<std::string, std::string>;  // clip → animation
    FigureMotions(std::shared_ptr<const ModelFile> file, const Mesh& figure, const Names& names);

    // Returns the motions of a figure that names the mesh of another one. Clothes share them with whoever wears
    // them.
    static std::shared_ptr<const FigureMotions> Borrow(const std::shared_ptr<const FigureMotions>& lender,
                                                       std::shared_ptr<const ModelFile> file, const Mesh& figure);

    struct Choice {
        std::shared_ptr<const Motion> motion;
        bool isStretched = true;  // to the length of the clip; else it goes round at its own pace
        bool isMissing = false;   // the figure has animations, but none for this clip
    };
    const Choice& Of(const Clip& clip) const;
    const ModelFile& File() const { return *file_; }
    const FigureMotions& Lender() const { return lender_ ? lender_->Lender() : *this; }  // has the animations
    std::vector<std::string> MissingLimbs() const { return MissingOf(bones_.limbs); }
    Vec3 JointOf(std::size_t limb) const { return bones_.limbs.joints[limb]; }

private:
    Choice Choose(const Clip& clip) const;
    // Returns the animation of the file for this clip; null when there is none.
    std::shared_ptr<const Motion> Find(const std::string& clip) const;

    std::shared_ptr<const ModelFile> file_;
    const FigureBones bones_;
    std::shared_ptr<const FigureMotions> lender_;  // null: the animations are in the figure's own file
    Names names_;  // the clips in lower case, because those of downloaded content are
    // Filled when a clip first plays, because a file may have a hundred animations.
    mutable std::map<std::string, std::shared_ptr<const Motion>> read_;
    mutable std::map<std::shared_ptr<const Motion>, std::shared_ptr<const Motion>> fitted_;  // by the lender's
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
