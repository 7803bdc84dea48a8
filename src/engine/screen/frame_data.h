#pragma once
#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/services/math.h"

// What a page needs to draw one frame. The main thread makes it, and the server's thread sends it: each page gets
// only what it doesn't have yet.
namespace engine {

// JSON that never changes: whenever something looks different, it gets a new text.
using LookText = std::shared_ptr<const std::string>;

struct ShownItem {
    std::uint32_t id = 0;
    LookText look;
};

// A part of the scene. The fields of its look, by `kind`. shown_scene.cpp writes them. In the page, scene.js reads
// them. So do figures.js, figure_store.js and pictures.js for meshes, effects.js and pictures.js for effects, and
// shading.js for lights:
//
//     all        layer; order: things with a higher one are drawn later; on, part: the piece and its part that
//                carry this one, such as the hand that holds a sword; opacity: of scenery that fades, but keeps
//                its shadow. Counts also for particles in flight, and not for lights
//     mesh       mesh, motion, picture, mask: names of files (shown_files.h); picturePlace, maskPlace
//                (material_picture.h); isClear, hasHoles: how the picture's transparency counts; color: a tint
//                with opacity; glow: light that is added; noShadow; additive; water; paints: the same fields for
//                each surface; label: a text above it
//     particles  the settings of a `ParticleSystem`; started: the game's time; tint: of its material
//     ribbon     a trail; ends: two points of the moving edge; widths: the shares of the edge that are left at the
//                trail's start and at its end; life: in seconds; emits; color, picture and mask as for a mesh
//     line       points; widths: at its first and last point; color, picture and mask as for a mesh
//     light      color; range: of a lamp, in metres; without it, a sun; forFigures: not for scenery; only: for
//                effects in "panels", or for the models around it in a small scene (a "view") that a panel shows
struct ShownPiece : ShownItem {
    // Position, rotation, scale, and how far its motion is, from 0 to 1; for the page's right-handed coordinates.
    std::array<float, 11> place{};
};

// An element of the interface. The fields of its look (shown_interface.cpp writes them, page/interface.js and
// page/drawing.js read them), by `kind`:
//
//     all        rect: left, upper edge, width, height; alpha; clip: the id of what cuts it off; on: the element
//                that gets the presses on it; button: it is one; field: the text of an input field; untouchable;
//                filter: in CSS
//     box        color, lowerColor: at its upper and lower edge; fill: the drawn share of the width; picture: the
//                name of a file; name: written on it while the picture is missing; copies: see `AddCopies`
//     text       lines, each with x, y, width, align and runs of letters in the same style; outline: a colour
//     view       texture: the number of what a camera draws; uv: the shown part of it; color
struct ShownElement : ShownItem {
    // Transforms its own space into pixels, y down: x' = a x + c y + e, y' = b x + d y + f.
    std::array<float, 6> matrix{};
    bool operator==(const ShownElement&) const = default;
};

struct FrameData {
    std::uint32_t number = 0;
    double time = 0;
    std::vector<std::pair<std::string, LookText>> settings;  // by key: cameras, fog, size…
    std::vector<ShownItem> clips, sounds;
    // Each is a list of its file's name and content, which a page gets with the frame that first shows it. While
    // it fetched the file, a figure would keep its last pose: on its first ride, it would stand on the saddle.
    std::vector<ShownItem> motions;
    std::vector<ShownItem> addresses;  // that the page must open: those of the last seconds
    // Its number. Only this page gets the sounds and addresses, or two pages would play and open them twice.
    int pageInUse = 0;
    std::map<int, int> heard;  // by page: the number of its last message that has taken effect; see page_input.h
    std::vector<ShownPiece> pieces;
    std::vector<ShownElement> elements;  // from back to front
};

// Looks at the scene and the interface as they are now. Main thread only, like the next one.
std::shared_ptr<const FrameData> MakeFrame();
void ForgetFrames();  // deletes what it keeps to make the next frame faster; called when nobody watches any more

}  // namespace engine
