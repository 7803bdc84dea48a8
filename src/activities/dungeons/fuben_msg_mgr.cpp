/*
 * Keeps the client's state of dungeon groups, the two towers and quest dungeons, and turns calls
 * into requests to the server. Init subscribes the handlers of the answers; they store what
 * arrived and then, for tower data and quest updates, fire a GE_CC event, so listeners find the
 * new state in place. Monsters take another path: AddMonster either holds them in monsterList or,
 * once the countdown's bStart is set, hands them to FubenTimeDown to be created. Held monsters are
 * dropped on a scene change or a cleanup of the user data.
 */
#include "activities/dungeons/fuben_msg_mgr.h"

#include "activities/dungeons/fuben_time_down.h"
#include "activities/quests/task_mgr.h"
#include "core/game_event.h"
#include "core/ui_util.h"
#include "handlers/ask.h"
#include "handlers/front.h"
#include "messages/bounty_quests.h"
#include "messages/dungeons.h"
#include "messages/quests.h"
#include "messages/resource_dungeons.h"
#include "messages/scene.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "navigation/maps/map_mgr.h"
#include "world/preload_pool.h"

namespace {

constexpr const char* kReport = "FabaoShilian";

}  // namespace

void FubenMsgMgr::Init() {
    using F = FubenMsgMgr;
    events_.On(GE_CS_Fuben_Group_Update, this, &F::OnGroupUpdate);
    events_.On(GE_SC_LingShouMuDiInfo, this, &F::OnLingShouMuDiInfo);
    events_.On(GE_SC_ChallLingShouMuDi, this, &F::OnChallLingShouMuDi);
    events_.On(GE_SC_ChallLingShouMuDiResult, this, &F::OnChallLingShouMuDiResult);
    events_.On(GE_SC_ResetLingShouMuDi, this, &F::OnLingShouMuDiReset);
    events_.On(GE_SC_SCanLingShouMuDiResult, this, &F::OnLingShouMuDiSwap);
    events_.On(GE_SC_HunlingXianYuInfo, this, &F::OnHunlingXianYuInfo);
    events_.On(GE_SC_ChallHunlingXianYu, this, &F::OnChallHunLingXianYu);
    events_.On(GE_SC_EnterDungeonResult, this, &F::OnEnterDungeonResult);
    events_.On(GE_SC_DungeonQuestUpdate, this, &F::OnDungeonQuestUpdate);
}

void FubenMsgMgr::RegisterNetMsg() {
    events_.On(GE_OBJ_CLEAR, this, &FubenMsgMgr::ForgetMonsters);  // the server sends the map's monsters again
    // Monsters held for the old scene must not be created in the next one.
    events_.On(GE_BEGIN_LOADSCENE, this, &FubenMsgMgr::ForgetMonsters);
    events_.On(GE_CLEANUP_USER_DATA, this, &FubenMsgMgr::OnCleanupUserData);
}

void FubenMsgMgr::OnCleanupUserData() {
    ForgetMonsters();
    // The flag is static and outlives the scene. Left set, it would make the next FubenTimeDown
    // begin a countdown without a fight.
    bLoadFirstUI = false;
    // Otherwise a countdown that is deactivated before its end would start auto-fight.
    if (FubenTimeDown* countdown = FubenTimeDown::instance.Get()) countdown->delTime = -1;
}

// ---- queries

std::shared_ptr<MsgData_sDungeonGroupList> FubenMsgMgr::GetGroupInfo(int group) const {
    const auto found = mFubenGroupList.find(group);
    return found != mFubenGroupList.end() ? found->second : nullptr;
}

std::shared_ptr<MsgData_sLingShouMuDiInfoTop> FubenMsgMgr::GetFabaoTopInfo(int index) const {
    // Index 1 is topList[0]. With three entries, 0 and 4 both return null, as does any index
    // before the first info message.
    if (!fabaoInfo || index < 1 || index > int(fabaoInfo->topList.size())) return nullptr;
    return fabaoInfo->topList[index - 1];
}

// ---- monsters that wait for the countdown

void FubenMsgMgr::AddMonster(const std::shared_ptr<MsgData_sSceneObjectEnterMonster>& monster) {
    if (!monster) return;
    // Once bStart is set nothing has to wait, so the monster is created directly and doesn't enter
    // monsterList. Without a countdown object it is held.
    if (FubenTimeDown* countdown = FubenTimeDown::instance.Get(); countdown && countdown->bStart)
        return countdown->LoadModel(monster);
    // Dropping the entry with the same Guid first keeps one entry per monster, with the latest
    // data.
    RemoveMonster(monster->Guid);  // the server may send it again
    monsterList.push_back(monster);
}

void FubenMsgMgr::RemoveMonster(std::int64_t serverID) {
    // Null entries are passed over, not removed.
    std::erase_if(monsterList, [&](const auto& monster) { return monster && monster->Guid == serverID; });
}

// ---- requests

void FubenMsgMgr::Send_CS_DungeonGroup() { Ask<MsgData_cDungeonGrup>(); }
void FubenMsgMgr::Send_CS_LingShouMuDiInfo() { Ask<MsgData_cLingShouMuDiInfo>(); }
void FubenMsgMgr::Send_CS_ResetLingShouMuDi() { Ask<MsgData_cResetLingShouMuDi>(); }
void FubenMsgMgr::Send_CS_ChallLingShouMuDi(int layer) {
    // Set before the request goes out, so it doesn't depend on the server's answer.
    CoreEntry::gMonsterPoolMgr()->EnterID = layer;
    Ask<MsgData_cChallLingShouMuDi>(layer);
}
void FubenMsgMgr::Send_CS_ScanLingShouMuDi() { Ask<MsgData_cCanLingShouMuDi>(); }
void FubenMsgMgr::Send_CS_LingShouMuDiQuit() { Ask<MsgData_cLingShouMuDiQuit>(); }
void FubenMsgMgr::Send_CS_HunLingXianYuInfo() { Ask<MsgData_cHunLingXianYuInfo>(); }
void FubenMsgMgr::Send_CS_ResetHunLingXianYu() { Ask<MsgData_cResetHunLingXianYu>(); }
void FubenMsgMgr::Send_CS_ChallHunLingXianYu(int layer) { Ask<MsgData_cChallHunLingXianYu>(layer); }
void FubenMsgMgr::Send_CS_ScanHunLingXianYu() { Ask<MsgData_cCanHunLingXianYu>(); }
void FubenMsgMgr::Send_CS_HunLingXianYuQuit() { Ask<MsgData_cHunLingXianYuQuit>(); }
void FubenMsgMgr::Send_CS_HunLingXianYuGetAward() { Ask<MsgData_cLicaiInfoGetAward>(); }
// Only `type` goes to the server; `fbId` is remembered here, together with the time of the
// request. Clearing questRsp keeps the state of the previous quest dungeon from being taken for
// that of the new one.
void FubenMsgMgr::Send_CS_EnterDungeonQuest(int fbId, int type) {
    curFbId = fbId;
    curTime = engine::DateTime::Now();
    Ask<MsgData_cDungeonQuestEnter>(type);
    questRsp = nullptr;
}
void FubenMsgMgr::Send_CS_QuitDungeonQuest() { Ask<MsgData_cDungeonQuestQuit>(); }

// ---- all dungeons

void FubenMsgMgr::OnGroupUpdate(const MsgData_sDungeonGroupUpdate& update) {
    // The message replaces the whole map: a group that it doesn't contain is gone afterwards. If a
    // group number occurs twice, the later entry wins.
    mFubenGroupList.clear();
    for (const auto& group : update.groupList)
        if (group) mFubenGroupList[group->group] = group;
}

void FubenMsgMgr::OnEnterDungeonResult(const MsgData_sEnterDungeonResult& answer) {
    if (answer.result == 0) m_EnterTime = UiUtil::GetNowTimeStamp();
}

void FubenMsgMgr::OnDungeonQuestUpdate(EventArg event) {
    questRsp = nullptr;
    const auto state = event.Msg<MsgData_sDungeonQuestStateUpdate>();
    questRsp = state;
    // A state of 1 or less stops auto-fight and stamps the time of the result; higher states are
    // just stored and passed on.
    if (state->state <= 1) {
        resultDateTime = UiUtil::GetNowTimeStamp();
        CoreEntry::gAutoAIMgr()->SetAutoFight(false);
        TaskMgr::Instance()->RunTaskType = OtherTaskType::Quest;
    }
    // Fired last, so that listeners already see questRsp, resultDateTime and the stopped
    // auto-fight.
    Fire(GE_CC_DungeonQuestUpdate, state);
}

// ---- the towers

void FubenMsgMgr::OnHunlingXianYuInfo(const std::shared_ptr<MsgData_sHunLingXianYuInfo>& info) {
    rideInfo = info;
    Fire(GE_CC_HunlingXianYuInfo, info);
}

void FubenMsgMgr::OnChallHunLingXianYu(const MsgData_sChallHunLingXianYu& answer) {
    // A refused challenge leaves the previous value.
    if (answer.result == 0) FbType = HunLingXianYu;
}

void FubenMsgMgr::OnResetHunLingXianYu(const MsgData_sResetHunLingXianYu& answer) {
    if (answer.result == 0) TaskMgr::Instance()->OnDungeonActivyChange(answer.resetNum);
}

void FubenMsgMgr::OnLingShouMuDiInfo(const std::shared_ptr<MsgData_sLingShouMuDiInfo>& info) {
    fabaoInfo = info;
    Fire(GE_CC_LingShouMuDiInfo, info);
}

void FubenMsgMgr::OnChallLingShouMuDi(const MsgData_sChallLingShouMuDi& answer) {
    // Set before the result is checked, so a refusal sets it too, while the tower and the entry
    // time change only on success.
    FirstEnter = true;
    if (answer.result != 0) return;
    FbType = LingShouMuDi;
    m_EnterTime = UiUtil::GetNowTimeStamp();
    // The highest layer comes from the last info message and is 0 if none has arrived; the current
    // layer comes from the answer itself.
    Report(kReport, "FabaoShilian_Start : accountId:", ";  MaxLayer:", fabaoInfo ? fabaoInfo->mymaxlayer : 0,
           ";  CurLayer:", answer.mLayer);
}

void FubenMsgMgr::OnChallLingShouMuDiResult() {
    Report(kReport, "FabaoShilian_End : accountId:", ";  MaxLayer:", fabaoInfo ? fabaoInfo->mymaxlayer : 0,
           ";  CurLayer:", fabaoInfo ? fabaoInfo->finishLayer : 0);
}

// Changes the stored fabaoInfo in place, so holders of the pointer see the reset, but fires no
// GE_CC_LingShouMuDiInfo. Before the first info message there is nothing to change.
// OnResetLingShouMuDi takes the same message, but only passes it on to the daily activities.
void FubenMsgMgr::OnLingShouMuDiReset(EventArg event) {
    const auto* answer = event ? event->Msg<MsgData_sResetLingShouMuDi>() : nullptr;
    if (answer && answer->result == 0 && fabaoInfo) {
        fabaoInfo->finishLayer = answer->finishLayer;
        fabaoInfo->resetNum = answer->resetNum;
    }
    Report(kReport, "FabaoShilian_Reset : accountId:", ";  MaxLayer:", fabaoInfo ? fabaoInfo->mymaxlayer : 0);
}

void FubenMsgMgr::OnLingShouMuDiSwap() {
    Report(kReport, "FabaoShilian_Swap : accountId:", ";  MaxLayer:", fabaoInfo ? fabaoInfo->mymaxlayer : 0,
           ";  SwapLayer:", fabaoInfo ? fabaoInfo->finishLayer : 0);
}

void FubenMsgMgr::OnResetLingShouMuDi(EventArg event) {
    const auto* answer = event ? event->Msg<MsgData_sResetLingShouMuDi>() : nullptr;
    // Forwards the original message parameter, so listeners get the server's whole answer and not
    // just its result.
    if (answer && answer->result == 0) Fire(GE_CC_DailyActivy, event->msgParameter);
}
