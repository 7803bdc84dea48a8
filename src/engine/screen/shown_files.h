#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/screen/page_files.h"
#include "engine/services/assets.h"
#include "engine/services/math.h"

namespace engine {

struct RecordedClip;

// The heights of hills, from which the page builds their mesh. (`HeightCollider` explains them.)
struct Hills : Asset {
    int columns = 0;
    float cell = 1;
    std::vector<float> heights;
    std::vector<Color> colors;
    std::vector<std::uint8_t> paint;  // for each height the number of its colour
};

// The meshes, motions, pictures, sounds and fonts of the scene and the interface, as files that a page fetches
// when it first needs them. The name of a file depends only on its content, so browsers keep it for ever.
struct ShownFiles {
    // Return the name of the asset's file, which exists as long as the asset. Main thread only, like the next two.
    static const std::string& NameOf(const std::shared_ptr<const Mesh>& mesh);
    static const std::string& NameOf(const std::shared_ptr<const Hills>& hills);
    static const std::string& NameOf(const std::shared_ptr<const Motion>& motion);
    static const std::string& NameOf(const std::shared_ptr<const Texture>& picture);
    static const std::string& NameOf(const std::shared_ptr<const RecordedClip>& sound);
    static const std::string& NameOf(const std::shared_ptr<const Font>& font);
    // Returns a number by which a camera that draws into a texture and the elements that show it find each other.
    static std::uint32_t IdOf(const std::shared_ptr<const Texture>& texture);
    static void Forget();
    // Returns null for an unknown name. Any thread may call it.
    static std::shared_ptr<const PageFile> Find(const std::string& name);
};

}  // namespace engine
