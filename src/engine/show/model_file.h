#pragma once
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/services/assets.h"
#include "engine/services/json.h"
#include "engine/show/model_content.h"

namespace engine {

// A model from an artist's tool: a .glb file (glTF 2.0). Mesh and motion assets name it:
//
//     {"kind": "mesh", "file": "Model/hero/hero"}
//     {"kind": "motion", "file": "Model/hero/hero", "animation": "Run"}
//
// Both may correct the size and the direction of the file: "scale": 0.01, "rot": [0, 180, 0]. A mesh may leave out
// objects of the file, and give objects or materials a colour in which they shine without light:
//
//     {"kind": "mesh", "file": "Scene/Inn/house", "without": ["Door"], "glow": {"Windows": "#ffc860"}}
//
// Scenery needs no such asset: its renderer names the file itself, as {"asset": "Scene/Inn/barrel", "kind":
// "model"}.
//
// Each bone becomes a part of the mesh, and so does each object that an animation of the file moves. A bone holds
// the nodes of the game's template that have its name, and grips.h finds its hands. Of materials, only colour,
// picture, transparency and `emissiveFactor` count. figure_motions.h shows the animations with the clips of
// figures.
class ModelFile : public Asset {
public:
    // These functions throw when the file is damaged or needs something that isn't supported. `path`: where
    // the file is, as `Assets::TellFault` needs it.
    static std::shared_ptr<ModelFile> Read(const Bytes& bytes, std::string_view name, std::string_view path = "");
    // Returns the shell command that makes a readable .glb file from a compressed one, or from a .gltf file.
    static std::string CommandToConvert(std::string_view from, std::string_view to);
    // `open` reads those of its pictures that are files of their own.
    std::shared_ptr<Mesh> ReadMesh(std::string_view meshName, ModelContent::OpenPicture open = {}) const;
    std::shared_ptr<Motion> ReadMotion(std::string_view animation, std::string_view motionName) const;
    // Returns the names of these pictures, and the path in the content that such a name means. `file`: the path of
    // the model, like the result without an extension.
    std::vector<std::string> PictureFiles() const;
    static std::string PathOfPicture(std::string_view file, std::string_view name);
    // These functions return names.
    std::vector<std::string> Objects() const;  // that have a surface
    std::vector<std::string> Materials() const;
    std::vector<std::string> Animations() const;
    // Returns the place of an animation in this list. "Run" also finds "Armature|Run".
    std::optional<std::size_t> FindAnimation(std::string_view name) const;

    std::string path;
    // Copies share the content, so each asset has one with its own values.
    float scale = 1;
    Vec3 rot{0};                        // Euler degrees
    std::vector<std::string> without;   // objects
    std::map<std::string, Color> glow;  // of objects and materials

    // See `Assets::FindModel`.
    std::weak_ptr<Mesh> mesh;
    bool hasNoMesh = false;  // because it is damaged

private:
    struct Content {
        Json json;
        Bytes data;  // the numbers and pictures that `json` describes
    };
    ModelContent Open(ModelContent::OpenPicture picture = {}) const;
    std::vector<std::string> NamesIn(std::string_view table) const;
    std::shared_ptr<const Content> content_;
};

}  // namespace engine
