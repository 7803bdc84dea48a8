#pragma once
#include "engine/objects/object.h"

struct VRN_RenderQueueUtil {
    // Sets the render queue of the shared materials of the node and all below it; -1 is the shader's own.
    static void ChangeAllChild(int rg, engine::Node* t);
};
