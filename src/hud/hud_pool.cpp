#include "hud/hud_pool.h"

#include "assets/resource_loader.h"
#include "core/common_tools.h"
#include "core/core_entry.h"

using engine::SceneObject;

SceneObject* NewHudElement(const std::string& path, engine::Node* root,
                           std::vector<engine::Ref<SceneObject>>& free) {
    const auto source = root ? CoreEntry::gResLoader()->Load(path) : nullptr;
    if (!source) return nullptr;
    SceneObject* element = nullptr;
    while (!element && !free.empty()) {
        element = free.back().Get();
        free.pop_back();
    }
    if (element)
        engine::Renew(*element, *source->Root());
    else
        element = engine::Instantiate(source->Root(), {.parent = root, .active = false});
    element->node()->SetLocalPosition(engine::Vec3(0));
    CommonTools::SetlayerUI(element, true);  // the interface's camera draws no other layer
    element->SetActive(true);
    return element;
}
