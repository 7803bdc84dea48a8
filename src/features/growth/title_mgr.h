#pragma once
#include <map>
#include <string>
#include <vector>

#include "core/role_model.h"
#include "engine/objects/single.h"
#include "features/growth/numbers.h"
#include "script/config/row_getter.h"

struct MsgData_sGuanZhiInfo;
struct MsgData_sGuanZhiLevelUp;
struct MsgData_sHuoYueDu;
struct MsgData_sHuoYueDuFinish;
struct MsgData_sHuoYueReward;
struct MsgData_sInterServiceContValue;

// The local player's official rank and daily vitality. Listed tasks give vitality points, which raise the rank and
// bring rewards.
class TitleMgr : public engine::Single<TitleMgr, RoleModel> {
public:
    std::int64_t Power = 0;
    std::shared_ptr<MsgData_sGuanZhiInfo> info;  // the rank; null until the server sends it
    int SendType = 0;                            // the last request: RaiseProgress or Promote
    int SendStartVital = 0, SendEndVital = 0;    // progress before and after the last raise
    int curContValue = 0;                        // points to spend

    void Init();
    void RegisterNetMsg();  // called after the choice of a role
    RowGetter GetTitleTable{"ConfigData.TitleConfig.GetGuanZhiCfg"};
    std::string GetCurLordText(int lordId, bool bColor);
    int GetCurVitalityCount(int vitalId) const;
    bool IsRewardGet(int id) const;
    void Send_CS_GuanZhiLevelUp(int type);
    void SendMsg(int enumType, const std::shared_ptr<MsgData>& msg);  // fires GE_CC_PlayerTitleUpdate

    static void Describe(engine::Class<TitleMgr>& c);

private:
    enum { RaiseProgress = 1, Promote = 2 };
    void OnGuanZhiInfo(const std::shared_ptr<MsgData_sGuanZhiInfo>& rank);
    void OnGuanZhiLevelUp(const std::shared_ptr<MsgData_sGuanZhiLevelUp>& answer);
    void TakeLevelUp(const MsgData_sGuanZhiLevelUp& answer);
    void OnInterServiceContValue(const std::shared_ptr<MsgData_sInterServiceContValue>& value);
    void OnHuoYueDu(const std::shared_ptr<MsgData_sHuoYueDu>& vitality);
    void OnHuoYueDuFinish(const std::shared_ptr<MsgData_sHuoYueDuFinish>& task);
    void OnHuoYueReward(const std::shared_ptr<MsgData_sHuoYueReward>& answer);
    void OnCleanupUserData() { vitalityList.clear(); }

    std::map<int, int> vitalityList;  // how often each task was done, by task id
    std::vector<int> rewardList;      // ids of the rewards that the player has taken
};
