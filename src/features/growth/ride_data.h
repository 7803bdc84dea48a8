#pragma once
#include <map>

#include "core/role_model.h"
#include "engine/services/math.h"
#include "features/fields.h"

struct MsgData_sChangeRideId;
struct MsgData_sChangeRideState;
struct MsgData_sRideInfo;
struct MsgData_sRideLvlUpInfo;
struct MsgData_sRideSpecial;
struct MsgData_sUseAttrDan;

// A special mount: the player doesn't get it by raising the stage.
struct FeatureRideInfo : engine::Shared {
    FIELDS((RideID, i32), (Time, i64), (Level, i32))
};

// The local player's mounts.
class RideData : public RoleModel {
public:
    // Stage: 0 before the first mount; RideID: the mount that is shown; RideState: 1 while the player rides.
    FIELDS((Stage, i32), (StarProgress, i32), (PillNum, i32), (PillNumPercent, i32), (RideID, i32),
           (RideState, i32), (UpLevelNum, i32))
    i64 Power = 0;
    std::map<int, std::shared_ptr<FeatureRideInfo>> FeatureRides;

    RideData();
    void RegisterNetMsg();

    std::shared_ptr<FeatureRideInfo> GetFeatureRideInfo(int id) const;
    bool IsCanAdvance() const;  // true when there is a next stage and the bag contains its price
    // True when the position is on another map, or so far away that the player should mount. Map 0 is the current
    // map.
    static bool CheckMountDistance(int map, engine::Vec3 position);
    // Asks the server to let the player ride (1) or dismount (0). Sends nothing when `state` is already the
    // current one, during a morph, or between two maps.
    void SendChangeRideStateRequest(int state);

    static void TriggerEventRideInfo();
    static void TriggerEventRideStageChange(int state);
    static void TriggerEventRideUseAttrDan(int type);
    static void TriggerEventLevelUp(int result, int type, const std::string& old);  // old: "stage#stars"
    static void TriggerEventChangeID(int id, int state);

    void OnInitData(const MsgData_sRideInfo& info);
    void OnAddRide(const MsgData_sRideSpecial& ride);

    static void Describe(engine::Class<RideData>& c);

private:
    void OnChangeRideState(const MsgData_sChangeRideState& change);
    void OnRideLevelUp(const MsgData_sRideLvlUpInfo& answer);
    void OnChangeRideID(const MsgData_sChangeRideId& change);
    void OnUseAttrDan(const MsgData_sUseAttrDan& answer);
    void OnCastSkill(EventArg event);
    void Forget() { *this = RideData(); }
};
