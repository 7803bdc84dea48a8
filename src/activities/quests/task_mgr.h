#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "activities/quests/numbers.h"
#include "core/role_model.h"
#include "engine/objects/ordered_map.h"
#include "engine/objects/single.h"
#include "engine/services/math.h"

class LuaTable;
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

struct QuestState {
    enum : int { Offered, Accepted, ReadyToHandIn };
};

// An entry that another model adds to the quest tracker. There is at most one of each type.
struct OtherTaskData : engine::Shared {
    OtherTaskData(int type, int id, int state) : type(type), id(id), state(state) {}
    int type, id, state;  // type: OtherTaskType
};

// A daily activity in the quest tracker.
struct DailyActivyTaskData : engine::Shared {
    DailyActivyTaskData(int type, int id, std::shared_ptr<MsgData_sDailyActivyItem> info, int index)
        : type(type), id(id), info(std::move(info)), index(index) {}
    int type, id;
    std::shared_ptr<MsgData_sDailyActivyItem> info;  // shared with DailyMsgMgr
    int index;                                       // position in the tracker
};

// The role's quests and tracker entries.
struct QuestBook {
    engine::OrderedMap<int, std::shared_ptr<MsgData_sQuestInfo>> questList;
    std::map<int, int> curTypeTaskIds;  // last quest by OtherTaskType; it may be over, so use `GetCurTypeTaskId`
    // By NPC: the main quests to hand in there, with their states.
    engine::OrderedMap<int, engine::OrderedMap<int, int>> npcList;
    engine::OrderedMap<std::int64_t, std::vector<int>> collectIds;  // by plant: the quests that need it
    std::map<int, std::shared_ptr<OtherTaskData>> otherQuestList;
    std::map<int, std::shared_ptr<DailyActivyTaskData>> dailyActivyList;
};

// The player's quests (task_mgr.cpp), and the automatic run to their targets (task_run.cpp). The kind of
// a quest (OtherTaskType) is given by the table that has its row.
class TaskMgr : public engine::Single<TaskMgr, RoleModel>, public QuestBook {
public:
    void Init();
    void RegisterNetMsg();  // called after the choice of a role

    int curTaskMainId = 0;
    std::map<int, bool> TaskRewardList;  // by OtherTaskType: may a reward be shown?
    std::map<int, std::shared_ptr<MsgData_sQuestReward>> sweepReward;
    double DailyStoreExp = 0;
    bool bFinishFbQuest = false;  // set when a dungeon quest is handed in; scripts reset it
    bool bLoadSceneFinish = true;
    // Only used by scripts.
    bool IsWaitDialog = false, bRunAndTaskingPart = false, IsWildTask = false;
    int LastClickTaskID = -1;
    static inline bool UseNewAutoAI = true;

    // ---- queries
    static std::pair<int, LuaTable> KindAndRow(int quest);  // OtherTaskType; `none` when no table has a row
    std::shared_ptr<MsgData_sQuestInfo> GetCurTaskMsg(int id) const;
    int GetCurTypeTaskId(int type) const;  // 0 when the last quest of this type is over
    int GetCurTaskMainID() const { return curTaskMainId; }
    static int GoalOf(const std::string& questGoals);     // the id in "monster or plant,count"
    int GetCurTaskFbId() const;                           // dungeon of the main quest, or 0
    int CheckNpcWithTaskState(int npcId) const;           // furthest state of the NPC's quests
    int CheckNpcWithTaskId(int npcId, int state) const;   // a quest of the NPC in this state, or 0
    bool IsHaveExpTask() const;                           // true when there is a daily quest
    static int GetLayer(int flag) { return flag >> 16; }  // the quest's step in its chain
    bool bTaskRewardOpen(int type) const;
    void SetTaskRewardFalse(int type);
    bool IsNoneOpen() const;  // true while no panel covers the main screen
    void OpenDungeon() const;

    // ---- texts of the tracker, such as "Kill %s#3": %s is a name, 3 the id of a link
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

    // ---- server messages and events of other models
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
    void OnDailyActivyTaskChange();
    void OnDungeonActivyChange(int lessNum);  // lessNum: how often the tower can still be reset
    void OnCleanupUserData();
    void OnGE_BEGIN_LOADSCENE() { bLoadSceneFinish = false; }
    void OnGE_FRIST_UI_LOADED() { bLoadSceneFinish = true; }
    void SendMsg(int kind, const std::shared_ptr<MsgData>& msg, int id, int flag);  // kind: TaskEnum
    void SendCrownMainTaskMsg(int id);

    // ---- the automatic run to a quest's target
    int RunTaskType = 0;          // OtherTaskType of the quest that the player runs for; 0: none
    bool bRunAndTasking = false;  // true while the player is on the way
    int bMainUITasking = 0;       // OtherTaskType of a run that the main screen started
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
    int GetCurTargetMonsterId() const;  // the monster or plant that the run is for, or 0
    engine::Vec3 GetCurTargetPos() const;
    bool GetCurTargetState() const;  // true when the main quest's target is reached

    void MoveToPos(engine::Vec3 end, int mapId);  // mapId 0: the current map
    // Returns the point that lies `r` before `pos` on both ground axes, coming from `from`.
    engine::Vec3 GetNearPoint(engine::Vec3 from, engine::Vec3 pos, float r) const;
    engine::Vec3 MyPlayPos() const;
    ACTOR_STATE IsStandState() const;  // the local player's state
    static void PlayCollectAnimation();
    void OnJoystickDown();

    void LuaToCSharpWithCollectId(std::int64_t collectId, int taskId);
    std::int64_t CheckCollectMsg(int taskId) const;  // the plant to gather; 0 when none is here
    bool CheckCollectInScene(std::int64_t collectId) const;
    void Send_CS_CollectData(int collectId) const;  // asks the server to gather the nearest plant
    void OnStructResult(const MsgData_sStructDefResult& answer);

private:
    int QuestOfRun() const;  // the chosen quest, else the last one of this type
    std::string GoalsOfRun() const;

    int chosen_ = 0;  // the quest that the player has chosen for this run, or 0
};
