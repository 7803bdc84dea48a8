#include "assets/atlas_manager.h"

#include <optional>
#include <stdexcept>

#include "assets/resource_loader.h"
#include "core/core_entry.h"
#include "core/log_mgr.h"

using engine::Material;
using engine::Sprite;

SpriteMap AtlasSprites::GetSprites() const {
    SpriteMap sprites;
    for (const auto& sprite : Sprites) {
        if (!sprite) continue;
        const std::string key = sprite->name.substr(0, sprite->name.rfind('.'));
        if (!sprites.emplace(key, sprite).second)
            throw std::invalid_argument(
                engine::Format("the atlas {0} holds the sprite {1} twice", object()->name, key));
    }
    return sprites;
}

namespace {

std::optional<SpriteMap> LoadAtlas(const std::string& atlas) {
    auto loaded = CoreEntry::gResLoader()->Load("UI/Atlas/" + atlas);
    if (!loaded) return std::nullopt;
    auto* sprites = loaded->Root()->Get<AtlasSprites>();
    if (sprites) return sprites->GetSprites();
    LogMgr::WarningLog("The template of the atlas {0} has no AtlasSprites component.", atlas);
    return std::nullopt;
}

}  // namespace

void AtlasManager::Init() { m_Default = GetSprite("ItemIco", "Default"); }

std::shared_ptr<Sprite> AtlasManager::GetSprite(const std::string& atlas, const std::string& sprite) {
    auto known = m_AtlasSprites.find(atlas);
    if (known == m_AtlasSprites.end()) {
        auto loaded = LoadAtlas(atlas);
        if (!loaded) return nullptr;
        known = m_AtlasSprites.insert_or_assign(atlas, std::move(*loaded)).first;
    }
    if (auto found = known->second.find(sprite); found != known->second.end()) return found->second;
    LogMgr::WarningLog("Can not found sprite({0}) in atlas({1}).", sprite, atlas);
    return m_Default;
}

std::shared_ptr<Sprite> AtlasManager::GetSprite(const std::string& path) {
    const auto parts = engine::Split(path, ':');
    if (parts.size() >= 2) return GetSprite(parts[0], parts[1]);
    LogMgr::WarningLog("Can not found sprite in path({0}).", path);
    return m_Default;
}

std::shared_ptr<Material> AtlasManager::UIGrey() {
    if (!m_UIGrey) m_UIGrey = std::make_shared<Material>(engine::Shader::Find("UI/Grey"));
    return m_UIGrey;
}

std::shared_ptr<Material> AtlasManager::RTMaterial() {
    if (!m_RTMaterial) {
        m_RTMaterial = CoreEntry::gResLoader()->Load<Material>(PATH_RT_MATERIAL);
        if (!m_RTMaterial) LogMgr::ConsoleError("no material at path :" + PATH_RT_MATERIAL);
    }
    return m_RTMaterial;
}
