#pragma once

namespace engine {

class Component;

// The place of a renderer, a particle system or a trail in the order of drawing.
struct DrawOrder {
    int order = 0;  // like that of canvases
    int queue =
        0;  // decides among those with the same order: the queue of the material, as seen from the usual one

    static DrawOrder Of(const Component& drawn);
};

}  // namespace engine
