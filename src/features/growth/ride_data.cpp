/*
 * Holds the state of the player's mounts and asks the server to mount or dismount. A request
 * leaves RideState as it is; the value changes when a server message arrives. The message handlers
 * store new values first and fire their event last, so listeners can read the current state from
 * this object. RegisterNetMsg connects the mount messages, the skill event and the clean-up, which
 * replaces the whole state with a fresh object.
 */
#include "features/growth/ride_data.h"

#include "actor/player_data.h"
#include "core/game_event.h"
#include "features/growth/numbers.h"
#include "features/growth/tranform_mgr.h"
#include "features/items/numbers.h"
#include "features/model.h"
#include "handlers/front.h"
#include "messages/appearance.h"
#include "messages/growth.h"
#include "navigation/maps/map_mgr.h"
#include "script/bag_data_lua.h"
#include "script/config/config_data_mgr.h"
#include "sound/sound_mgr.h"
#include "ui/views/magic_key_drag.h"

namespace {

constexpr int kMountSound = 900009, kDismountSound = 900010;

VRN_RideDataConfig& Rides() { return ConfigDataMgr::Instance()->Ride(); }

}  // namespace

RideData::RideData() { events_.On(GE_SC_USE_ATTR_DAN, this, &RideData::OnUseAttrDan); }

void RideData::RegisterNetMsg() {
    CoreEntry::netMgr()->bind(this, &RideData::OnInitData, &RideData::OnAddRide, &RideData::OnChangeRideState,
                              &RideData::OnRideLevelUp, &RideData::OnChangeRideID);
    events_.On(GE_NOTIFY_CAST_SKILL, this, &RideData::OnCastSkill);
    events_.On(GE_CLEANUP_USER_DATA, this, &RideData::Forget);
}

// ---- queries

std::shared_ptr<FeatureRideInfo> RideData::GetFeatureRideInfo(int id) const {
    const auto ride = FeatureRides.find(id);
    return ride == FeatureRides.end() ? nullptr : ride->second;
}

bool RideData::IsCanAdvance() const {
    const LuaTable stage = Rides().GetRideConfig(Stage);
    // The last stage has no following row, so it can't advance. The sum is formed in 64 bits to
    // avoid an overflow.
    if (!stage || !Rides().GetRideConfig(int(i64(Stage) + 1))) return false;
    const auto cost = stage.GetOr<std::vector<int>>("consume_item");  // item id and number
    // The first two numbers count: {1001, 5} asks for 5 of item 1001 in the common bag. The size
    // is checked before either is read.
    return cost.size() >= 2 &&
           PlayerData::Instance()->BagDataLua().GetItemNumber(BagType::ITEM_BAG_TYPE_COMMON, cost[0]) >= cost[1];
}

bool RideData::CheckMountDistance(int map, engine::Vec3 position) {
    // Another map counts as far enough without measuring, even when there is no player object.
    if (map != 0 && map != MapMgr::Instance()->EnterMapId) return true;
    const engine::Node* player = PlayerData::Instance()->GetPlayer();
    if (!player) return false;
    const engine::Vec3 way = position - player->position();
    const float far = Rides().AutoMountDistance();
    // Height is ignored, and squares are compared to save the root. For a limit of 20, an offset
    // of x 12 and z 16 just suffices: 144 + 256 = 400.
    return way.x * way.x + way.z * way.z >= far * far;
}

// ---- mounting and dismounting

void RideData::SendChangeRideStateRequest(int state) {
    const MapMgr& map = *MapMgr::Instance();
    if (state == RideState || CoreEntry::gMorphMgr()->IsMorphing() || map.IsLoading || map.IsSwtichMap) return;
    Ask<MsgData_cChangeRideState>(state);
}

void RideData::OnChangeRideState(const MsgData_sChangeRideState& change) {
    const int state = change.RideState;
    // A repeated state must not fire the event or play the sound again.
    if (state == RideState) return;
    RideState = state;
    TriggerEventRideStageChange(state);
    SoundMgr::PlayUISound(state == 1 ? kMountSound : kDismountSound);
    LogMgr::Log("OnChangeRideState state:{0}", state);
}

void RideData::OnCastSkill(EventArg event) {
    CPlayerObject* player = MainPlayer();
    const engine::SceneObject* caster = event ? event->goParameter.Get() : nullptr;
    // An event without a caster doesn't match an existing player. With neither caster nor player
    // the two nulls match, which is why the player is tested again below.
    if (RideState != 1 || caster != (player ? player->object() : nullptr)) return;
    SendChangeRideStateRequest(0);
    // Runs without waiting for the server's answer, and even when the request was held back, for
    // example during a map change.
    if (player) player->GetDownHorse(true);
}

// ---- server messages

void RideData::OnInitData(const MsgData_sRideInfo& info) {
    CopySame(info, *this);
    // The message carries the full list, so special mounts that it lacks must disappear.
    FeatureRides.clear();
    for (const auto& ride : info.FeatureRideList)
        CopySame(*ride, *(FeatureRides[ride->RideID] = std::make_shared<FeatureRideInfo>()));
    TriggerEventRideInfo();
    if (info.Stage == 0)
        MagicKeyDrag::AddCache(Rides().GetModelID(1));  // load it ahead: panels will show the first mount
}

void RideData::OnAddRide(const MsgData_sRideSpecial& ride) {
    auto& known = FeatureRides[ride.RideID];
    // A known mount is updated in place, so pointers from GetFeatureRideInfo stay current.
    if (!known) known = std::make_shared<FeatureRideInfo>();
    CopySame(ride, *known);
    TriggerEventRideInfo();
}

void RideData::OnRideLevelUp(const MsgData_sRideLvlUpInfo& answer) {
    LogMgr::Log("OnRideLevelUp result:{0} uptype:{1}", answer.Result, answer.UpType);
    // Must be built before the fields change, because listeners get it as the former state: stage
    // 3 with 4 stars gives "3#4".
    const std::string old = engine::Format("{0}#{1}", Stage, StarProgress);
    if (answer.Result == 0) {
        // Compares with the old Stage, so it must precede the assignment. Going from 3 to 4 shows
        // mount 4, while a gain of stars within stage 3 keeps the mount that the player had.
        if (answer.RideLevel > Stage) RideID = answer.RideLevel;  // show the new stage's mount
        Stage = answer.RideLevel;
        StarProgress = answer.StarProgress;
        UpLevelNum = answer.UpLevelNum;
        Report("RideSystem", "RideSystem_Level : accountId:", ";  rideLevel:", Stage,
               ";  mStarProgress:", StarProgress, ";  mUpLevelNum:", UpLevelNum);
    }
    // Fires for a failed attempt too. Listeners must check the result, since the fields are then
    // unchanged.
    TriggerEventLevelUp(answer.Result, answer.UpType, old);
}

void RideData::OnChangeRideID(const MsgData_sChangeRideId& change) {
    RideID = change.ID;
    // Sets the riding state without the stage event or a sound. A later state message with the
    // same value is then ignored as a repeat.
    RideState = change.State;
    TriggerEventChangeID(change.ID, change.State);
}

void RideData::OnUseAttrDan(const MsgData_sUseAttrDan& answer) {
    const bool isForMounts = answer.Type == AttrDanType::Ride || answer.Type == AttrDanType::RidePer;
    // The same event reports pills of other types, which PerfusionMgr counts. Here just the two
    // for mounts matter.
    if (answer.Result != 0 || !isForMounts) return;
    (answer.Type == AttrDanType::Ride ? PillNum : PillNumPercent) = answer.PillNumber;
    TriggerEventRideUseAttrDan(answer.Type);
}

// ---- events

void RideData::TriggerEventRideInfo() { Fire(GE_RIDE_INFO, EventParameter::Get()); }
void RideData::TriggerEventRideStageChange(int state) { Fire(GE_RIDE_STAGE_CHANGE, state); }
void RideData::TriggerEventRideUseAttrDan(int type) { Fire(GE_RIDE_USE_ATTR_DAN, type); }

void RideData::TriggerEventLevelUp(int result, int type, const std::string& old) {
    Fire(GE_RIDE_LEVEL_UP, [&](EventParameter& p) {
        p.intParameter = result;
        p.intParameter1 = type;
        p.stringParameter = old;
    });
}

void RideData::TriggerEventChangeID(int id, int state) {
    Fire(GE_RIDE_CHANGE_RIDE, [&](EventParameter& p) {
        p.intParameter = id;
        p.intParameter1 = state;
    });
}
