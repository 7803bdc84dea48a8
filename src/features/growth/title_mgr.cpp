#include "features/growth/title_mgr.h"

#include "core/game_event.h"
#include "core/ui_util.h"
#include "features/model.h"
#include "handlers/front.h"
#include "messages/bounty_quests.h"
#include "messages/growth.h"

void TitleMgr::Init() {
    using T = TitleMgr;
    events_.On(GE_SC_GuanZhiInfo, this, &T::OnGuanZhiInfo);
    events_.On(GE_SC_GuanZhiLevelUp, this, &T::OnGuanZhiLevelUp);
    events_.On(GE_SC_InterServiceContValue, this, &T::OnInterServiceContValue);
    events_.On(GE_SC_HuoYueDuFinish, this, &T::OnHuoYueDuFinish);
    events_.On(GE_SC_HuoYueDu, this, &T::OnHuoYueDu);
    events_.On(GE_SC_HuoYueReward, this, &T::OnHuoYueReward);
}

void TitleMgr::RegisterNetMsg() { events_.On(GE_CLEANUP_USER_DATA, this, &TitleMgr::OnCleanupUserData); }

void TitleMgr::SendMsg(int enumType, const std::shared_ptr<MsgData>& msg) {
    Fire(GE_CC_PlayerTitleUpdate, [&](EventParameter& p) {
        p.msgParameter = msg;
        p.intParameter = enumType;
    });
}

// ---- official rank

std::string TitleMgr::GetCurLordText(int lordId, bool bColor) {
    const LuaTable row = GetTitleTable(lordId);
    const auto name = row.GetOr<std::string>("title_name");
    if (!bColor || name.empty()) return name;
    return engine::Format("<color=#{0}>[{1}]</color>", UiUtil::GetQualitycolor(row.GetOr<int>("quality")), name);
}

void TitleMgr::Send_CS_GuanZhiLevelUp(int type) {
    SendType = type;
    Ask<MsgData_cGuanZhiLevelUp>(type);
}

void TitleMgr::OnGuanZhiInfo(const std::shared_ptr<MsgData_sGuanZhiInfo>& rank) {
    info = rank;
    SendMsg(TitleEnum::info, rank);
}

void TitleMgr::OnGuanZhiLevelUp(const std::shared_ptr<MsgData_sGuanZhiLevelUp>& answer) {
    if (answer->result == 0 && info) TakeLevelUp(*answer);
    SendMsg(TitleEnum::levelUp, answer);
}

void TitleMgr::TakeLevelUp(const MsgData_sGuanZhiLevelUp& answer) {
    if (SendType == Promote) {
        AddTo(curContValue, -std::int64_t(answer.val));
        const int next = GetTitleTable(info->id).GetOr<int>("next_id");
        info = std::make_shared<MsgData_sGuanZhiInfo>();
        info->id = next;
        SendStartVital = SendEndVital = 0;
    } else if (SendType == RaiseProgress) {
        AddTo(curContValue, std::int64_t(info->val) - answer.val);
        SendStartVital = info->val;
        SendEndVital = info->val = answer.val;
    }
}

void TitleMgr::OnInterServiceContValue(const std::shared_ptr<MsgData_sInterServiceContValue>& value) {
    SendMsg(TitleEnum::constValue, value);
}

// ---- vitality

int TitleMgr::GetCurVitalityCount(int vitalId) const {
    const auto count = vitalityList.find(vitalId);
    return count == vitalityList.end() ? 0 : count->second;
}

bool TitleMgr::IsRewardGet(int id) const { return std::ranges::find(rewardList, id) != rewardList.end(); }

void TitleMgr::OnHuoYueDu(const std::shared_ptr<MsgData_sHuoYueDu>& vitality) {
    vitalityList.clear();
    rewardList.clear();
    Each(vitality->list, [&](int, const MsgData_sHuoYueDuTaskVo& task) { vitalityList[task.id] = task.num; });
    Each(vitality->rewardList,
         [&](int, const MsgData_sHuoYueDuRewardVo& reward) { rewardList.push_back(reward.id); });
    curContValue = vitality->vitality;
    SendMsg(TitleEnum::huoyueInfo, vitality);
}

void TitleMgr::OnHuoYueDuFinish(const std::shared_ptr<MsgData_sHuoYueDuFinish>& task) {
    vitalityList[task->id] = task->num;
    AddTo(curContValue, task->vitality);
    SendMsg(TitleEnum::huoyueFinish, task);
}

void TitleMgr::OnHuoYueReward(const std::shared_ptr<MsgData_sHuoYueReward>& answer) {
    if (answer->result == 0) rewardList.push_back(answer->id);
    SendMsg(TitleEnum::huoyueReward, answer);
}
