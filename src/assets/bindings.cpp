#include "assets/atlas_manager.h"
#include "assets/pools/effect_pools.h"
#include "assets/pools/resource_manager.h"
#include "assets/resource_loader.h"
#include "engine/objects/class.h"

using engine::AssetKind;
using engine::Class;

namespace {

// Scripts name an asset's class instead of its kind: `loader:Load("Data/Names", TextAsset)`.
std::shared_ptr<engine::Shared> LoadByClass(ResLoader& loader, const std::string& path,
                                            const std::string& assetClass, float, const std::string&) {
    if (assetClass == "SceneObject") return loader.Load(path, AssetKind::Template);
    if (assetClass == "TextAsset") return loader.Load(path, AssetKind::Text);
    return loader.Load(path, engine::AssetKindOf(assetClass));
}

}  // namespace

void ResLoader::Describe(Class<ResLoader>& c) {
    using ByPath = std::shared_ptr<engine::Template> (ResLoader::*)(const std::string&, float, const std::string&);
    c.Name("ResLoader").Base<engine::Component>();
    MEMBERS(c, Method, LoadResource);
    c.Method("Load", static_cast<ByPath>(&ResLoader::Load), {0.0, ""});
    c.Method("Load", &LoadByClass, {0.0, ""});
    c.Method("LoadLevel", &ResLoader::LoadLevel, {0.0});
    MEMBERS(c, Method, LoadSceneAsync, LoadSceneObjectAsync);
}

void VRN_TemplateLoaderAsync::Describe(Class<VRN_TemplateLoaderAsync>& c) {
    c.Name("VRN_TemplateLoaderAsync").Base<engine::Component>();
    MEMBERS(c, Template, m_Path, order, orderSame, LoadedObject);
}

void AtlasSprites::Describe(Class<AtlasSprites>& c) {
    c.Name("AtlasSprites").Base<engine::Component>();
    MEMBERS(c, Template, Sprites);
}

void AtlasManager::Describe(Class<AtlasManager>& c) {
    using Sprite = std::shared_ptr<engine::Sprite>;
    c.Name("AtlasManager");
    MEMBERS(c, StaticProperty, Instance);
    c.Method("GetSprite", static_cast<Sprite (AtlasManager::*)(const std::string&)>(&AtlasManager::GetSprite));
    c.Method("GetSprite", static_cast<Sprite (AtlasManager::*)(const std::string&, const std::string&)>(
                              &AtlasManager::GetSprite));
    MEMBERS(c, Method, RemoveCache, ClearCache);
    MEMBERS(c, Property, UIGrey, RTMaterial);
    MEMBERS(c, StaticField, PATH_UI_GREY, PATH_RT_MATERIAL);
}

void VRN_EffectAttachPool::Describe(Class<VRN_EffectAttachPool>& c) {
    c.Name("VRN_EffectAttachPool").Base<engine::Component>();
    MEMBERS(c, Template, m_offset, m_followRotation);
}
void VRN_EffectDestroyPool::Describe(Class<VRN_EffectDestroyPool>& c) {
    c.Name("VRN_EffectDestroyPool").Base<engine::Component>();
}
void VRN_TrailRenderPool::Describe(Class<VRN_TrailRenderPool>& c) {
    c.Name("VRN_TrailRenderPool").Base<engine::Component>();
}

void PoolObject::Describe(Class<PoolObject>& c) {
    c.Name("PoolObject").Base<engine::Component>();
    MEMBERS(c, Field, poolName, isPooled);
}

void RegisterAssets(engine::Registry& registry) {
    registry.Add<ResLoader>();
    registry.Add<VRN_TemplateLoaderAsync>();
    registry.Add<AtlasSprites>();
    registry.Add<AtlasManager>();
    registry.Add<VRN_EffectAttachPool>();
    registry.Add<VRN_EffectDestroyPool>();
    registry.Add<VRN_TrailRenderPool>();
    registry.Add<PoolObject>();
}
