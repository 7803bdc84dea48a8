#pragma once
#include <cstdint>
#include <memory>

#include "engine/services/assets.h"

namespace engine {

struct FrameData;
struct Mesh;
struct Motion;

// The assets that a page needs to draw the pieces and elements of a frame. Each has a number, by which these refer
// to it. A page gets an asset once.
struct ShownAssets {
    static std::uint32_t IdOf(const std::shared_ptr<const Mesh>& mesh);
    static std::uint32_t IdOf(const std::shared_ptr<const Motion>& motion);
    // For a texture with the content of an image file. Others have a number, too, by which a camera that draws
    // into one and the elements that show it find each other.
    static std::uint32_t IdOf(const std::shared_ptr<const Texture>& texture);
    static void AddTo(FrameData& frame);
    static void Forget();
};

}  // namespace engine
