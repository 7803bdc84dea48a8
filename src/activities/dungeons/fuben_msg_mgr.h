#pragma once
#include <map>
#include <memory>
#include <vector>

#include "core/event_mgr.h"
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

// The ways into dungeons: their groups, the two towers LingShouMuDi ("fabao") and HunLingXianYu ("ride"), the
// dungeons of quests, and monsters that wait until a countdown is over.
class FubenMsgMgr : public engine::Single<FubenMsgMgr> {
public:
    static inline bool bLoadFirstUI = false;  // a fight in a dungeon begins: the next countdown announces it
    enum Tower : int { HunLingXianYu = 1, LingShouMuDi = 2 };

    void Init();

    std::map<int, std::shared_ptr<MsgData_sDungeonGroupList>> mFubenGroupList;
    int FbType = 0;                // the tower that is fought
    std::int64_t m_EnterTime = 0;  // of the current dungeon, in the server's seconds
    bool FirstEnter = false;       // the scripts take it back
    std::shared_ptr<MsgData_sHunLingXianYuInfo> rideInfo;
    std::shared_ptr<MsgData_sLingShouMuDiInfo> fabaoInfo;
    std::vector<std::shared_ptr<MsgData_sSceneObjectEnterMonster>> monsterList;  // held back; scripts spawn them
    int curFbId = 0;                                                             // a quest's dungeon
    engine::DateTime curTime = engine::DateTime::Now();
    std::shared_ptr<MsgData_sDungeonQuestStateUpdate> questRsp;  // null while an answer is open
    std::int64_t resultDateTime = 0;

    std::int64_t EnterTime() const { return m_EnterTime; }
    std::shared_ptr<MsgData_sDungeonGroupList> GetGroupInfo(int group) const;
    std::shared_ptr<MsgData_sLingShouMuDiInfoTop> GetFabaoTopInfo(
        int index) const;  // from 1; null beyond the list

    // On maps whose monsters the client lets appear by itself.
    void AddMonster(const std::shared_ptr<MsgData_sSceneObjectEnterMonster>& monster);
    void RemoveMonster(std::int64_t serverID);  // it has left before it appeared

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
    void OnLingShouMuDiReset();
    void OnLingShouMuDiSwap();
    void OnHunlingXianYuInfo(const std::shared_ptr<MsgData_sHunLingXianYuInfo>& info);
    void OnChallHunLingXianYu(const MsgData_sChallHunLingXianYu& answer);
    void OnEnterDungeonResult(const MsgData_sEnterDungeonResult& answer);
    void OnDungeonQuestUpdate(EventArg event);
    // For the scripts to call: a reset tells the daily activities.
    void OnResetLingShouMuDi(EventArg event);
    void OnResetHunLingXianYu(const MsgData_sResetHunLingXianYu& answer);

private:
    void ForgetMonsters() { monsterList.clear(); }
    void OnCleanupUserData();

    Listeners events_;
};
