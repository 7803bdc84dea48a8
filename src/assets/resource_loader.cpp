#include "assets/resource_loader.h"

#include "core/core_entry.h"
#include "core/ui_sorting_order.h"
#include "engine/objects/scene.h"

using engine::AssetKind;
using engine::SceneObject;
using engine::Template;

SceneObject* ResLoader::Make(const std::string& path, const engine::CopyOptions& options) {
    auto loaded = ABMgr::Instance()->Load<Template>(path);
    return loaded ? engine::Instantiate(loaded->Root(), options) : nullptr;
}

std::shared_ptr<Template> ResLoader::LoadResource(const std::string& path) { return Load(path); }

std::shared_ptr<Template> ResLoader::Load(const std::string& path, float, const std::string&) {
    return ABMgr::Instance()->Load<Template>(path);
}

std::shared_ptr<engine::Shared> ResLoader::Load(const std::string& path, AssetKind resType, float,
                                                const std::string&) {
    return ABMgr::Instance()->Load(path, resType);
}

bool ResLoader::LoadLevel(const std::string& _fileName, float) {
    ABMgr::Instance()->Load(_fileName, AssetKind::Scene, true);
    engine::LoadScene(_fileName.substr(_fileName.rfind('/') + 1));
    return true;
}

void ResLoader::LoadSceneAsync(const std::string& sceneName, ResourceAsyncHandler loadedCallback) {
    Run(ABMgr::Instance()->LoadAsync(sceneName, AssetKind::Scene, true, std::move(loadedCallback)));
}

void ResLoader::LoadSceneObjectAsync(const std::string& path, ResourceAsyncHandler loadedCallback) {
    Run(ABMgr::Instance()->LoadAsync(path, AssetKind::Template, false, std::move(loadedCallback)));
}

void VRN_TemplateLoaderAsync::OnWake() {
    if (!LoadedObject)
        CoreEntry::gResLoader()->LoadAsync<Template>(m_Path, {this, &VRN_TemplateLoaderAsync::OnLoaded});
}

void VRN_TemplateLoaderAsync::OnLoaded(bool, std::shared_ptr<engine::Shared> asset) {
    auto loaded = std::dynamic_pointer_cast<Template>(asset);
    if (!loaded) return;
    SceneObject* made = engine::Instantiate(loaded->Root(), {.parent = node()});
    engine::Attach(made->node(), node());
    made->layer = object()->layer;
    LoadedObject = made;
    VRN_UISortingOrder::SetOrderBelow(*made, order, orderSame);
}
