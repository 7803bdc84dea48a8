#pragma once
#include <memory>
#include <vector>

#include "activities/moment.h"
#include "activities/quests/numbers.h"
#include "core/event_mgr.h"
#include "engine/objects/single.h"

struct MsgData_sFinishTongJi;
struct MsgData_sGetTongJiBoxResult;
struct MsgData_sGetTongJiReward;
struct MsgData_sGiveupTongJiResult;
struct MsgData_sRefreshTongJiList;
struct MsgData_sTongJiInfo;
struct MsgData_sTongJiLvlRefreshResult;
struct MsgData_sTongJiRefreshState;

// The bounties: the server offers them one at a time, the player hunts and claims. Its state: 0 none accepted, 1
// hunting, 2 a reward waits. The quest book lists it as a quest of its own kind.
class TongJiMgr : public engine::Single<TongJiMgr> {
public:
    TongJiMgr();
    void Init();

    std::shared_ptr<MsgData_sTongJiInfo> info;  // never null
    std::vector<int> boxIds;                    // score boxes that are open
    Moment NowTime = Moment::Now();             // since when the list can't be refreshed

    int GetCurLeftTime() const;  // seconds until it can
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
    void Tell(int change) const;  // TongJiEnum

    int leftTime = 900;  // seconds from `NowTime` on
    int curGetBoxId = 0;
    Listeners events_;
};
