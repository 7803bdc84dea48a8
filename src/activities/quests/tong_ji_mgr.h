#pragma once
#include <memory>
#include <vector>

#include "activities/moment.h"
#include "activities/quests/numbers.h"
#include "core/role_model.h"
#include "engine/objects/single.h"

struct MsgData_sFinishTongJi;
struct MsgData_sGetTongJiBoxResult;
struct MsgData_sGetTongJiReward;
struct MsgData_sGiveupTongJiResult;
struct MsgData_sRefreshTongJiList;
struct MsgData_sTongJiInfo;
struct MsgData_sTongJiLvlRefreshResult;
struct MsgData_sTongJiRefreshState;

// The bounties. The server offers one at a time; the player hunts its monster and claims the reward.
// `info->state`: 0 not accepted, 1 hunting, 2 reward ready. The quest tracker lists the bounty like a quest.
class TongJiMgr : public engine::Single<TongJiMgr, RoleModel> {
public:
    TongJiMgr();
    void Init();

    std::shared_ptr<MsgData_sTongJiInfo> info;  // never null
    std::vector<int> boxIds;                    // score boxes that the player has opened
    Moment NowTime = Moment::Now();             // start of the wait until the list can be refreshed
    int leftTime = 900;                         // length of this wait in seconds

    int GetCurLeftTime() const;  // seconds of this wait that are left
    bool IsHaveBoxId(int boxId) const;

    void Send_CS_TongJiRefresh(int type, int autoBuy);
    void Send_CS_AcceptTongJi(int id);
    void Send_CS_GetTongJiReward(int id, int type);
    void Send_CS_GiveUpTongJi(int id);
    void Send_CS_GetTongJiBox(int level);
    void Send_CS_RefreshState();

    void OnTongJiInfo(const std::shared_ptr<MsgData_sTongJiInfo>& record);
    void OnTongJiLvlRefreshResult(const MsgData_sTongJiLvlRefreshResult& answer);
    void OnAcceptTongJiResult();
    void OnFinishTongJi(const MsgData_sFinishTongJi& done);
    void OnGetTongJiReward(const MsgData_sGetTongJiReward& answer);
    void OnGiveupTongJiResult(const MsgData_sGiveupTongJiResult& answer);
    void OnRefreshTongJiList(const MsgData_sRefreshTongJiList& list);
    void OnGetTongJiBoxResult(const MsgData_sGetTongJiBoxResult& answer);
    void OnTongJiRefreshState(const MsgData_sTongJiRefreshState& answer);

private:
    template <class Record, class F>
    void Hear(GameEvent event, F handler);
    void Tell(int change) const;  // fires GE_CC_TongJiUpdate; change: TongJiEnum

    int curGetBoxId = 0;
};
