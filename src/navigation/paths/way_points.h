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
};

// The way points of a map, linked by its makers.
class VRN_WayPoints {
public:
    VRN_WayPoints(const SceneEntitySetList& sets, VRN_Grid& grid);  // before the grid's doors close
    VRN_WayPoints(const VRN_WayPoints&) = delete;

    const std::vector<VRN_WayPoint>& Points() const { return wayPointsData; }
    // Returns the nearest way point in sight. Like `FindPath`, it ignores those inside closed doors.
    VRN_WayPoint* GetNearPoint(VRN_Grid& grid, engine::Vec2 pos);
    // Returns the points from one place to the other, or none when no links lead there. Valid until the next
    // search. They begin and end with the nearest points in sight, unless links are missing there.
    const std::vector<VRN_WayPoint*>& FindPath(VRN_Grid& grid, engine::Vec2 from, engine::Vec2 to);

private:
    void Search(VRN_Grid& grid, VRN_WayPoint& from, const VRN_WayPoint& to);

    std::vector<VRN_WayPoint> wayPointsData;
    OpenList<VRN_WayPoint> search;
    std::vector<VRN_WayPoint*> path;
};
