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

// A stage as the client keeps it.
struct Stagevo : engine::Shared {
    FIELDS((Num, i32), (ID, i32), (State, i32), (TimeNum, i64), (MaxNum, i32), (Evaluate, i32), (RewardType, i32),
           (FinishTime, i32))
};

// The dominate route, dungeons that are won stage by stage.
class LevelFuBenDataMgr : public engine::Object {
public:
    static LevelFuBenDataMgr* Instance();  // the one of PlayerData
    void ResisterMsg();

    std::map<int, std::shared_ptr<Stagevo>> mStage;
    int EnterId = 0;   // the stage that was challenged last
    int enterNum = 0;  // entries used, over all stages

    std::shared_ptr<Stagevo> GetStagevo(int id);  // made when it isn't known
    void UpdateStagevo(const MsgData_sStagevo& item);

    void OnDominateRouteData(const MsgData_sDominateRouteData& data);
    void OnDominateRouteUpDate(const MsgData_sDominateRouteUpDate& update);
    void OnBackDominateRouteChallenge(const MsgData_sBackDominateRouteChallenge& answer);
    void OnBackDominateRouteEnd(const MsgData_sBackDominateRouteEnd& end);

private:
    Listeners events_;
    Leftovers leftovers_;
};
