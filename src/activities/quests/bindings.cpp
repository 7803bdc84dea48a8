/*
 * Makes the quest, bounty and daily activity models known to the scripts' registry.
 * `RegisterQuests` opens one description per class and adds its members by name, and
 * `DescribeTaskMgr` does the same for the largest class. The names are what scripts look up, so
 * renaming a member here or in its class also changes what scripts must write. Members whose C++
 * form doesn't fit the macros are registered by hand.
 */
#include "activities/quests/daily_msg_mgr.h"
#include "activities/quests/npc_tools.h"
#include "activities/quests/task_mgr.h"
#include "activities/quests/tong_ji_mgr.h"
#include "features/described.h"
#include "messages/bounty_quests.h"
#include "messages/daily_quests.h"
#include "messages/quests.h"

namespace {

void DescribeTaskMgr(engine::Class<TaskMgr> c) {
    // Scripts read `Instance` like a value, although it is a function in C++.
    MEMBERS(c, StaticProperty, Instance);
    MEMBERS(c, StaticField, RunTaskType, bRunAndTasking, curMsgData, bMainUITasking, bRunAndTaskingPart,
            LastClickTaskID, UseNewAutoAI, IsWildTask, bLoadSceneFinish);
    MEMBERS(c, Field, questList, curTypeTaskIds, curTaskMainId, npcList, otherQuestList, dailyActivyList,
            TaskRewardList, bFinishFbQuest, lastRunTaskType, goPos, goMapId, IsWaitDialog);
    // These two are registered one by one because they pass `kRead`: scripts may read them, but
    // the model alone sets them.
    c.Field("sweepReward", &TaskMgr::sweepReward, engine::kRead);
    c.Field("DailyStoreExp", &TaskMgr::DailyStoreExp, engine::kRead);

    MEMBERS(c, Method, GetCurTaskMsg, GetCurTypeTaskId, GetCurTaskMainID, GetCurTaskFbId, CheckNpcWithTaskState,
            CheckNpcWithTaskId, IsHaveExpTask, bTaskRewardOpen, SetTaskRewardFalse, OpenDungeon, GetFinishLinkStr,
            GetFinishLinkId, GetUnFinishLink, GetFinishLinkStrs);
    // `GetLayer` needs no object: `DailyMsgMgr::GetLessDailyNum` also calls it on the class, with
    // a quest's flag.
    MEMBERS(c, Static, GetLayer);
    MEMBERS(c, Property, IsNoneOpen);
    MEMBERS(c, Method, Send_CS_QueryQuest, Send_CS_AcceptQuest, Send_CS_GiveUpQuest, Send_CS_FinishQuest,
            Send_CS_DailyDraw, Send_CS_DailyDrawConfirm, Send_CS_DailySweepFinish, Send_CS_AgainstQuestResult,
            Send_CS_AgainstSweepFinish, Send_CS_GuildQuestSweepFinish);
    // the automatic run
    MEMBERS(c, Method, SetAutoTaskType, ResetAutoTaskType, GetLastRunTaskType, ChangeToTaskPos, ChangeToUnTaskPos,
            ResetTaskPos, GetTaskToPos, GetTaskToMapID, GetCurAutoTaskState, GetCurTargetMonsterId,
            GetCurTargetPos, GetCurTargetState, MoveToPos, GetNearPoint, MyPlayPos, LuaToCSharpWithCollectId,
            CheckCollectMsg, CheckCollectInScene, Send_CS_CollectData);
    // A property here is a getter function in C++, so `NPCTools::PlayerState` has to call it with
    // parentheses.
    MEMBERS(c, Property, IsStandState);
    MEMBERS(c, Static, PlayCollectAnimation);
    MEMBERS(c, Method, OnDungeonActivyChange, SendMsg, SendCrownMainTaskMsg);
    LISTENERS(c, OnQueryQuestResult, OnQuestAdd, OnQuestUpdate, OnGiveupQuestResult, OnFinishQuestResult,
              OnQuestDel, OnDailyQuestStore, OnQuestRewardResult, OnAcceptQuestResult, OnOtherQuestIdChange,
              OnDailyActivyTaskChange, OnStructResult, OnGE_BEGIN_LOADSCENE, OnGE_FRIST_UI_LOADED);
    // This and the next name are written out because scripts know the handlers by the name of the
    // event, not by that of the C++ method.
    c.Method("GE_CLEANUP_USER_DATA", &Heard<&TaskMgr::OnCleanupUserData>);
    c.Method("GE_JOYSTICK_DOWN", &Heard<&TaskMgr::OnJoystickDown>);
    IGNORED(c, OnDailyQuestStar, OnDailyQuestFinish, OnDailyQuestResult, OnDQDraw, OnAgainstQuestStar,
            OnAgainstQuestFinish, OnAgainstQuestResult, OnAgainstQDraw, OnGetAgainstQSkipReward,
            OnAgainstQuestSkipResult, OnAgainstQDrawNotice, OnGuildQuestFinish, Send_CS_DailyGetReward,
            Send_CS_AgainstGetReward);
}

}  // namespace

void RegisterQuests(engine::Registry& registry) {
// `NUMBERS` names the list that the include reads, so it has to be defined first. The include
// stands inside the function because its text becomes part of the body.
#define NUMBERS "activities/quests/numbers.def"
#include "core/describe_numbers.inc"
    auto other = registry.Begin<OtherTaskData>("OtherTaskData").Constructor<int, int, int>();
    MEMBERS(other, Field, type, id, state);
    // The third argument is a shared pointer, so an entry built by a script shares the activity's
    // message with its other holders instead of owning a copy.
    auto activity = registry.Begin<DailyActivyTaskData>("DailyActivyTaskData")
                        .Constructor<int, int, std::shared_ptr<MsgData_sDailyActivyItem>, int>();
    MEMBERS(activity, Field, type, id, info, index);
    DescribeTaskMgr(registry.Begin<TaskMgr>("TaskMgr"));

    auto npcs = registry.Begin<NPCTools>("NPCTools");
    MEMBERS(npcs, StaticProperty, Instance);
    MEMBERS(npcs, Method, OpenNpcTk, bInArea, bInAreaEx);
    // Reading this property runs `NPCTools::PlayerState`, which asks `TaskMgr` for the current
    // state; `NPCTools` keeps no copy that could become stale.
    MEMBERS(npcs, Property, PlayerState);

    auto bounties = registry.Begin<TongJiMgr>("TongJiMgr");
    MEMBERS(bounties, StaticProperty, Instance);
    // `DailyMsgMgr::GetLessDailyNum` dereferences `info` without a check, so a script must not be
    // able to leave it null. That is why it isn't in the plain list of fields below.
    NeverNull<&TongJiMgr::info>(bounties, "info");
    MEMBERS(bounties, Field, boxIds, NowTime);
    MEMBERS(bounties, Method, GetCurLeftTime, IsHaveBoxId, Send_CS_TongJiRefresh, Send_CS_AcceptTongJi,
            Send_CS_GetTongJiReward, Send_CS_GiveUpTongJi, Send_CS_GetTongJiBox, Send_CS_RefreshState);
    LISTENERS(bounties, OnTongJiInfo, OnTongJiLvlRefreshResult, OnAcceptTongJiResult, OnFinishTongJi,
              OnGetTongJiReward, OnGiveupTongJiResult, OnRefreshTongJiList, OnGetTongJiBoxResult,
              OnTongJiRefreshState);

    auto daily = registry.Begin<DailyMsgMgr>("DailyMsgMgr");
    MEMBERS(daily, StaticProperty, Instance);
    MEMBERS(daily, Field, list, dailyTaskList, listNum);
    MEMBERS(daily, Method, GetActivyData, GetExpConfig, GetLessDailyNum, GetLevelUpValue, GetActiveNum);
    // `GetDailyConfig` is a data member that can be called, not a member function. The lambda
    // gives it the form of a method, with the object as the first parameter.
    daily.Method("GetDailyConfig", [](DailyMsgMgr& activities, int id) { return activities.GetDailyConfig(id); });
    LISTENERS(daily, OnDailyActivy);
    daily.Method("GE_CLEANUP_USER_DATA", &Heard<&DailyMsgMgr::OnCleanupUserData>);
}
