#pragma once
#include <memory>
#include <vector>

#include "engine/services/assets.h"

namespace engine {

class Material;
class Properties;

// A picture that a material lays over its surface of a mesh, in place of the surface's own picture. A mesh of blocks
// is a single surface. The values of the material have these names:
//
//     _MainTex     the picture, in which u points right and v up, from 0 to 1. It repeats beyond that
//     _UVParam     (offset u, v, scale u, v), and _Rotate: degrees around the middle of the picture
//     _MainTex_ST  (scale u, v, offset u, v), applied afterwards
//     _UVTile      (u, v, width, height) of the part that is shown
//     _MaskTex     another picture: the first one is translucent where this one is dark or translucent. It has
//                  _MaskUVParam and _MaskRotate
//
// The renderer's own values (`Renderer::properties`) come before those of the material.
struct MaterialPicture {
    std::shared_ptr<const Texture> texture;  // null: there is none, or it isn't an image file
    // Turns (u, v, 1) of the mesh into a place in the picture: two rows of three numbers. Then comes `_UVTile`.
    std::vector<float> place{};

    explicit operator bool() const { return texture != nullptr; }
    static MaterialPicture Main(const Material& material, const Properties& own);
    static MaterialPicture Mask(const Material& material, const Properties& own);
};

}  // namespace engine
