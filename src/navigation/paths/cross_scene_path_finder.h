#pragma once
#include <optional>
#include <vector>

#include "core/event_mgr.h"
#include "core/event_parameter.h"
#include "engine/objects/single.h"
#include "engine/services/math.h"

class CPlayerObject;

// Walks the main player to any map: from portal to portal, on after each load, until he stands there. Taking the
// joystick ends it, and so does a logout.
class VRN_CrossScenePathFinder : public engine::Single<VRN_CrossScenePathFinder> {
public:
    void Init();

    // With `toDest` he walks on to the position within the map.
    void StartPathFinder(int destMapID, engine::Vec3 destPosition, bool toDest);
    void CancelMove() { bUserMul = false; }  // he finishes the walk that is under way
    int TargetMapID() const { return targetMapID; }
    engine::Vec3 TargetPosition() const { return targetPostion; }

    // The portals to take, one in each map but the last: the fewest that lead there. None when there is no way.
    static std::optional<std::vector<engine::Vec3>> AnalysePath(int startMapID, int destMapID);

private:
    void OnLoadBegins() { resume = Resume::AfterLoad; }
    void OnSceneLoaded();
    void OnSwitchEnd(EventArg event);
    void FindPath();
    bool Walk(engine::Vec3 position);

    // A load can report its end more than once, and the player may still have to arrive: each load leads one step
    // on.
    enum class Resume { No, AfterLoad, AfterArrival } resume = Resume::No;

    bool bUserMul = false;  // on the way to a portal
    std::vector<engine::Vec3> mPortals;
    std::size_t curIndex = 0;  // of the portal he walks to
    int targetMapID = 0;
    engine::Vec3 targetPostion{};
    bool bToTarget = false;
    Listeners events_;
};
