#pragma once
#include "engine/objects/object.h"

struct VRN_RenderQueueUtil {
    // Sets the render queue of the first material of each renderer at and below the node. Other renderers with the
    // same material change, too. -1 uses the shader's own queue.
    static void ChangeAllChild(int rg, engine::Node* t);
};
