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
#include "navigation/paths/cross_scene_path_finder.h"
#include "world/move_msg_hub.h"

using engine::Vec3;

namespace {

void StopPlayer() {
    if (MainPlayer()) MainPlayer()->StopMove(true);
}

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
    events_.On(GE_CLEANUP_USER_DATA, this, &AutoPathFindMgr::Forget);
}

Vec3 AutoPathFindMgr::GetNearPoint(Vec3 from, Vec3 pos, float r) {
    return {pos.x - (pos.x > from.x ? r : -r), pos.y, pos.z - (pos.z > from.z ? r : -r)};
}

Vec3 AutoPathFindMgr::BeforeTarget() const {
    return GetNearPoint(MainPlayer() ? MainPlayer()->GetPosition() : m_TargetPos, m_TargetPos, 1);
}

bool AutoPathFindMgr::AutoMoveToPos(Vec3 targetPos, int mapId, FinishAction action, EventParameterPtr extendData,
                                    float distance, bool clearFinishAction) {
    if (VRN_MoveMsgHub::bFly) {
        StopPlayer();
        return false;
    }
    if (clearFinishAction) m_Action = {};
    Start(targetPos, mapId, std::move(action), std::move(extendData), distance);
    VRN_CrossScenePathFinder::Instance()->StartPathFinder(m_TargetMapId, BeforeTarget(), true);
    if (MainPlayer()) MainPlayer()->ReqRideHorse();
    return true;
}

bool AutoPathFindMgr::AutoFlyToPos(Vec3 targetPos, int mapId, FinishAction action, EventParameterPtr extendData,
                                   float distance) {
    if (VRN_MoveMsgHub::bFly) return false;
    Start(targetPos, mapId, std::move(action), std::move(extendData), distance);
    const Vec3 dest = BeforeTarget();
    NetLogicGame::Instance()->SendTeleportRequest(1, m_TargetMapId, engine::TruncToInt(dest.x),
                                                  engine::TruncToInt(dest.z));
    return true;
}

void AutoPathFindMgr::Start(Vec3 targetPos, int mapId, FinishAction action, EventParameterPtr extendData,
                            float distance) {
    m_Distance = distance;
    CoreEntry::gAutoAIMgr()->SetAutoFight(false);
    TaskMgr::Instance()->bRunAndTasking = false;
    StopPlayer();  // ends the previous move, which may call its action

    m_IsAutoFinding = true;
    m_TargetPos = targetPos;
    m_TargetMapId = mapId ? mapId : MapMgr::Instance()->EnterMapId;
    m_Action = std::move(action);
    if (!extendData) return;
    CopyData(*extendData, m_ExtendData);
    EventParameter::Cache(std::move(extendData));
}

bool AutoPathFindMgr::IsThere() const {
    if (!MainPlayer()) return false;
    const Vec3 off = MainPlayer()->GetPosition() - m_TargetPos;
    return off.x * off.x + off.z * off.z <= m_Distance * m_Distance;
}

void AutoPathFindMgr::OnTick() {
    if (!m_IsAutoFinding || MapMgr::Instance()->IsLoading) return;
    if (m_TargetMapId == MapMgr::Instance()->EnterMapId && IsThere()) Finish(0);
}

void AutoPathFindMgr::OnPathFindStateChange() {
    if (!MainPlayer() || m_IsChangingBody) return;
    const bool finds = MainPlayer()->AutoPathFind();
    const bool ended = std::exchange(m_LastPathFindState, finds) && !finds;
    if (ended && m_IsAutoFinding && !IsThere()) Finish(1);
}

void AutoPathFindMgr::Forget() {
    m_Action = {};
    m_IsAutoFinding = false;
}

void AutoPathFindMgr::Finish(int finishType) {
    if (!m_IsAutoFinding) return;
    StopPlayer();
    if (const FinishAction action = m_Action) {
        // A new object each time: the scripts may keep it, or pass it back with the next call.
        auto data = std::make_shared<EventParameter>();
        CopyData(m_ExtendData, *data);
        engine::Guard("the callback at the end of a walk", [&] { action(finishType, data); });
    }
    // Also forgets a move that the action has started: that walk goes on, but without a callback.
    Forget();
}
