#pragma once
#include <optional>

#include "engine/objects/single.h"
#include "navigation/paths/path_finder.h"
#include "navigation/paths/walk_grid.h"
#include "navigation/paths/way_points.h"

// The current map's walk grid and way points. Without a grid nothing is blocked and no path is found.
class VRN_SceneDataMgr : public engine::Single<VRN_SceneDataMgr> {
public:
    void LoadSceneData();  // for the map that is being entered

    VRN_Grid* SceneGrid() { return sceneGrid ? &*sceneGrid : nullptr; }  // null: the map has none
    VRN_WayPoints* SceneWayPoint() { return sceneWayPoint ? &*sceneWayPoint : nullptr; }
    float NodeSize() const { return sceneGrid ? sceneGrid->nodeSize() : 0; }
    float ReciproCalSize() const { return sceneGrid ? sceneGrid->reciprocalSize() : 0; }

    bool IsBlocked(engine::Vec3 pos);
    // Returns `place`, or a free place beside it when it is blocked: the nearest one, if possible on the side of
    // `from`.
    engine::Vec3 FreePlaceAt(engine::Vec3 place, engine::Vec3 from);
    // Returns `to` when the player may be sent there, and nothing when it is blocked. Points on other maps aren't
    // checked.
    std::optional<engine::Vec3> GetNearPoint(int sendID, engine::Vec3 to);
    // How far an actor can walk towards `endPos`: at most nine tenths of the way. With `useSlide` an actor that
    // can't leave its cell goes round the wall, in one direction until it is free. From a blocked cell, on which a
    // door has closed, it goes to a free one.
    WalkReach LineSegementDection(engine::Vec3 startPos, engine::Vec3 endPos, bool useSlide);

private:
    engine::Vec3 LeaveBlockedCells(engine::Vec3 startPos, engine::Vec3 endPos);
    engine::Vec3 GetSliderPosition(engine::Vec3 startPos, engine::Vec3 endPos);

    int mapID = 0;  // the map of this data: still the previous one while the player leaves it
    std::optional<VRN_Grid> sceneGrid;
    std::optional<VRN_WayPoints> sceneWayPoint;
    std::optional<engine::Vec2> reviseDir;  // direction of the slide that is under way
};
