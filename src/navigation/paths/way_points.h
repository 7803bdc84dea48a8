#pragma once
#include <vector>

#include "navigation/paths/path_search.h"
#include "navigation/paths/walk_grid.h"
#include "script/gamedb/scene_entities.h"

struct VRN_WayPoint : SearchNotes<VRN_WayPoint> {
    int id = 0;
    engine::Vec2 pos{};                     // world (x, z)
    bool isOnFreeCell = false;              // while all doors are open
    std::vector<VRN_WayPoint*> neighbours;  // points that can be reached from here; not always the other way round
    bool isLinked = false;                  // to or from another point
};

// The way points of a map, linked by its makers.
class VRN_WayPoints {
public:
    VRN_WayPoints(const SceneEntitySetList& sets, VRN_Grid& grid);  // before the grid's doors close
    VRN_WayPoints(const VRN_WayPoints&) = delete;

    const std::vector<VRN_WayPoint>& Points() const { return wayPointsData; }
    // Returns the nearest way point in sight; with `onlyLinked`, the nearest one that has links. Like `FindPath`,
    // it ignores those inside closed doors.
    VRN_WayPoint* GetNearPoint(VRN_Grid& grid, engine::Vec2 pos, bool onlyLinked = false);
    // Returns the points from the first to the last, or none when no links lead there. Valid until the next
    // search.
    const std::vector<VRN_WayPoint*>& FindPath(VRN_Grid& grid, VRN_WayPoint& from, VRN_WayPoint& to);

private:
    std::vector<VRN_WayPoint> wayPointsData;
    OpenList<VRN_WayPoint> search;
    std::vector<VRN_WayPoint*> path;
};
