#include "navigation/paths/way_points.h"

#include <algorithm>
#include <queue>

namespace {

// Returns the cell of a way point, or null when a closed door blocks it. A way point on a cell that is always
// blocked counts: existing maps may need it.
const VRN_Node* OpenCell(VRN_Grid& grid, const VRN_WayPoint& point) {
    const VRN_Node& cell = grid.GetNodeByPosition(point.pos);
    return cell.canWalk || !point.isOnFreeCell ? &cell : nullptr;
}

}  // namespace

VRN_WayPoints::VRN_WayPoints(const SceneEntitySetList& sets, VRN_Grid& grid) {
    std::vector<const SceneEntityConfig*> records;
    for (const auto& set : sets)
        if (set->type == ECT_WAYPOINT)
            for (const auto& record : set->entityList) records.push_back(record.get());
    wayPointsData.resize(records.size());
    for (std::size_t i = 0; i < records.size(); ++i) {
        wayPointsData[i].id = records[i]->index;
        wayPointsData[i].pos = {records[i]->position.x, records[i]->position.z};
        wayPointsData[i].isOnFreeCell = grid.GetNodeByPosition(wayPointsData[i].pos).canWalk;
    }
    for (std::size_t i = 0; i < records.size(); ++i)
        if (const auto& ids = records[i]->neighbours)
            for (VRN_WayPoint& other : wayPointsData)
                if (&other != &wayPointsData[i] && std::find(ids->begin(), ids->end(), other.id) != ids->end()) {
                    wayPointsData[i].neighbours.push_back(&other);
                    wayPointsData[i].isLinked = other.isLinked = true;
                }
}

// Tries the points in the order of their distance, because looking for walls takes longest. Mostly the first one
// is in sight.
VRN_WayPoint* VRN_WayPoints::GetNearPoint(VRN_Grid& grid, engine::Vec2 pos, bool onlyLinked) {
    const VRN_Node& from = grid.GetNodeByPosition(pos);
    std::vector<std::pair<float, VRN_WayPoint*>> points;
    for (VRN_WayPoint& point : wayPointsData)
        if (point.isLinked || !onlyLinked) points.emplace_back(glm::distance(point.pos, pos), &point);
    std::priority_queue nearest(std::greater{}, std::move(points));
    for (; !nearest.empty(); nearest.pop()) {
        VRN_WayPoint* point = nearest.top().second;
        const VRN_Node* cell = OpenCell(grid, *point);
        if (cell && !grid.HasBarrier(from, *cell)) return point;
    }
    return nullptr;
}

const std::vector<VRN_WayPoint*>& VRN_WayPoints::FindPath(VRN_Grid& grid, VRN_WayPoint& from, VRN_WayPoint& to) {
    path.clear();
    search.Start(from);
    while (VRN_WayPoint* best = search.Take()) {
        if (best == &to) {
            for (VRN_WayPoint* point = best; point; point = point->parent) path.push_back(point);
            std::reverse(path.begin(), path.end());
            break;
        }
        const VRN_Node& cell = grid.GetNodeByPosition(best->pos);
        for (VRN_WayPoint* next : best->neighbours) {
            // Tested in each search, because doors open and close.
            if (search.IsClosed(*next)) continue;
            const VRN_Node* nextCell = OpenCell(grid, *next);
            if (!nextCell || grid.HasBarrier(cell, *nextCell)) continue;
            search.Offer(*next, *best, best->gCost + glm::distance(best->pos, next->pos),
                         glm::distance(next->pos, to.pos));
        }
    }
    return path;
}
