#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/services/assets.h"
#include "engine/services/json.h"

namespace engine {

// A model from an artist's tool: a .glb file (glTF 2.0). Mesh and motion assets name it:
//
//     {"kind": "mesh", "file": "Model/hero/hero"}
//     {"kind": "motion", "file": "Model/hero/hero", "animation": "Run"}
//
// Each bone becomes a part of the mesh, and so does each object that an animation of the file moves. A part holds
// the nodes of the game's template that have its name, or the name of an empty object that is fixed to it. Of
// materials, only colour, picture and transparency count.
class ModelFile : public Asset {
public:
    // These functions throw when the file is damaged or needs something that isn't supported.
    static std::shared_ptr<ModelFile> Read(const Bytes& bytes, std::string_view name);
    std::shared_ptr<Mesh> ReadMesh(std::string_view meshName) const;
    std::shared_ptr<Motion> ReadMotion(std::string_view animation, std::string_view motionName) const;

private:
    Json json_;
    Bytes data_;  // the numbers and pictures that `json_` describes
};

}  // namespace engine
