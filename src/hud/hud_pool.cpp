/*
 * Supplies `HudPool` with elements, recycled ones first, and activates each only after its
 * position and layer are set.
 */
#include "hud/hud_pool.h"

#include "core/common_tools.h"

using engine::SceneObject;

SceneObject* NewHudElement(const engine::Template& source, engine::Node* root,
                           std::vector<engine::Ref<SceneObject>>& free) {
    SceneObject* element = nullptr;
    // An object may have been destroyed while it was free; such empty entries are dropped until a
    // live one turns up.
    while (!element && !free.empty()) {
        element = free.back().Get();
        free.pop_back();
    }
    if (element)
        engine::Renew(*element, *source.Root());
    else
        element = engine::Instantiate(source.Root(), {.parent = root, .active = false});
    element->node()->SetLocalPosition(engine::Vec3(0));
    CommonTools::SetlayerUI(element, true);  // the interface's camera draws no other layer
    element->SetActive(true);
    return element;
}
