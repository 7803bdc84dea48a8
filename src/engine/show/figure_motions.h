#pragma once
#include <map>
#include <memory>
#include <set>
#include <string>
#include <utility>

#include "engine/show/clip_player.h"

namespace engine {

class ModelFile;
struct Mesh;
struct Motion;

// The animations of a figure from an artist's tool. They show the same clips as the motions that other figures
// share:
//
//     {"kind": "mesh", "file": "Model/hero/hero", "animations": {"run": "Running_A", "stand": "Idle"}}
//
// The animation of a clip has its name in the file, unless "animations" says otherwise. Clothes, which have the
// same bones, name the figure's mesh instead: "animations": "Model/hero/body".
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

private:
    Choice Choose(const Clip& clip) const;
    // Returns the animation that `names` has for the clip; null when there is none.
    std::shared_ptr<const Motion> Find(const Names& names, const std::string& clip) const;
    bool HasBonesOf(const Motion& shared) const;

    std::shared_ptr<const ModelFile> file_;
    std::set<std::string> bones_;
    // Both have the clips in lower case, because those of downloaded content are.
    Names given_, inFile_;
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
