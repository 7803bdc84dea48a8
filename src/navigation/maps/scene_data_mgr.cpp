/*
 * Tells where actors can stand on the current map and how far they can walk. LoadSceneData has to
 * run for each map, because the other methods look up cells in the grid that it reads.
 * LineSegementDection samples the way ahead; an actor that can't leave its cell is passed to
 * LeaveBlockedCells if that cell is blocked, otherwise to GetSliderPosition. The direction of a
 * slide is kept in `reviseDir` from one call to the next. Where a Vec2 holds a position or
 * direction, its y is the z of the world.
 */
#include "navigation/maps/scene_data_mgr.h"

#include <algorithm>
#include <cmath>

#include "core/log_mgr.h"
#include "core/missing_content.h"
#include "core/text_asset.h"
#include "navigation/maps/map_files.h"
#include "navigation/maps/map_mgr.h"
#include "script/config/config_data_mgr.h"
#include "world/things/door_object.h"

using engine::Vec2;
using engine::Vec3;

void VRN_SceneDataMgr::LoadSceneData() {
    mapID = MapMgr::Instance()->EnterMapId;
    const LuaTable map = ConfigDataMgr::Instance()->Map().GetMapConfig(mapID);
    const std::string name = map.GetOr<std::string>("path"), path = "Data/MapData/" + name;
    const auto file = name.empty() ? std::nullopt : LoadText(path);
    // Dropped before any return, so that no way points of the previous map remain when the new
    // grid can't be loaded.
    sceneWayPoint.reset();
    if (!file) {
        // A map that names no grid is accepted silently; only a named file that can't be loaded is
        // reported.
        if (!name.empty()) TellBroken(engine::Format("The walk grid \"{0}\" is missing: nobody can walk", path));
        return sceneGrid.reset();
    }
    if (!sceneGrid) sceneGrid.emplace();
    try {
        sceneGrid->Read(*file);
    } catch (const std::exception& error) {
        TellBroken(engine::Format("The walk grid \"{0}\" is damaged: {1}", path, error.what()));
        TellSenseless(path);
        // Reading may have stopped halfway, so the grid is dropped instead of being used in part.
        return sceneGrid.reset();
    }
    const SceneEntitySetList* entities = MapEntities(mapID);
    // Needs the finished grid. A map without entities gets way points built from an empty list.
    sceneWayPoint.emplace(entities ? *entities : SceneEntitySetList(), *sceneGrid);
    DoorObjectMgr::Instance()->LoadDoors();  // closed doors block their cells
}

bool VRN_SceneDataMgr::IsBlocked(Vec3 pos) {
    if (!sceneGrid) return false;
    const VRN_Node* cell = sceneGrid->GetNodesNearPoint(pos.x, pos.z);
    // With a grid, a point that has no cell counts as blocked.
    return !cell || !cell->canWalk;
}

Vec3 VRN_SceneDataMgr::FreePlaceAt(Vec3 place, Vec3 from) {
    if (!IsBlocked(place)) return place;
    // The grid exists here, because IsBlocked returns false without one. The second argument is
    // the direction from `place` towards `from`.
    const VRN_Node* free = sceneGrid->GetWayOut({place.x, place.z}, {from.x - place.x, from.z - place.z});
    if (!free) return place;
    const Vec2 center = sceneGrid->Center(*free);
    return {center.x, place.y, center.y};
}

std::optional<Vec3> VRN_SceneDataMgr::GetNearPoint(int sendID, Vec3 to) {
    if (sendID != mapID)
        LogMgr::WarningLog("场景数据目前使用当前场景，应该改成sendID对应的数据");
    else if (IsBlocked(to))
        return std::nullopt;
    return to;
}

// ---- how far an actor can walk

WalkReach VRN_SceneDataMgr::LineSegementDection(Vec3 startPos, Vec3 endPos, bool useSlide) {
    // Without a grid the actor stays where it is, although IsBlocked then reports nothing as
    // blocked.
    if (!sceneGrid) return {startPos};
    const VRN_Node* start = sceneGrid->GetNodesNearPoint(startPos.x, startPos.z);
    const VRN_Node* last = start;
    Vec3 reached = startPos;
    const float stepX = (endPos.x - startPos.x) / 10, stepZ = (endPos.z - startPos.z) / 10;
    // Tests nine points, each a tenth of the way further. From x = 0 to 10 they lie at 1 to 9; if
    // the one at 4 is blocked, the actor reaches 3.
    for (int k = 1; k < 10; ++k) {
        const Vec3 point(startPos.x + stepX * float(k), startPos.y, startPos.z + stepZ * float(k));
        const VRN_Node* cell = sceneGrid->GetNodesNearPoint(point.x, point.z);
        if (!cell || !cell->canWalk) break;
        last = cell;
        reached = point;
    }
    // Cells are compared, not positions: this also holds when all nine points lie in the start
    // cell. A slide then replaces the point reached so far.
    if (last == start && useSlide) {
        if (!start || start->canWalk) return {GetSliderPosition(startPos, endPos), true};
        reached = LeaveBlockedCells(startPos, endPos);
    }
    // The actor got on without sliding or is leaving a blocked cell, so the next slide starts from
    // its own direction.
    reviseDir.reset();
    return {reached};
}

Vec3 VRN_SceneDataMgr::LeaveBlockedCells(Vec3 startPos, Vec3 endPos) {
    const Vec2 from(startPos.x, startPos.z), to(endPos.x, endPos.z);
    const VRN_Node* out = sceneGrid->GetWayOut(from, to - from);
    if (!out) return startPos;
    const Vec2 center = sceneGrid->Center(*out);
    // Goes no further than the requested move: from (0, 0) to (3, 4) allows 5 units towards the
    // centre of the free cell.
    return engine::MoveTowards(startPos, {center.x, startPos.y, center.y}, glm::distance(from, to));
}

namespace {

// The eight cells around one, counter-clockwise from +x when z points up.
constexpr struct { int x, z; } kAround[] = {{1, 0}, {1, 1}, {0, 1}, {-1, 1}, {-1, 0}, {-1, -1}, {0, -1}, {1, -1}};

// Which neighbours to try when a wall blocks a direction: the nearest directions first, never straight back.
constexpr struct Turn {
    int x, z;    // signs of the direction
    int longer;  // which side is longer: 1 x, -1 z, 0 neither
    // Indices into kAround. The row {1, 1, 1} is for a direction mostly along +x with some +z: it
    // tries +x, the diagonal between, +z, and then the two cells at right angles to that diagonal.
    // Index 5, the way back, is left out.
    int order[5];
} kTurns[] = {
    {0, 1, -1, {2, 1, 3, 0, 4}},  {0, -1, -1, {6, 5, 7, 4, 0}},  // directions along one axis
    {1, 0, 1, {0, 1, 7, 2, 6}},   {-1, 0, 1, {4, 5, 3, 6, 2}},   //
    {1, 1, 1, {0, 1, 2, 7, 3}},   {1, 1, 0, {1, 0, 2, 7, 3}},   {1, 1, -1, {2, 1, 0, 3, 7}},
    {1, -1, 1, {0, 7, 6, 1, 5}},  {1, -1, 0, {7, 0, 6, 1, 5}},  {1, -1, -1, {6, 7, 0, 5, 1}},
    {-1, 1, 1, {4, 3, 2, 5, 1}},  {-1, 1, 0, {3, 4, 2, 5, 1}},  {-1, 1, -1, {2, 3, 4, 1, 5}},
    {-1, -1, 1, {4, 5, 6, 3, 7}}, {-1, -1, 0, {5, 4, 6, 3, 7}}, {-1, -1, -1, {6, 5, 4, 7, 3}},
};
constexpr Turn kNowhere{0, 0, 0, {0, 0, 0, 0, 0}};

const Turn& TurnsFor(Vec2 direction) {
    // Tiny parts count as 0, so that a direction almost along an axis uses the row for that axis.
    // For (3, 1) the signs are 1 and 1, and x is longer.
    const auto sign = [](float v) { return v > 0.00001f ? 1 : v < -0.00001f ? -1 : 0; };
    const float x = std::abs(direction.x), z = std::abs(direction.y);
    const int longer = x > z ? 1 : x < z ? -1 : 0;
    const auto turn = std::find_if(std::begin(kTurns), std::end(kTurns), [&](const Turn& t) {
        return t.x == sign(direction.x) && t.z == sign(direction.y) && t.longer == longer;
    });
    return turn != std::end(kTurns) ? *turn : kNowhere;
}

}  // namespace

Vec3 VRN_SceneDataMgr::GetSliderPosition(Vec3 startPos, Vec3 endPos) {
    const VRN_Node* start = sceneGrid->GetNodesNearPoint(startPos.x, startPos.z);
    if (!start) return startPos;
    const Vec2 ahead(endPos.x - startPos.x, endPos.z - startPos.z);
    // While a slide is under way, its stored direction counts instead of `endPos`. An actor
    // heading for +x with a wall there may take the cell at (1, 1); the next call then tries (1,
    // 1) first and +x second.
    for (int side : TurnsFor(reviseDir.value_or(ahead)).order) {
        const VRN_Node* next = sceneGrid->Find(start->x + kAround[side].x, start->y + kAround[side].z);
        if (!next || !next->canWalk) continue;
        const Vec2 center = sceneGrid->Center(*next);
        // From cell to cell: the direction from `startPos` changes on the way, and beside an oblique wall it would
        // lead back and forth.
        reviseDir = Vec2(kAround[side].x, kAround[side].z);
        return {center.x, startPos.y, center.y};
    }
    // None of the listed neighbours is free: the actor stays, and `reviseDir` keeps its value for
    // the next call.
    return startPos;
}
