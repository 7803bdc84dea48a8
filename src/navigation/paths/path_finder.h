#pragma once
#include <vector>

#include "engine/services/math.h"

// How far one can walk along a line.
struct WalkReach {
    engine::Vec3 point{};
    bool isSlide = false;  // a wall is right ahead: the point lies beside it
};

// What movers ask about the current map. Each owns a finder; finders hold no state.
class IPathFinder {
public:
    virtual ~IPathFinder() = default;

    // The points to walk to, on the ground; the last one is the corner of the destination's cell. Empty when no
    // way leads there.
    virtual std::vector<engine::Vec3> FindPath(engine::Vec3 srcPosition, engine::Vec3 destPosition) = 0;

    virtual bool IsBlocked(engine::Vec3 position);
    virtual WalkReach LineSegmentDetection(engine::Vec3 segmentStart, engine::Vec3 segmentEnd);  // slides
    virtual float GetTerrainHeight(engine::Vec2 xzPosition);  // 0 where no ground lies
    float GetTerrainHeight(float x, float z) { return GetTerrainHeight(engine::Vec2(x, z)); }
};

// By the map's way points: the one in use.
class VRN_WayPointPathFinder : public IPathFinder {
public:
    std::vector<engine::Vec3> FindPath(engine::Vec3 srcPosition, engine::Vec3 destPosition) override;
};

// By the cells of the walk grid alone.
class VRN_AStarPathFinder : public IPathFinder {
public:
    // Jumps over open ground from corner to corner.
    std::vector<engine::Vec3> FindPath(engine::Vec3 srcPosition, engine::Vec3 destPosition) override;
    // Cell by cell.
    std::vector<engine::Vec3> FindPathByAStar(engine::Vec3 srcPosition, engine::Vec3 destPosition);
};
