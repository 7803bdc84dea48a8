#include "hud/hud_pool.h"

#include "assets/resource_loader.h"
#include "core/common_tools.h"

engine::SceneObject* NewHudElement(const std::string& path, engine::Node* root) {
    engine::SceneObject* element = root ? ResLoader::Make(path, {.parent = root, .active = true}) : nullptr;
    CommonTools::SetlayerUI(element, true);  // the interface's camera draws no other layer
    return element;
}
