#pragma once
#include <optional>
#include <vector>

#include "core/event_mgr.h"
#include "core/event_parameter.h"
#include "engine/objects/single.h"
#include "engine/services/math.h"

class CPlayerObject;

// Walks the local player to any map: from portal to portal, and on after each load, until the player arrives. The
// joystick, a logout and a change of maps without the expected portal end the journey.
class VRN_CrossScenePathFinder : public engine::Single<VRN_CrossScenePathFinder> {
public:
    void Init();

    // With `toDest` the player also walks to `destPosition` on the last map, or to `otherwise` when no path leads
    // to `destPosition`. If both are blocked, the player walks to the nearest free place.
    void StartPathFinder(int destMapID, engine::Vec3 destPosition, bool toDest,
                         std::optional<engine::Vec3> otherwise = {});
    void CancelMove() { stage_ = Stage::Over; }  // the current walk still goes on to its end
    // Ends the journey because the player walks to `goal` instead, on this map. The mount depends on this target.
    void WalkInstead(engine::Vec3 goal) {
        CancelMove();
        goals_.clear();
        targetMapID = map_, targetPostion = goal;
    }
    // Called when the server refuses a portal. It also does so when it has just put the player back, too far away:
    // then the player walks to the portal again.
    void OnRefusal(bool isInside);
    // Called when the map is loaded, when the player has landed there, and after the last cutscene, which may need
    // the player: then the journey goes on.
    void OnArrival();
    bool IsArriving() const { return stage_ == Stage::Arrives; }  // walks on as soon as the player is on the map
    int TargetMapID() const { return targetMapID; }
    engine::Vec3 TargetPosition() const { return targetPostion; }
    std::optional<engine::Vec3> NextPortal() const;  // where the journey leaves this map; empty when it doesn't
    // Returns the places to which the walk may lead on this map: a portal, or the target and its alternative.
    // Empty when the player stands, or walks for another reason.
    std::vector<engine::Vec3> Goals() const;

    struct Portal {
        engine::Vec3 place;
        int map;        // to which it leads
        bool isClosed;  // the player's level is too low for it
    };
    // Returns the portals of the start map that lead to the next map, on the route with the fewest portals. On the
    // destination map there are none. `nullopt`: there is no route.
    static std::optional<std::vector<Portal>> AnalysePath(int startMapID, int destMapID);

private:
    void OnLoadBegins();
    void OnConfirmed() { isConfirmed_ = true; }
    void WalkOn();  // to the next portal, or on the last map to the target
    bool Begin();
    bool IsAtPortal() const;
    // Returns where the journey leads on this map. The player walks to the first place to which a path leads.
    std::vector<engine::Vec3> Leg() const;

    enum class Stage { Over, Walks, Arrives };  // `Arrives`: the next map loads, or the player lands there
    Stage stage_ = Stage::Over;
    int map_ = 0;              // where the player walks now
    bool isConfirmed_ = true;  // the server knows that the player is there
    bool isInPortal_ = false;  // at the start, the player was waiting for a portal to another map
    // All lead to the next map, the nearest open one first. Once the player walks, only the one to which a path
    // leads.
    std::vector<Portal> mPortals;
    std::vector<engine::Vec3> targets_;  // on the last map; empty when the player only goes to the map
    int targetMapID = 0;
    engine::Vec3 targetPostion{};
    std::vector<engine::Vec3> goals_;  // see `Goals`: those of the last walk that a journey began on this map
    engine::Vec3 endOfPath_{};         // the end of that walk's path, by which `Goals` recognises the walk
    Listeners events_;
};
