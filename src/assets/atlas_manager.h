#pragma once
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/objects/object.h"
#include "engine/objects/single.h"
#include "engine/services/assets.h"
#include "engine/show/material.h"

using SpriteMap = std::unordered_map<std::string, std::shared_ptr<engine::Sprite>>;

// Holds the sprites of an atlas, as a component of the atlas's template.
class AtlasSprites : public engine::Component {
public:
    static void Describe(engine::Class<AtlasSprites>& c);
    // Returns the sprites by name without extension. Throws when two sprites have the same name.
    SpriteMap GetSprites() const;

    std::vector<std::shared_ptr<engine::Sprite>> Sprites;
};

// Provides the sprites of the interface by atlas and name. An atlas is loaded once and kept until asset packages
// are released.
class AtlasManager : public engine::Single<AtlasManager> {
public:
    static void Describe(engine::Class<AtlasManager>& c);
    void Init();

    // Returns null when the atlas is missing, and the default sprite when the atlas has no sprite of this name.
    std::shared_ptr<engine::Sprite> GetSprite(const std::string& atlas, const std::string& sprite);
    std::shared_ptr<engine::Sprite> GetSprite(const std::string& path);  // "ItemIco:Sword"
    std::shared_ptr<engine::Material> UIGrey();                          // the material of disabled icons
    std::shared_ptr<engine::Material> RTMaterial();  // the material of images that show a render texture
    void RemoveCache(const std::string& atlas) { m_AtlasSprites.erase(atlas); }
    void ClearCache() { m_AtlasSprites.clear(); }

    static inline std::string PATH_UI_GREY = "Shaders/UI/UIGrey";
    static inline std::string PATH_RT_MATERIAL = "Material/RTMaterial";

private:
    std::unordered_map<std::string, SpriteMap> m_AtlasSprites;
    std::shared_ptr<engine::Sprite> m_Default;
    std::shared_ptr<engine::Material> m_UIGrey, m_RTMaterial;
};
