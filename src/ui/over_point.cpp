/*
 * Converts points of the scene into places for interface elements and finds the points where an
 * actor's texts start. A world point goes through the scene's camera to the screen and from there
 * through the interface's camera; `PutElement` then applies the result. Missing cameras give an
 * empty result or false.
 */
#include "ui/over_point.h"

#include "actor/base_tool.h"
#include "actor/kinds/main_player.h"
#include "actor/kinds/player_object.h"
#include "core/core_entry.h"
#include "engine/interface/rect_node.h"
#include "script/config/config_data_mgr.h"
#include "ui/panels/panel_mgr.h"
#include "view/camera/camera_mgr.h"

using engine::Node;
using engine::SceneObject;
using engine::Vec3;

Vec3 OverPoint(Vec3 world, const engine::Camera& scene, const engine::Camera& interface) {
    Vec3 seen = scene.WorldToScreen(world);
    // On a screen of 1920 by 1080 this gives (-19200, -10800), with a depth of 1 in front of the
    // camera.
    if (seen.z <= 0) seen = {-10.0f * float(scene.pixelWidth()), -10.0f * float(scene.pixelHeight()), 1};
    return interface.ScreenToWorld(seen);
}

std::optional<Vec3> OverPoint(Vec3 world) {
    const engine::Camera* scene = CoreEntry::gCameraMgr()->MainCamera();
    const engine::Camera* interface = MainPanelMgr::Instance()->uiCamera.Get();
    if (!scene || !interface) return std::nullopt;
    return OverPoint(world, *scene, *interface);
}

void PutElement(Node* element, Vec3 place) {
    if (!element->AsRect()) return element->SetPosition(place);
    // The depth must be cleared in the parent's space; clearing the world's z would move the
    // element out of the plane of a turned or shifted parent.
    const Vec3 local = element->Parent() ? element->Parent()->ToLocal(place) : place;
    element->SetLocalPosition({local.x, local.y, 0});
}

std::optional<Vec3> TextPointOf(const SceneObject* owner, const std::string& nodeName) {
    const auto* actor = owner ? owner->Get<CActorObject>() : nullptr;
    // A null owner or an object without an actor gives an empty table, so the check below covers
    // these cases as well as a missing row.
    const LuaTable row = actor ? ConfigDataMgr::Instance()->Common().GetModelConfig(actor->m_resID) : LuaTable();
    if (!row) return std::nullopt;
    const Node* point = nodeName.empty() ? nullptr : owner->node()->Child(nodeName);
    if (!point) point = VRN_BaseTool::FindChildTransform(actor->object(), row.GetOr<std::string>("beHitPoint"));
    if (!point) point = owner->node()->Child("E_top");
    return point ? point->position() : Vec3(0);
}

// Compares screen positions, because left and right in the world depend on how the camera is
// turned. Equal x counts as not left, and a missing player or camera also gives false.
bool StandsLeftOfPlayer(const SceneObject& owner) {
    const CPlayerObject* player = MainPlayer();
    const engine::Camera* camera = CoreEntry::gCameraMgr()->MainCamera();
    if (!player || !camera || player->object() == &owner) return false;
    return camera->WorldToScreen(owner.node()->position()).x < camera->WorldToScreen(player->node()->position()).x;
}
