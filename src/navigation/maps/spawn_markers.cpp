#include "navigation/maps/spawn_markers.h"

using engine::Vec3;

// ---- the rectangle

void RectangleZone::OnBegin() {
    object()->GetOrAdd<engine::MeshRenderer>()->SetOwnMaterial(
        std::make_shared<engine::Material>(engine::Shader::Find("VertexColor")));
    trigZoneMesh = std::make_shared<engine::Mesh>();
    trigZoneMesh->name = "RectangleZoneMesh";
    Get<engine::MeshRenderer>()->mesh = trigZoneMesh;
    Get<engine::MeshRenderer>()->SetEnabled(bShowState);
    UpdateMeshData();
}

void RectangleZone::OnRemove() {
    if (auto* renderer = Get<engine::MeshRenderer>()) renderer->mesh.reset();
}

void RectangleZone::SetZonePoint(Vec3 minP, Vec3 maxP) {
    minPoint = minP;
    maxPoint = maxP;
    UpdateMeshData();
}

void RectangleZone::UpdateMeshData() {
    if (!trigZoneMesh) return;
    const Vec3 low = minPoint, high = maxPoint;
    trigZoneMesh->vertices = {low, {low.x, low.y, high.z}, {high.x, high.y, low.z}, high};
    trigZoneMesh->triangles = {0, 1, 2, 1, 3, 2};
    trigZoneMesh->colors.assign(4, rectangleColor);
}

void RectangleZone::SetShowState(bool bShow) {
    auto* renderer = Get<engine::MeshRenderer>();
    if (renderer && bShow != bShowState) renderer->SetEnabled(bShow);
    bShowState = bShow;
}

// ---- the markers

namespace {

void ShowZone(engine::Component& marker, bool selected, Vec3 low, Vec3 high) {
    auto* zone = marker.Get<RectangleZone>();
    if (!zone) return;
    zone->SetShowState(selected);
    if (selected) zone->SetZonePoint(low, high);
}

}  // namespace

void SpawnWave::OnBegin() { ShowZone(*this, false, {}, {}); }

void SpawnWave::OnTick() {
    ShowZone(*this, selectInEditor && triggerType == ZONE, {arg1, arg2, arg3}, {arg4, arg5, arg6});
}

void SpawnZone::OnBegin() { ShowZone(*this, false, {}, {}); }

void SpawnZone::OnTick() { ShowZone(*this, selectInEditor, minimumPos, maximumPos); }

void VRN_SceneDetailObject::OnWake() {
    childrenTransform = node()->Children();
    childrenActive.assign(childrenTransform.size(), true);
}
