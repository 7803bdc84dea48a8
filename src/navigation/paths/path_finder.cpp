#include "navigation/paths/path_finder.h"

#include "core/common_tools.h"
#include "navigation/maps/scene_data_mgr.h"
#include "world/things/door_object.h"

using engine::Vec2;
using engine::Vec3;

bool IPathFinder::IsBlocked(Vec3 position) { return VRN_SceneDataMgr::Instance()->IsBlocked(position); }

WalkReach IPathFinder::LineSegmentDetection(Vec3 segmentStart, Vec3 segmentEnd) {
    return VRN_SceneDataMgr::Instance()->LineSegementDection(segmentStart, segmentEnd, true);
}

float IPathFinder::GetTerrainHeight(Vec2 xzPosition) { return CommonTools::GetTerrainHeight(xzPosition); }

std::vector<Vec3> VRN_WayPointPathFinder::FindPath(Vec3 srcPosition, Vec3 destPosition) {
    VRN_Grid* grid = VRN_SceneDataMgr::Instance()->SceneGrid();
    if (!grid) return {};
    const Vec2 src(srcPosition.x, srcPosition.z), dest(destPosition.x, destPosition.z);
    std::vector<Vec3> path = FindPath(*grid, src, dest);
    if (!path.empty() || grid->GetNodeByPosition(src).canWalk) return path;
    // A door has closed on the actor: it leaves the blocked cells first, on the side from which a path leads on.
    for (const Vec2& side : {dest - src, src - dest}) {
        const VRN_Node* out = grid->GetWayOut(src, side);
        if (!out) break;
        path = FindPath(*grid, grid->Center(*out), dest);
        if (path.empty()) continue;
        path.insert(path.begin(), OnGround(grid->Center(*out)));
        break;
    }
    return path;
}

std::vector<Vec3> VRN_PlayerPathFinder::FindPath(Vec3 srcPosition, Vec3 destPosition) {
    std::vector<Vec3> path;
    DoorObjectMgr::Instance()->LetPlayerThrough(
        [&] { path = VRN_WayPointPathFinder::FindPath(srcPosition, destPosition); });
    return path;
}

std::vector<Vec3> VRN_WayPointPathFinder::FindPath(VRN_Grid& grid, Vec2 src, Vec2 dest) {
    const VRN_Node& srcCell = grid.GetNodeByPosition(src);
    const VRN_Node& destCell = grid.GetNodeByPosition(dest);
    if (!destCell.canWalk) return {};
    if (!grid.HasBarrier(srcCell, destCell)) return {OnGround(destCell.position)};

    const std::vector<VRN_WayPoint*>& way =
        VRN_SceneDataMgr::Instance()->SceneWayPoint()->FindPath(grid, src, dest);
    if (way.empty()) return {};

    // Leaves out the first or the last way point when nothing blocks the direct line to the next one.
    const auto sees = [&](const VRN_Node& cell, const VRN_WayPoint* point) {
        return !grid.HasBarrier(cell, grid.GetNodeByPosition(point->pos));
    };
    auto first = way.begin(), end = way.end();
    if (end - first > 1 && sees(srcCell, first[1])) ++first;
    if (end - first > 1 && sees(destCell, end[-2])) --end;
    std::vector<Vec3> path;
    path.reserve(std::size_t(end - first) + 1);
    for (; first != end; ++first) path.push_back(OnGround((*first)->pos));
    path.push_back(OnGround(destCell.position));
    return path;
}
