#pragma once

namespace engine {

class Component;

// The place of a renderer, a particle system or a trail in the order of drawing.
struct DrawOrder {
    int order = 0;  // like that of canvases
    // The place of the material among things with the same order: 0 is usual, and higher ones are drawn later.
    int queue = 0;

    static DrawOrder Of(const Component& drawn);
};

}  // namespace engine
