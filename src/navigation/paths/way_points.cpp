#include "navigation/paths/way_points.h"

#include <algorithm>
#include <functional>
#include <unordered_map>

namespace {

// Returns the cell of a way point, or null when a closed door blocks it. A way point on a cell that is always
// blocked counts: existing maps may need it.
const VRN_Node* OpenCell(VRN_Grid& grid, const VRN_WayPoint& point) {
    const VRN_Node& cell = grid.GetNodeByPosition(point.pos);
    return cell.canWalk || !point.isOnFreeCell ? &cell : nullptr;
}

// The way points in sight of a place, nearest first. Looks for walls only until it finds the next one, because
// that takes longest. Mostly the first point is in sight.
class PointsInSight {
public:
    PointsInSight(std::vector<VRN_WayPoint>& points, VRN_Grid& grid, engine::Vec2 pos)
        : grid_(grid), here_(grid.GetNodeByPosition(pos)) {
        heap_.reserve(points.size());
        for (VRN_WayPoint& point : points) heap_.emplace_back(glm::distance(point.pos, pos), &point);
        std::ranges::make_heap(heap_, std::greater{});
    }
    // Returns the next point for which the condition holds, null after the last one.
    template <class F>
    VRN_WayPoint* Next(F&& condition) {
        while (!heap_.empty()) {
            std::ranges::pop_heap(heap_, std::greater{});
            VRN_WayPoint* point = heap_.back().second;
            heap_.pop_back();
            const VRN_Node* cell = condition(*point) ? OpenCell(grid_, *point) : nullptr;
            if (cell && !grid_.HasBarrier(here_, *cell)) return point;
        }
        return nullptr;
    }

private:
    VRN_Grid& grid_;
    const VRN_Node& here_;
    std::vector<std::pair<float, VRN_WayPoint*>> heap_;
};

}  // namespace

VRN_WayPoints::VRN_WayPoints(const SceneEntitySetList& sets, VRN_Grid& grid) {
    std::vector<const SceneEntityConfig*> records;
    for (const auto& set : sets)
        if (set->type == ECT_WAYPOINT)
            for (const auto& record : set->entityList) records.push_back(record.get());
    wayPointsData.resize(records.size());
    std::unordered_multimap<int, VRN_WayPoint*> byId;
    for (std::size_t i = 0; i < records.size(); ++i) {
        wayPointsData[i].id = records[i]->index;
        wayPointsData[i].pos = {records[i]->position.x, records[i]->position.z};
        wayPointsData[i].isOnFreeCell = grid.GetNodeByPosition(wayPointsData[i].pos).canWalk;
        byId.emplace(records[i]->index, &wayPointsData[i]);
    }
    for (std::size_t i = 0; i < records.size(); ++i) {
        auto& neighbours = wayPointsData[i].neighbours;
        for (const int id : records[i]->neighbours.value_or(std::vector<int>()))
            for (auto [at, end] = byId.equal_range(id); at != end; ++at) neighbours.push_back(at->second);
        std::ranges::sort(neighbours);  // in the map's order, which decides between paths of the same length
    }
}

VRN_WayPoint* VRN_WayPoints::GetNearPoint(VRN_Grid& grid, engine::Vec2 pos) {
    return PointsInSight(wayPointsData, grid, pos).Next([](const VRN_WayPoint&) { return true; });
}

// While no links lead to the last point, the search goes on from the next point in sight that it hasn't reached.
// If there is none, the path ends at the next point in sight of the goal that it has reached.
const std::vector<VRN_WayPoint*>& VRN_WayPoints::FindPath(VRN_Grid& grid, engine::Vec2 from, engine::Vec2 to) {
    const auto isReached = [this](const VRN_WayPoint& point) { return search.IsClosed(point); };
    PointsInSight starts(wayPointsData, grid, from), ends(wayPointsData, grid, to);
    search.Start();
    VRN_WayPoint* end = ends.Next(std::not_fn(isReached));
    while (end && !isReached(*end))
        if (VRN_WayPoint* start = starts.Next(std::not_fn(isReached)))
            Search(grid, *start, *end);
        else
            end = ends.Next(isReached);
    path.clear();
    for (; end; end = end->parent) path.push_back(end);
    std::reverse(path.begin(), path.end());
    return path;
}

void VRN_WayPoints::Search(VRN_Grid& grid, VRN_WayPoint& from, const VRN_WayPoint& to) {
    search.Add(from);
    while (VRN_WayPoint* best = search.Take()) {
        if (best == &to) return;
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
}
