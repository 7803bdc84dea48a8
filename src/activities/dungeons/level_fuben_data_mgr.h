#pragma once
#include <map>
#include <memory>

#include "features/fields.h"
#include "features/leftovers.h"

struct MsgData_sBackDominateRouteChallenge;
struct MsgData_sBackDominateRouteEnd;
struct MsgData_sDominateRouteData;
struct MsgData_sDominateRouteUpDate;
struct MsgData_sStagevo;

// The client's record of a stage.
struct Stagevo : engine::Shared {
    FIELDS((Num, i32), (ID, i32), (State, i32), (TimeNum, i64), (MaxNum, i32), (Evaluate, i32), (RewardType, i32),
           (FinishTime, i32))
};

// The dominate route: dungeons that the player wins stage by stage.
class LevelFuBenDataMgr : public RoleModel {
public:
    LevelFuBenDataMgr();
    static LevelFuBenDataMgr* Instance();  // the instance of PlayerData
    void ResisterMsg();

    std::map<int, std::shared_ptr<Stagevo>> mStage;
    int EnterId = 0;   // stage of the last challenge
    int enterNum = 0;  // entries used in all stages

    std::shared_ptr<Stagevo> GetStagevo(int id);  // created when it is missing
    void UpdateStagevo(const MsgData_sStagevo& item);

    void OnDominateRouteData(const MsgData_sDominateRouteData& data);
    void OnDominateRouteUpDate(const MsgData_sDominateRouteUpDate& update);
    void OnBackDominateRouteChallenge(const MsgData_sBackDominateRouteChallenge& answer);
    void OnBackDominateRouteEnd(const MsgData_sBackDominateRouteEnd& end);

private:
    Leftovers leftovers_;
};
