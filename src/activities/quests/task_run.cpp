// The automatic run to a quest's target.
#include <algorithm>
#include <limits>

#include "activities/quests/task_mgr.h"
#include "actor/actor_object_mgr.h"
#include "actor/kinds/main_player.h"
#include "actor/role_data.h"
#include "core/core_entry.h"
#include "core/log_mgr.h"
#include "core/ui_tips.h"
#include "engine/services/text.h"
#include "handlers/net_logic_game.h"
#include "messages/quests.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "navigation/maps/map_mgr.h"
#include "navigation/paths/cross_scene_path_finder.h"
#include "script/config/config_data_mgr.h"
#include "script/localize_document.h"
#include "world/entity_mgr.h"
#include "world/move_msg_hub.h"
#include "world/things/collection_object.h"
#include "world/things/portal_object.h"

using engine::Vec3;

// ---- state of the run

void TaskMgr::SetAutoTaskType(std::shared_ptr<MsgData_sQuestInfo> msg, int type) {
    bRunAndTasking = true;
    chosen_ = msg ? msg->id : 0;
    curMsgData = std::move(msg);
    RunTaskType = type;
    if (type > 0) lastRunTaskType = type;
}

void TaskMgr::ResetAutoTaskType() {
    bRunAndTasking = false;
    RunTaskType = lastRunTaskType = chosen_ = 0;
}

void TaskMgr::ChangeToTaskPos(Vec3 newPos, std::shared_ptr<MsgData_sQuestInfo> cur, int enumType) {
    goPos = newPos;
    bRunAndTasking = true;
    bMainUITasking = RunTaskType = enumType;
    chosen_ = cur ? cur->id : 0;
    curMsgData = std::move(cur);
}

void TaskMgr::ChangeToUnTaskPos(Vec3 newPos, int goMap, int enumType) {
    goPos = newPos;
    goMapId = goMap;
    bRunAndTasking = true;
    RunTaskType = enumType;
}

void TaskMgr::ResetTaskPos() {
    goPos = Vec3(0);
    goMapId = 0;
    bRunAndTasking = false;
    bMainUITasking = RunTaskType = chosen_ = 0;
    curMsgData = std::make_shared<MsgData_sQuestInfo>();
}

void TaskMgr::OnJoystickDown() {
    ResetAutoTaskType();
    if (CPlayerObject* player = MainPlayer(); player && !player->m_RunEndure) player->StopMove(true);
}

// ---- target of the run

int TaskMgr::QuestOfRun() const {
    return questList.contains(chosen_) && KindAndRow(chosen_).first == RunTaskType ? chosen_
                                                                                   : GetCurTypeTaskId(RunTaskType);
}

int TaskMgr::GetCurAutoTaskState() const {
    const auto quest = GetCurTaskMsg(QuestOfRun());
    return quest ? quest->state : 0;
}

// Returns "monster or plant,count" of the quest that the player runs for, or "" when it needs no hunt.
std::string TaskMgr::GoalsOfRun() const {
    const int id = QuestOfRun();
    if (!id) return {};
    const auto [kind, row] = KindAndRow(id);
    if (kind == OtherTaskType::Branch) return {};
    if (kind == OtherTaskType::Quest) {
        constexpr int kHunts[] = {2, 3, 10, 13};
        const bool hunts = std::ranges::find(kHunts, row.GetOr<int>("kind")) != std::end(kHunts);
        if (!hunts || GetCurTaskMsg(id)->state != QuestState::Accepted) return {};
    }
    return row.GetOr<std::string>("questGoals");
}

int TaskMgr::GetCurTargetMonsterId() const {
    if (RunTaskType == OtherTaskType::TongJi || RunTaskType == OtherTaskType::Lvup) {
        const auto found = otherQuestList.find(RunTaskType);
        if (found == otherQuestList.end() || !found->second) return 0;
        const OtherTaskData& other = *found->second;
        if (RunTaskType == OtherTaskType::Lvup) return other.id;
        if (other.state != QuestState::Accepted) return 0;
        return ConfigDataMgr::Instance()->Task().GetTongjiConfig(other.id).GetOr<int>("monster_id");
    }
    return GoalOf(GoalsOfRun());
}

Vec3 TaskMgr::GetCurTargetPos() const { return GetCurTargetMonsterId() ? goPos : Vec3(0); }

bool TaskMgr::GetCurTargetState() const {
    constexpr int kThereAlready = 1;  // "kind" in the table of main quests
    if (RunTaskType != OtherTaskType::Quest) return false;
    const int id = QuestOfRun();
    const auto quest = GetCurTaskMsg(id);
    return quest && (quest->state == QuestState::ReadyToHandIn ||
                     ConfigDataMgr::Instance()->Task().GetMainConfig(id).GetOr<int>("kind") == kThereAlready);
}

// ---- movement

Vec3 TaskMgr::GetNearPoint(Vec3 from, Vec3 pos, float r) const {
    const auto shortOf = [r](float start, float end) { return end - start > 0 ? end - r : end + r; };
    return {shortOf(from.x, pos.x), pos.y, shortOf(from.z, pos.z)};
}

void TaskMgr::MoveToPos(Vec3 end, int mapId) {
    CPlayerObject* player = MainPlayer();
    if (VRN_MoveMsgHub::bFly) {
        if (player) player->StopMove(true);
        return;
    }
    if (end == Vec3(0)) return engine::LogInfo("坐标为空");
    CoreEntry::gAutoAIMgr()->SetAutoFight(false);
    if (player) player->StopMove(true);
    CActorObject* actor = CoreEntry::gActorMgr()->GetActorByServerID(RoleData::Instance()->serverID);
    if (!actor) return;
    if (mapId == 0) mapId = MapMgr::Instance()->EnterMapId;
    const Vec3 before = GetNearPoint(actor->GetPosition(), end, 1);  // a wall may block it
    VRN_CrossScenePathFinder::Instance()->StartPathFinder(mapId, before, true, end);
}

Vec3 TaskMgr::MyPlayPos() const {
    const CPlayerObject* player = MainPlayer();
    return player ? player->GetPosition() : Vec3(0);
}

ACTOR_STATE TaskMgr::IsStandState() const {
    const CPlayerObject* player = MainPlayer();
    return player ? player->curActorState() : AS_NONE;
}

// ---- gathering

void TaskMgr::PlayCollectAnimation() {
    if (CPlayerObject* player = MainPlayer()) player->ChangeState(AS_COLLECT);
}

void TaskMgr::LuaToCSharpWithCollectId(std::int64_t collectId, int taskId) {
    std::vector<int>& quests = collectIds[collectId];
    if (std::ranges::find(quests, taskId) == quests.end()) quests.push_back(taskId);
}

std::int64_t TaskMgr::CheckCollectMsg(int taskId) const {
    for (const auto& [collectId, quests] : collectIds)
        if (std::ranges::find(quests, taskId) != quests.end())
            return CheckCollectInScene(collectId) ? collectId : 0;
    return 0;
}

bool TaskMgr::CheckCollectInScene(std::int64_t collectId) const {
    return CoreEntry::gEntityMgr()->GetCollectionByConfigID(static_cast<int>(collectId));
}

void TaskMgr::Send_CS_CollectData(int collectId) const {
    const Vec3 from = MyPlayPos();
    const CEntity* nearest = nullptr;
    float distance = std::numeric_limits<float>::max();
    for (const auto& thing : CoreEntry::gEntityMgr()->GetAllCollections()) {
        const auto* plant = dynamic_cast<const VRN_CCollectionObject*>(thing.Get());
        if (!plant || plant->m_ConfigID != collectId || plant->IsGathered()) continue;
        const float away = engine::Distance(thing->GetPosition(), from);
        if (away < distance) nearest = thing.Get(), distance = away;
    }
    if (nearest) NetLogicGame::Instance()->SendReqStaticTrigger(nearest->serverID);
}

void TaskMgr::OnStructResult(const MsgData_sStructDefResult& answer) {
    EntityMgr& entities = *CoreEntry::gEntityMgr();
    auto* plant = dynamic_cast<VRN_CCollectionObject*>(entities.GetCollectionByServerID(answer.cID));
    if (answer.result == 0) {
        if (plant) plant->Collect();
        return LogMgr::Log("采集完成...");
    }
    if (plant) plant->StopGathering();
    // The server refused. If it was a portal, tell the player which level it needs.
    const auto* portal = dynamic_cast<VRN_CPortalObject*>(entities.GetPortalByServerID(answer.cID));
    if (!portal) return;
    const auto tell = [&](int text, const char* level) {
        UITips::ShowTips(LocalizeDocument::GetDoc(text, engine::ToText(portal->PortalCfg().GetOr<int>(level))));
    };
    if (answer.result == -3) tell(1305, "dianfengLv");
    if (answer.result == -2) tell(1304, "limitLv");
}
