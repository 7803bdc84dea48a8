#pragma once
#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/services/math.h"

// What a page needs to draw one frame. The main thread makes it, and the server's thread sends it: each page gets
// only what it doesn't have yet.
namespace engine {

// JSON that never changes: whenever something looks different, it gets a new text. A page has the text already if
// the address is the same.
using LookText = std::shared_ptr<const std::string>;

struct ShownItem {
    std::uint32_t id = 0;
    LookText look;
};
struct ShownPiece : ShownItem {  // a part of the scene
    // Position, rotation, scale, and how far its motion is, from 0 to 1; for the page's right-handed coordinates.
    std::array<float, 11> place{};
};
struct ShownElement : ShownItem {  // an element of the interface
    // Transforms its own space into pixels, y down: x' = a x + c y + e, y' = b x + d y + f.
    std::array<float, 6> matrix{};
    bool operator==(const ShownElement&) const = default;
};

struct FrameData {
    std::uint32_t number = 0;
    double time = 0;
    std::vector<std::pair<std::string, LookText>> settings;  // by key: cameras, fog, size…
    std::vector<ShownItem> clips, sounds;
    int pageInUse = 0;  // its number. Only this page gets the sounds, or two pages would play them twice
    std::vector<ShownPiece> pieces;
    std::vector<ShownElement> elements;  // from back to front
};

// Looks at the scene and the interface as they are now. Main thread only, like the next one.
std::shared_ptr<const FrameData> MakeFrame();
void ForgetFrames();  // deletes what it keeps to make the next frame faster; called when nobody watches any more

}  // namespace engine
