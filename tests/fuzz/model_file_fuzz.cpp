// sources: src/engine/show/@(model_file|model_content|curve|grips|limbs|posed_motion|fitted_motion).cpp
// sources: src/engine/services/@(base64|image_size|json|math|media_type|text).cpp
// Plays an artist's tool that writes damaged files. The reader must return a mesh that can be drawn, or throw.
#include <cstdlib>
#include <span>

#include "../kit/model.h"
#include "engine/show/fitted_motion.h"
#include "engine/show/mesh.h"
#include "engine/show/model_file.h"
#include "engine/show/motion.h"

using namespace engine;

namespace {

// A file with everything that the reader knows.
Bytes SoundFile() {
    kit::ModelMaker maker;
    maker.Add({0, 0, 0, 1, 0, 0, 0, 1, 0}, "VEC3", 3);
    maker.Add({0, 0, 1, 0, 0, 1}, "VEC2", 3);
    maker.Add({0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0}, "VEC4", 3);
    maker.Add({1, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0}, "VEC4", 3);
    maker.Add({0, 1, 2}, "SCALAR", 3);
    return maker.Make(R"("scene": 0, "scenes": [{"nodes": [0, 3]}], "nodes": [{"name": "a", "children": [1]},
        {"name": "b", "translation": [0, 1, 0], "rotation": [0, 0, 0, 1], "scale": [1, 1, 1], "children": [2]},
        {"name": "c", "matrix": [1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1], "mesh": 0}, {"mesh": 0, "skin": 0}],
        "skins": [{"joints": [0, 1]}], "images": [{"bufferView": 1}], "textures": [{"source": 0}],
        "materials": [{"alphaMode": "BLEND", "pbrMetallicRoughness": {"baseColorFactor": [1, 1, 1, 1],
            "baseColorTexture": {"index": 0, "extensions": {"KHR_texture_transform": {"scale": [2, 4]}}}}}],
        "meshes": [{"primitives": [{"indices": 4, "material": 0, "attributes":
            {"POSITION": 0, "TEXCOORD_0": 1, "NORMAL": 0, "JOINTS_0": 2, "WEIGHTS_0": 3, "COLOR_0": 3}}]}],
        "animations": [{"name": "", "channels": [{"sampler": 0, "target": {"node": 1, "path": "rotation"}},
            {"sampler": 1, "target": {"node": 0, "path": "translation"}}], "samplers": [{"input": 4, "output": 2},
            {"input": 4, "output": 2, "interpolation": "CUBICSPLINE"}]}])");
}

// Each change has three bytes: the place (16 bits), and the new value.
Bytes Damaged(std::span<const std::uint8_t> changes) {
    Bytes file = SoundFile();
    for (std::size_t i = 0; i + 2 < changes.size(); i += 3)
        file[std::size_t(changes[i] | changes[i + 1] << 8) % file.size()] = changes[i + 2];
    return file;
}

template <class F>
void Try(F read) {
    try {
        read();
    } catch (const std::exception&) {
    }
}

void Check(const Mesh& mesh) {
    std::size_t corners = 0;
    for (const auto& surface : mesh.surfaces) corners += surface.corners;
    if (corners != mesh.triangles.size()) std::abort();
    for (const int corner : mesh.triangles)
        if (std::size_t(corner) >= mesh.vertices.size()) std::abort();
    for (const int part : mesh.partOf)
        if (std::size_t(part) >= mesh.parts.size()) std::abort();
    for (std::size_t i = 0; i < mesh.parts.size(); ++i)
        if (mesh.parts[i].above >= int(i)) std::abort();  // the screen places them in this order
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    if (size == 0) return 0;
    const bool isChanged = data[0] & 1;
    const Bytes file = isChanged ? Damaged({data + 1, size - 1}) : Bytes(data + 1, data + size);
    Try([&] {
        const auto model = ModelFile::Read(file, "");
        Try([&] {
            const auto mesh = model->ReadMesh("");
            Check(*mesh);
            FitMotion(Motion(), FigureBones(*mesh));
        });
        Try([&] { model->ReadMotion("", ""); });
    });
    return 0;
}
