/*
 * Gives a newly added object and its parts the panel layer of the parent, and enables raycasters
 * that change from hidden to shown.
 */
#include "engine/interface/panel_layer.h"

#include "engine/interface/canvas.h"

namespace engine {

void TakePanelLayer(SceneObject& added) {
    static const int unnamed = LayerOf("default"), shown = LayerOf("UI"), hidden = LayerOf("outui");
    const Node* parent = added.node()->Parent();
    const int layer = parent ? parent->Owner()->layer : unnamed;
    if (layer != shown && layer != hidden) return;
    added.node()->EachBelow([&](Node& node) {
        int& own = node.Owner()->layer;
        // Has to come before the assignment below, which overwrites the old layer tested here.
        if (own == hidden && layer == shown)
            if (auto* raycaster = node.Get<Raycaster>()) raycaster->SetEnabled(true);
        if (own == unnamed || own == shown || own == hidden) own = layer;
    });
}

}  // namespace engine
