#include "hud/hud_pool.h"

#include "assets/resource_loader.h"

engine::SceneObject* NewHudElement(const std::string& path, engine::Node* root) {
    return root ? ResLoader::Make(path, {.parent = root, .active = true}) : nullptr;
}
