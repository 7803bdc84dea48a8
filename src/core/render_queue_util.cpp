#include "core/render_queue_util.h"

#include "engine/show/renderer.h"

void VRN_RenderQueueUtil::ChangeAllChild(int rg, engine::Node* t) {
    t->EachBelow([rg](engine::Node& node) {
        auto* renderer = node.Get<engine::Renderer>();
        if (renderer && !renderer->materials.empty() && renderer->materials[0])
            renderer->materials[0]->renderQueue = rg;
    });
}
