#pragma once
#include <cstdint>
#include <vector>

#include "engine/interface/rect_node.h"
#include "engine/screen/look.h"
#include "engine/show/camera.h"

namespace engine {

// Effects in panels belong to the scene, but lie between the elements of the interface. The page draws those with
// the same sorting order and in the same list into one picture, and shows this picture as an element. So that the
// picture's camera sees nothing else, they have a layer of their own on the page.
struct PanelEffects {
    Ref<Camera> camera;        // of the panels
    Ref<const RectNode> list;  // whose borders cut the effects off; null: nothing does
    int order = 0;
    bool isInFront = false;    // of the elements with the same order
    int layer = 0;             // on the page
    std::uint32_t layers = 0;  // the objects' own ones
    bool isPresent = false;    // in this frame
    struct Item {
        std::uint32_t id = 0;  // among the elements of the interface
        Look look;
    };
    Item view{}, clip{};

    int picture() const { return -layer; }  // a number that no texture has

    // Starts a frame. `cameras` are those that add panels to what other cameras show.
    static void Begin(std::vector<Ref<Camera>> cameras);
    // Returns the layer on which the page draws a renderer, a particle system or a trail.
    static int LayerOf(const Component& effect);
    // Returns the layers of the page that the camera sees.
    static std::uint32_t LayersOf(const Camera& camera);
    static std::vector<PanelEffects*> Present();  // in this frame
};

}  // namespace engine
