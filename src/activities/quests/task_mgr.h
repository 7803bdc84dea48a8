#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "activities/quests/numbers.h"
#include "core/event_mgr.h"
#include "engine/objects/ordered_map.h"
#include "engine/objects/single.h"
#include "engine/services/math.h"

enum ACTOR_STATE : int;
struct MsgData_sDailyActivyItem;
struct MsgData_sDailyQuestStore;
struct MsgData_sFinishQuestResult;
struct MsgData_sGiveupQuestResult;
struct MsgData_sQueryAdd;
struct MsgData_sQueryQuestResult;
struct MsgData_sQueryUpdate;
struct MsgData_sQuestDele;
struct MsgData_sQuestInfo;
struct MsgData_sQuestReward;
struct MsgData_sQuestRewardResult;
struct MsgData_sStructDefResult;

// What another model has the tracker list like a quest: at most one of each kind.
struct OtherTaskData : engine::Shared {
    OtherTaskData(int type, int id, int state) : type(type), id(id), state(state) {}
    int type, id, state;  // OtherTaskType
};

// The same for a daily activity.
struct DailyActivyTaskData : engine::Shared {
    DailyActivyTaskData(int type, int id, std::shared_ptr<MsgData_sDailyActivyItem> info, int index)
        : type(type), id(id), info(std::move(info)), index(index) {}
    int type, id;
    std::shared_ptr<MsgData_sDailyActivyItem> info;  // the record of DailyMsgMgr
    int index;                                       // its place in the list
};

// What of the book belongs to the role.
struct QuestBook {
    engine::OrderedMap<int, std::shared_ptr<MsgData_sQuestInfo>> questList;
    std::map<int, int> curTypeTaskIds;  // by OtherTaskType; ask `GetCurTypeTaskId`: a quest here may be over
    engine::OrderedMap<int, engine::OrderedMap<int, int>>
        npcList;  // who takes which main quests, with their states
    engine::OrderedMap<std::int64_t, std::vector<int>> collectIds;  // what to gather, for which quests
    std::map<int, std::shared_ptr<OtherTaskData>> otherQuestList;
    std::map<int, std::shared_ptr<DailyActivyTaskData>> dailyActivyList;
};

// The player's quests (task_mgr.cpp), and the automatic run to their targets (task_run.cpp). A quest's state: 0 on
// offer, 1 accepted, 2 ready to hand in. Its kind is the table that has a row for it.
class TaskMgr : public engine::Single<TaskMgr>, public QuestBook {
public:
    void Init();

    int curTaskMainId = 0;
    std::map<int, bool> TaskRewardList;  // may a reward of that kind be shown?
    std::map<int, std::shared_ptr<MsgData_sQuestReward>> sweepReward;
    double DailyStoreExp = 0;
    bool bFinishFbQuest = false;  // a dungeon's quest was handed in; the scripts take it back
    bool bLoadSceneFinish = true;
    // Kept for the scripts.
    bool IsWaitDialog = false, bRunAndTaskingPart = false, UseNewAutoAI = true, IsWildTask = false;
    int LastClickTaskID = -1;

    // ---- questions
    std::shared_ptr<MsgData_sQuestInfo> GetCurTaskMsg(int id) const;
    int GetCurTypeTaskId(int type) const;  // 0 when the last one of the kind is over
    int GetCurTaskMainID() const { return curTaskMainId; }
    static int GoalOf(const std::string& questGoals);     // of "monster or plant,count"
    int GetCurTaskFbId() const;                           // the dungeon of the main quest, 0 when it has none
    int CheckNpcWithTaskState(int npcId) const;           // the furthest of the NPC's quests
    int CheckNpcWithTaskId(int npcId, int state) const;   // 0 when none is in that state
    bool IsHaveExpTask() const;                           // a daily quest
    static int GetLayer(int flag) { return flag >> 16; }  // its step in the chain of its kind
    bool bTaskRewardOpen(int type) const;
    void SetTaskRewardFalse(int type);
    bool IsNoneOpen() const;  // only the main screen is shown
    void OpenDungeon() const;

    // ---- the tracker's texts: "Kill %s#3" names whom, and a link
    std::string GetFinishLinkStr(const std::string& finishStr, const std::string& name) const;
    int GetFinishLinkId(const std::string& finishStr) const;
    std::string GetUnFinishLink(const std::string& unfinishStr, const std::string& questGoals) const;
    std::vector<std::string> GetFinishLinkStrs(const std::string& str) const;

    // ---- requests
    void Send_CS_QueryQuest();
    void Send_CS_AcceptQuest(int id);
    void Send_CS_GiveUpQuest(int id);
    void Send_CS_FinishQuest(int id, int multipIndex, int taskType);
    void Send_CS_DailyDraw();
    void Send_CS_DailyDrawConfirm();
    void Send_CS_DailySweepFinish(int type);
    void Send_CS_AgainstQuestResult();
    void Send_CS_AgainstSweepFinish(int type);
    void Send_CS_GuildQuestSweepFinish(int type);

    // ---- what the server and other models tell
    void OnQueryQuestResult(const std::shared_ptr<MsgData_sQueryQuestResult>& list);
    void OnQuestAdd(const MsgData_sQueryAdd& added);
    void OnQuestUpdate(const std::shared_ptr<MsgData_sQueryUpdate>& update);
    void OnGiveupQuestResult(const std::shared_ptr<MsgData_sGiveupQuestResult>& answer);
    void OnFinishQuestResult(const std::shared_ptr<MsgData_sFinishQuestResult>& answer);
    void OnQuestDel(const std::shared_ptr<MsgData_sQuestDele>& removed);
    void OnDailyQuestStore(const MsgData_sDailyQuestStore& store);
    void OnQuestRewardResult(const std::shared_ptr<MsgData_sQuestRewardResult>& reward);
    void OnAcceptQuestResult(EventArg event);
    void OnOtherQuestIdChange(EventArg event);
    void OnDailyActivyTaskChange();           // daily_msg_mgr.cpp
    void OnDungeonActivyChange(int lessNum);  // so many resets of the tower are left
    void OnCleanupUserData();
    void OnGE_BEGIN_LOADSCENE() { bLoadSceneFinish = false; }
    void OnGE_FRIST_UI_LOADED() { bLoadSceneFinish = true; }
    void SendMsg(int kind, const std::shared_ptr<MsgData>& msg, int id, int flag);  // TaskEnum
    void SendCrownMainTaskMsg(int id);

    // ---- the run
    int RunTaskType = 0;          // OtherTaskType: what the player runs for by himself; 0: nothing
    bool bRunAndTasking = false;  // he is on the way
    int bMainUITasking = 0;       // the kind that the main screen started
    std::shared_ptr<MsgData_sQuestInfo> curMsgData;
    int lastRunTaskType = 0;
    engine::Vec3 goPos{0};
    int goMapId = 0;

    void SetAutoTaskType(std::shared_ptr<MsgData_sQuestInfo> msg, int type);
    void ResetAutoTaskType();
    int GetLastRunTaskType() const { return lastRunTaskType; }
    void ChangeToTaskPos(engine::Vec3 newPos, std::shared_ptr<MsgData_sQuestInfo> cur, int enumType);
    void ChangeToUnTaskPos(engine::Vec3 newPos, int goMap, int enumType);
    void ResetTaskPos();
    engine::Vec3 GetTaskToPos() const { return goPos; }
    int GetTaskToMapID() const { return goMapId; }
    int GetCurAutoTaskState() const;
    int GetCurTargetMonsterId() const;  // whom to hunt, 0: nobody
    engine::Vec3 GetCurTargetPos() const;
    bool GetCurTargetState() const;  // the main quest's target is reached

    void MoveToPos(engine::Vec3 end, int mapId);  // map 0 is the current one
    // Short of `pos` by `r` on both axes, as seen from `from`.
    engine::Vec3 GetNearPoint(engine::Vec3 from, engine::Vec3 pos, float r) const;
    engine::Vec3 MyPlayPos() const;
    ACTOR_STATE IsStandState() const;  // of the main player
    static void PlayCollectAnimation();
    void OnJoystickDown();

    void LuaToCSharpWithCollectId(std::int64_t collectId, int taskId);
    std::int64_t CheckCollectMsg(int taskId) const;  // what to gather for it, when some is here
    bool CheckCollectInScene(std::int64_t collectId) const;
    void Send_CS_CollectData(int collectId) const;  // reaches for the nearest one
    void OnStructResult(const MsgData_sStructDefResult& answer);

private:
    std::string GoalsOfRun() const;

    bool isOfLastRole_ = false;  // what no clean-up touches: the next list does
    Listeners events_;
};
