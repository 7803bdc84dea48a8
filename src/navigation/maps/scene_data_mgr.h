#pragma once
#include <optional>

#include "engine/objects/single.h"
#include "navigation/paths/path_finder.h"
#include "navigation/paths/walk_grid.h"
#include "navigation/paths/way_points.h"

// The current map's walk grid and way points. Without a grid nothing is blocked and no path is found.
class VRN_SceneDataMgr : public engine::Single<VRN_SceneDataMgr> {
public:
    void LoadSceneData();  // those of the map that is being entered

    VRN_Grid* SceneGrid() { return sceneGrid ? &*sceneGrid : nullptr; }  // null: the map has none
    VRN_WayPoints* SceneWayPoint() { return sceneWayPoint ? &*sceneWayPoint : nullptr; }
    float NodeSize() const { return sceneGrid ? sceneGrid->nodeSize() : 0; }
    float ReciproCalSize() const { return sceneGrid ? sceneGrid->reciprocalSize() : 0; }

    bool IsBlocked(engine::Vec3 pos);
    // Whether one may be sent to the point, and to where; the target itself or none.
    std::optional<engine::Vec3> GetNearPoint(int sendID, engine::Vec3 to);
    // How far one can walk towards the end: at most nine tenths of the way. With `useSlide` one whose way ends in
    // his own cell goes round the wall, in one direction until he is free.
    WalkReach LineSegementDection(engine::Vec3 startPos, engine::Vec3 endPos, bool useSlide);

private:
    engine::Vec3 GetSliderPosition(engine::Vec3 startPos, engine::Vec3 endPos);

    std::optional<VRN_Grid> sceneGrid;
    std::optional<VRN_WayPoints> sceneWayPoint;
    std::optional<engine::Vec2> reviseDir;  // of the slide that is under way
};
