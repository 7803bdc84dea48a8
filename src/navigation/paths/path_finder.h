#pragma once
#include <vector>

#include "engine/services/math.h"

class VRN_Grid;

// How far an actor can walk along a line.
struct WalkReach {
    engine::Vec3 point{};
    bool isSlide = false;  // a wall is right ahead: the point leads along the wall
};

// Answers the movers' questions about the current map. Each mover owns a finder; finders hold no state.
class IPathFinder {
public:
    virtual ~IPathFinder() = default;

    // Returns the points to walk to, on the ground. The last point is the corner of the destination's cell. Empty
    // when there is no path.
    virtual std::vector<engine::Vec3> FindPath(engine::Vec3 srcPosition, engine::Vec3 destPosition) = 0;

    virtual bool IsBlocked(engine::Vec3 position);
    // Slides along a wall that is right ahead.
    virtual WalkReach LineSegmentDetection(engine::Vec3 segmentStart, engine::Vec3 segmentEnd);
    virtual float GetTerrainHeight(engine::Vec2 xzPosition);  // 0 where there is no ground
    float GetTerrainHeight(float x, float z) { return GetTerrainHeight(engine::Vec2(x, z)); }
};

// Finds paths over the map's way points. All movers but the local player's use this one.
class VRN_WayPointPathFinder : public IPathFinder {
public:
    std::vector<engine::Vec3> FindPath(engine::Vec3 srcPosition, engine::Vec3 destPosition) override;

private:
    std::vector<engine::Vec3> FindPath(VRN_Grid& grid, engine::Vec2 src, engine::Vec2 dest);
    engine::Vec3 OnGround(engine::Vec2 point) { return {point.x, GetTerrainHeight(point), point.y}; }
};

// Finds the local player's paths. They also lead through closed doors that open when the player walks against
// them.
class VRN_PlayerPathFinder : public VRN_WayPointPathFinder {
public:
    std::vector<engine::Vec3> FindPath(engine::Vec3 srcPosition, engine::Vec3 destPosition) override;
};

// Finds paths over the cells of the walk grid, without way points.
class VRN_AStarPathFinder : public IPathFinder {
public:
    // Jump point search.
    std::vector<engine::Vec3> FindPath(engine::Vec3 srcPosition, engine::Vec3 destPosition) override;
    // Plain A*: from each cell to its neighbours.
    std::vector<engine::Vec3> FindPathByAStar(engine::Vec3 srcPosition, engine::Vec3 destPosition);
};
