/*
 * Brings the main player to a place on this or another map, on foot or by teleport, and then calls
 * the order's action with 0 for an arrival or 1 for a failure. Both kinds of order pass through
 * Start, which first ends the previous one. OnTick then watches until the player is there or no
 * longer on the way, and the end of path finding can report a failure sooner. A cleanup of user
 * data drops all orders without calling their actions.
 */
#include "navigation/paths/auto_path_find_mgr.h"

#include <utility>

#include "activities/quests/task_mgr.h"
#include "actor/kinds/main_player.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/objects/frame.h"
#include "handlers/net_logic_game.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "navigation/maps/map_mgr.h"
#include "navigation/maps/scene_data_mgr.h"
#include "navigation/paths/cross_scene_path_finder.h"
#include "world/move_msg_hub.h"

using engine::Vec3;

namespace {

// Seconds that a flight may take to show its result, not counting the time while bFly is set or a
// map loads.
constexpr float kLanding = 5;

void StopPlayer() {
    if (MainPlayer()) MainPlayer()->StopMove(true);
}

// Copies only the numbers and the string. References to objects, such as goParameter, don't reach
// the action.
void CopyData(const EventParameter& from, EventParameter& to) {
    to.intParameter = from.intParameter;
    to.intParameter1 = from.intParameter1;
    to.intParameter2 = from.intParameter2;
    to.longParameter = from.longParameter;
    to.longParameter1 = from.longParameter1;
    to.longParameter2 = from.longParameter2;
    to.stringParameter = from.stringParameter;
}

}  // namespace

void AutoPathFindMgr::OnWake() {
    events_.On(GE_AUTO_PATH_FIND_STATE, this, &AutoPathFindMgr::OnPathFindStateChange);
    events_.On(GE_TELEPORT, this, &AutoPathFindMgr::OnTeleport);
    events_.On(GE_CLEANUP_USER_DATA, this, &AutoPathFindMgr::Forget);
}

Vec3 AutoPathFindMgr::GetNearPoint(Vec3 from, Vec3 pos, float r) {
    // Moves the point by r on both axes, toward the start: from (0, 0, 0) to (10, 0, 20) with r =
    // 1 it gives (9, 0, 19). Where a coordinate is equal in both, r is added.
    return {pos.x - (pos.x > from.x ? r : -r), pos.y, pos.z - (pos.z > from.z ? r : -r)};
}

Vec3 AutoPathFindMgr::BeforeTarget() const {
    return GetNearPoint(MainPlayer() ? MainPlayer()->GetPosition() : m_TargetPos, m_TargetPos, 1);
}

bool AutoPathFindMgr::AutoMoveToPos(Vec3 targetPos, int mapId, FinishAction action, EventParameterPtr extendData,
                                    float distance, bool clearFinishAction) {
    // During a flight the order is refused. Its action is neither stored nor called, so the caller
    // has to look at the result.
    if (VRN_MoveMsgHub::bFly) {
        StopPlayer();
        return false;
    }
    // Cleared before Start, which would otherwise call the previous order's action or queue it.
    if (clearFinishAction) m_Action = {};
    Start(targetPos, mapId, std::move(action), std::move(extendData), distance);
    VRN_CrossScenePathFinder::Instance()->StartPathFinder(m_TargetMapId, m_TargetPos, true, BeforeTarget());
    return true;
}

bool AutoPathFindMgr::AutoFlyToPos(Vec3 targetPos, int mapId, FinishAction action, EventParameterPtr extendData,
                                   float distance) {
    if (VRN_MoveMsgHub::bFly) return false;
    Start(targetPos, mapId, std::move(action), std::move(extendData), distance);
    // Only a target on the entered map is checked. For another map it is sent as it is.
    const bool isBlocked =
        m_TargetMapId == MapMgr::Instance()->EnterMapId && VRN_SceneDataMgr::Instance()->IsBlocked(m_TargetPos);
    const Vec3 dest = isBlocked ? BeforeTarget() : m_TargetPos;
    NetLogicGame::Instance()->SendTeleportRequest(1, m_TargetMapId, engine::TruncToInt(dest.x),
                                                  engine::TruncToInt(dest.z));
    // Without flight time IsOnTheWay asks for the player's path finding instead, so a refused
    // order soon ends as failed, unless the player is there already.
    if (VRN_MoveMsgHub::bFly) m_FlightTime = kLanding;  // else the request was refused here
    return true;
}

void AutoPathFindMgr::Start(Vec3 targetPos, int mapId, FinishAction action, EventParameterPtr extendData,
                            float distance) {
    m_Distance = distance;
    CoreEntry::gAutoAIMgr()->SetAutoFight(false);
    TaskMgr::Instance()->bRunAndTasking = false;
    StopPlayer();  // ends the previous walk and calls its action
    // That action may have ordered another walk, or the previous one hasn't even started. Call their actions
    // later: scripts that order a new walk each time would never end.
    if (m_IsAutoFinding) m_Replaced.push_back(TakeAction(HasArrived() ? 0 : 1));

    // Set only now, because TakeAction above clears it for the previous order.
    m_IsAutoFinding = true;
    m_FlightTime = 0;
    m_TargetPos = targetPos;
    // Map 0 stands for the one that the player has entered.
    m_TargetMapId = mapId ? mapId : MapMgr::Instance()->EnterMapId;
    m_Action = std::move(action);
    if (!extendData) return;
    CopyData(*extendData, m_ExtendData);
    EventParameter::Cache(std::move(extendData));
}

bool AutoPathFindMgr::IsThere() const {
    if (!MainPlayer()) return false;
    const Vec3 off = MainPlayer()->GetPosition() - m_TargetPos;
    // Heights don't count. With a distance of 2, a player who is off by 1 and 1.5 is there, since
    // 3.25 is less than 4.
    return off.x * off.x + off.z * off.z <= m_Distance * m_Distance;
}

bool AutoPathFindMgr::HasArrived() const {
    const MapMgr& map = *MapMgr::Instance();
    // The same coordinates exist on other maps, so they count only on the target's map and after
    // it has loaded.
    return map.hasArrived && !map.IsLoading && m_TargetMapId == map.EnterMapId && IsThere();
}

bool AutoPathFindMgr::IsOnTheWay() {
    // An order without flight time is a walk, which lasts as long as the player's path finding.
    if (m_FlightTime <= 0) return MainPlayer() && MainPlayer()->AutoPathFind();
    // The player's new place may arrive after the answer, and a new map has to load.
    if (!VRN_MoveMsgHub::bFly && !MapMgr::Instance()->IsLoading) m_FlightTime -= float(engine::Clock::Delta());
    return m_FlightTime > 0;
}

void AutoPathFindMgr::OnTick() {
    // The list is emptied before the calls. An action that orders another walk can thus add to it
    // without disturbing this loop, and that entry waits for the next tick.
    for (const End& end : std::exchange(m_Replaced, {})) end.Tell();
    if (!m_IsAutoFinding || VRN_CrossScenePathFinder::Instance()->IsArriving()) return;
    // Checked first, because path finding may have ended just by reaching the goal, which must not
    // count as a failure.
    if (HasArrived())
        Finish(0);
    else if (!IsOnTheWay())
        Finish(1);
}

void AutoPathFindMgr::OnPathFindStateChange() {
    // While the body changes, the state of path finding says nothing about the walk and must not
    // end it.
    if (!MainPlayer() || m_IsChangingBody) return;
    const bool finds = MainPlayer()->AutoPathFind() && !MainPlayer()->HasOrder();
    // Only the change from finding to not finding counts as an end. The new state is stored in any
    // case, for the next event.
    const bool ended = std::exchange(m_LastPathFindState, finds) && !finds;
    // When the player is near enough, the end is left to OnTick, which can report an arrival.
    if (ended && m_IsAutoFinding && m_FlightTime <= 0 && !IsThere()) Finish(1);
}

void AutoPathFindMgr::OnTeleport(EventArg event) {
    // With no time left, the next check in OnTick finds the player not on the way and reports a
    // failure.
    if (event->intParameter1 != 0) m_FlightTime = 0;  // the server refuses it
}

void AutoPathFindMgr::Forget() {
    m_Action = {};
    m_Replaced.clear();
    m_IsAutoFinding = false;
}

AutoPathFindMgr::End AutoPathFindMgr::TakeAction(int finishType) {
    m_IsAutoFinding = false;
    // The action is moved out, so no order can hand it over twice, and the data is copied, so a
    // new order can't change what this action receives.
    End end{std::exchange(m_Action, {}), finishType, std::make_shared<EventParameter>()};
    CopyData(m_ExtendData, *end.data);
    return end;
}

void AutoPathFindMgr::End::Tell() const {
    if (action) engine::Guard("the callback at the end of a walk", [&] { action(finishType, data); });
}

void AutoPathFindMgr::Finish(int finishType) {
    if (!m_IsAutoFinding) return;
    const End end = TakeAction(finishType);  // first: the action may start another walk
    // The order is no longer marked as running, so a path finding event caused by this stop can't
    // finish it again.
    StopPlayer();
    end.Tell();
}
