/*
 * Sets up the model of an entity, places it, shows or hides it, changes its materials and returns
 * it to its pool. Init collects the renderers once, and the functions for visibility and materials
 * work on these lists, so meshes added later aren't affected. The shadow is handled separately.
 * RecycleObj ends the entity's life.
 */
#include "actor/entity.h"

#include "actor/base_tool.h"
#include "core/core_entry.h"
#include "engine/show/renderer.h"
#include "view/effects/entity_shadow.h"
#include "world/preload_pool.h"

namespace {

constexpr int kKeepsItsMaterials = 22;  // layer of the objects whose materials `SetMaterial…` doesn't change

void Enable(const auto& renderers, bool on) {
    // Entries can be null, so each is checked before use.
    for (const auto& renderer : renderers)
        if (renderer) renderer->SetEnabled(on);
}

engine::Color ColorOf(std::uint32_t rgba) {
    // The highest byte is red and the lowest alpha: 0xFF800000 gives red 1, green about 0.5, blue
    // 0 and alpha 0.
    return {(rgba >> 24) / 255.0f, (rgba >> 16 & 255) / 255.0f, (rgba >> 8 & 255) / 255.0f, (rgba & 255) / 255.0f};
}

}  // namespace

void CEntity::Init(int resID, int configID, std::int64_t server, const std::string&, bool, bool isSimple) {
    serverID = server;
    m_resID = resID;
    m_ConfigID = configID;
    m_IsSimple = isSimple;
    // Each Init draws a new number, so a reused model doesn't keep its old id.
    m_nEntity = CoreEntry::gBaseTool()->GetIntQueueValue();
    // Before the shadow is added: it is borrowed, and must not be switched off with the model.
    m_allSkinnedMesh = object()->AllBelow<engine::SkinnedRenderer>();
    m_allMeshRender = object()->AllBelow<engine::MeshRenderer>();
    if (m_shadowType) {
        m_blodShadow = object()->GetOrAdd<EntityShadow>();
        m_blodShadow->Init(this, m_shadowType);
        m_blodShadow->ShowShadow();
    }
    // Comes after the lists are filled, and switches on renderers that an earlier HideSelf left
    // off.
    ShowSelf();
}

void CEntity::ShowSelf() {
    Enable(m_allSkinnedMesh, true);
    Enable(m_allMeshRender, true);
}

void CEntity::HideSelf() {
    Enable(m_allSkinnedMesh, false);
    Enable(m_allMeshRender, false);
}

void CEntity::SetPosition(float x, float z) {
    // The search uses the current height as that of the feet. From a height of 7, SetPosition(10,
    // 20) looks at (10, 7, 20); if there is no ground, the entity lands at height 0.
    node()->SetPosition({x, VRN_BaseTool::GroundToWalkOn({x, node()->position().y, z}).value_or(0), z});
}
void CEntity::SetPosition(engine::Vec3 position) { node()->SetPosition(position); }

void CEntity::HideBlobShadow() {
    // There is no shadow before Init or when `m_shadowType` is 0.
    if (m_blodShadow) m_blodShadow->HideShadow();
}
void CEntity::ShowBlobShadow() {
    if (m_blodShadow) m_blodShadow->ShowShadow();
}

void CEntity::StealthSelf(bool bStealth) {
    // The opaque case passes an empty key, so its 0 is never written.
    if (bStealth)
        SetMaterialShader("OrvekMobile/CharacterAlpha", "_BodyAlpha", 0.5f);
    else
        SetMaterialShader("OrvekMobile/Character", "", 0);
}

void CEntity::SetMaterialShader(const std::string& shader, const std::string& key, float value) {
    for (const auto& renderer : m_allSkinnedMesh) {
        if (!renderer || renderer->object()->layer == kKeepsItsMaterials) continue;
        const auto material = renderer->OwnMaterial();
        if (!material) continue;
        if (!shader.empty()) material->shader = engine::Shader::Find(shader);
        if (key.empty()) continue;
        // For a color key the number is a packed color: 65280, or 0x0000FF00, means blue 1 and
        // everything else 0.
        if (key.find("Color") != key.npos)
            material->Set(key, ColorOf(std::uint32_t(engine::TruncToInt(value))));
        else
            material->Set(key, value);
    }
}

void CEntity::SetMaterialColor(const std::string& shader, const std::string& key, engine::Color color) {
    for (const auto& renderer : m_allSkinnedMesh) {
        if (!renderer || renderer->object()->layer == kKeepsItsMaterials) continue;
        // Takes the second material if there are several, otherwise the only one.
        const auto material = renderer->OwnMaterial(renderer->materials.size() > 1 ? 1 : 0);
        if (!material) continue;
        if (!shader.empty()) material->shader = engine::Shader::Find(shader);
        if (!key.empty()) material->Set(key, color);
    }
}

void CEntity::RecycleObj() {
    // Must come first, since recycling destroys this component.
    HideBlobShadow();
    CoreEntry::gObjPoolMgr()->VRN_RecycleObject(m_resID, object(), m_IsSimple);
}
