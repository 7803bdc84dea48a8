#pragma once
#include <string>
#include <vector>

#include "activities/arena/arena_fight.h"
#include "actor/actor_ref.h"
#include "core/role_model.h"
#include "engine/objects/routine.h"
#include "engine/objects/single.h"
#include "engine/services/date_time.h"

struct MsgData_sResArenaChallenge;
struct MsgData_sResArenaList;
struct MsgData_sResArenaRankChange;
struct MsgData_sResArenaRecord;
struct MsgData_sResArenaReward;
struct MsgData_sResArenaRoleVo;
struct MsgData_sResBuyArenaCD;
struct MsgData_sResBuyArenaTimes;
struct MsgData_sResEnterArena;
struct MsgData_sResMeArenaInfo;
struct VRN_DamageParam;

// One line of the fight history.
struct ArenaHistory : engine::Shared {
    int ID = 0;
    std::int64_t Time = 0;
    std::string Name;
};

// The arena: the ranks, the opponents, and the fight, which runs on this client only. The fighters are the local
// player and an actor created from another player's record. Both fight automatically.
class ArenaMgr : public engine::Single<ArenaMgr, RoleModel> {
public:
    void ResigtNetMsg();  // called for each new connection

    // True from the server's message about a fight until scripts reset it or the player leaves the arena. Targets,
    // hits, movement and deaths work differently meanwhile.
    bool IsArenaFight() const { return isArenaFight; }
    void SetIsArenaFight(bool value) { isArenaFight = value; }
    std::int64_t GetAttackID(std::int64_t id) const { return fight_.IdOf(1 - fight_.IndexOf(id)); }
    int ChooseSkillID(CActorObject* actor);  // -1 when no skill is ready
    void OnSkillDamage(const std::shared_ptr<VRN_DamageParam>& damageParam);
    bool IsInCDTime(std::int64_t casterID, int skillID) const;
    void SetSkillCastTime(std::int64_t serverID, int skillID, float time) {
        fight_.SetCastTime(serverID, skillID, time);
    }
    void DoFight();
    void DoSkipFight();

    const std::array<ArenaFight::Fighter, 2>& ArenaFighters() const { return fight_.fighters; }
    const std::array<std::int64_t, 2>& CurHP() const { return fight_.hp; }
    int FightResult() const { return fight_.result; }  // 0: the local player wins

    const std::shared_ptr<MsgData_sResMeArenaInfo>& MeArenaInfo() const { return mMeArenaInfo; }  // null at first
    std::vector<std::shared_ptr<MsgData_sResArenaRoleVo>> mChallengeList;  // ordered by rank
    std::shared_ptr<MsgData_sResArenaChallenge> mChallengeResult;
    std::vector<std::shared_ptr<ArenaHistory>> mRecords;  // the latest first
    bool IsRankClick = false;                             // the player has seen the new rank
    bool isRankChange = false;

    void SendReqArenaInfo();
    void SendReqArenaList(int type);
    void SendReqChallenge(int rank);
    void SendReqReward();
    void SendReqRecord();
    void SendReqBuyTimes();
    void SendReqBuyCD();
    void SendReqExitArena();

    void OnEnterArena(const MsgData_sResEnterArena& enter);
    void OnArenaInfo(const std::shared_ptr<MsgData_sResMeArenaInfo>& info);
    void OnArenaList(const MsgData_sResArenaList& list);
    void OnChallengeArena(const std::shared_ptr<MsgData_sResArenaChallenge>& result);
    void OnArenaReward(const MsgData_sResArenaReward& answer);
    void OnArenaRecord(const MsgData_sResArenaRecord& history);
    void OnBuyTimes(const MsgData_sResBuyArenaTimes& answer);
    void OnBuyCD(const MsgData_sResBuyArenaCD& answer);
    void OnRankChange(const MsgData_sResArenaRankChange& change);
    void OnFightUILoaded();

    static void Describe(engine::Class<ArenaMgr>& c);

private:
    void OnCleanupUserData();
    void OnMap();
    void OnObjectsCleared();
    static engine::Routine BringBackOpponent();

    bool ReadStartPositions();
    void LoadFigters();  // creates the opponent; the local player is already there
    void RemoveOpponent();
    void ShowFight();
    CActorObject* Opponent() const;
    void DoCalHP(int index, double damage, bool isCritical);
    void DoFightOver();

    ArenaFight fight_;
    std::array<engine::Vec2, 2> initPos{};  // x and z
    ActorRef opponent_;                     // the last opponent that was created
    std::int64_t home_ = 0;   // the map on which the player sent the last challenge; 0 once its fight is set up
    std::int64_t arena_ = 0;  // the map of the last fight; 0 until the player is there
    bool isArenaFight = false;
    bool isLoadUIFinished = false;
    std::shared_ptr<MsgData_sResMeArenaInfo> mMeArenaInfo;
    engine::DateTime mMeInfoTime;
};
