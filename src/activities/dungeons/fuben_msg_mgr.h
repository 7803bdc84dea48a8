#pragma once
#include <map>
#include <memory>
#include <vector>

#include "core/role_model.h"
#include "engine/objects/single.h"
#include "engine/services/date_time.h"

struct MsgData_sChallHunLingXianYu;
struct MsgData_sChallLingShouMuDi;
struct MsgData_sDungeonGroupList;
struct MsgData_sDungeonGroupUpdate;
struct MsgData_sDungeonQuestStateUpdate;
struct MsgData_sEnterDungeonResult;
struct MsgData_sHunLingXianYuInfo;
struct MsgData_sLingShouMuDiInfo;
struct MsgData_sLingShouMuDiInfoTop;
struct MsgData_sResetHunLingXianYu;
struct MsgData_sSceneObjectEnterMonster;

// Entering and leaving dungeons: dungeon groups, the two towers LingShouMuDi ("fabao") and HunLingXianYu ("ride"),
// quest dungeons, and monsters that appear only after a countdown.
class FubenMsgMgr : public engine::Single<FubenMsgMgr, RoleModel> {
public:
    // Set when a dungeon fight starts. The next FubenTimeDown resets it and starts the countdown.
    static inline bool bLoadFirstUI = false;
    enum Tower : int { HunLingXianYu = 1, LingShouMuDi = 2 };

    void Init();
    void RegisterNetMsg();  // called after the choice of a role

    std::map<int, std::shared_ptr<MsgData_sDungeonGroupList>> mFubenGroupList;
    int FbType = 0;                // the tower that the player fights in
    std::int64_t m_EnterTime = 0;  // when the player entered the dungeon, in server time
    bool FirstEnter = false;       // set when the server answers a challenge; scripts reset it
    std::shared_ptr<MsgData_sHunLingXianYuInfo> rideInfo;
    std::shared_ptr<MsgData_sLingShouMuDiInfo> fabaoInfo;
    std::vector<std::shared_ptr<MsgData_sSceneObjectEnterMonster>> monsterList;  // to be created by scripts
    int curFbId = 0;                                                             // the quest dungeon
    engine::DateTime curTime = engine::DateTime::Now();
    std::shared_ptr<MsgData_sDungeonQuestStateUpdate> questRsp;  // null until the server answers
    std::int64_t resultDateTime = 0;

    std::shared_ptr<MsgData_sDungeonGroupList> GetGroupInfo(int group) const;
    // `index` is counted from 1. Returns null beyond the end.
    std::shared_ptr<MsgData_sLingShouMuDiInfoTop> GetFabaoTopInfo(int index) const;

    // For maps where monsters appear only after the countdown: keeps the monster until then.
    void AddMonster(const std::shared_ptr<MsgData_sSceneObjectEnterMonster>& monster);
    void RemoveMonster(std::int64_t serverID);  // for a monster that leaves before it has appeared

    void Send_CS_DungeonGroup();
    void Send_CS_LingShouMuDiInfo();
    void Send_CS_ResetLingShouMuDi();
    void Send_CS_ChallLingShouMuDi(int layer);
    void Send_CS_ScanLingShouMuDi();
    void Send_CS_LingShouMuDiQuit();
    void Send_CS_HunLingXianYuInfo();
    void Send_CS_ResetHunLingXianYu();
    void Send_CS_ChallHunLingXianYu(int layer);
    void Send_CS_ScanHunLingXianYu();
    void Send_CS_HunLingXianYuQuit();
    void Send_CS_HunLingXianYuGetAward();
    void Send_CS_EnterDungeonQuest(int fbId, int type);
    void Send_CS_QuitDungeonQuest();

    void OnGroupUpdate(const MsgData_sDungeonGroupUpdate& update);
    void OnLingShouMuDiInfo(const std::shared_ptr<MsgData_sLingShouMuDiInfo>& info);
    void OnChallLingShouMuDi(const MsgData_sChallLingShouMuDi& answer);
    void OnChallLingShouMuDiResult();
    void OnLingShouMuDiReset(EventArg event);
    void OnLingShouMuDiSwap();
    void OnHunlingXianYuInfo(const std::shared_ptr<MsgData_sHunLingXianYuInfo>& info);
    void OnChallHunLingXianYu(const MsgData_sChallHunLingXianYu& answer);
    void OnEnterDungeonResult(const MsgData_sEnterDungeonResult& answer);
    void OnDungeonQuestUpdate(EventArg event);
    // Scripts call these after the reset of a tower, to update the daily activities.
    void OnResetLingShouMuDi(EventArg event);
    void OnResetHunLingXianYu(const MsgData_sResetHunLingXianYu& answer);

private:
    void ForgetMonsters() { monsterList.clear(); }
    void OnCleanupUserData();
};
