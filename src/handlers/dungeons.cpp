#include "messages/dungeons.h"
#include "activities/dungeons/exp_fuben_data_mgr.h"
#include "activities/dungeons/secret_dupl_data_mgr.h"
#include "handlers/front.h"
#include "messages/resource_dungeons.h"
#include "messages/secret_dungeons.h"
#include "platform/event_logger_mgr.h"
#include "script/config/config_data_mgr.h"

// ---- from the server: any dungeon

void NetLogicGame::OnEnterDungeonResult(Message msg) {
    const auto& m = As<MsgData_sEnterDungeonResult>(msg);
    Fire(GE_SC_EnterDungeonResult, [&](EventParameter& p) { p.msgParameter = msg, p.longParameter = m.time; });
}

// ---- the water dungeon

void NetLogicGame::OnWaterDungeonEnterResult(Message msg) {
    const auto& m = As<MsgData_sWaterDungeonEnterResult>(msg);
    LogLine("WaterDungeonEnterResult : result:{0}  rightTime:{1}", m.result, m.rightTime);
    Fire(GE_WaterDungeonEnterResult, msg);
    if (m.result != 0) return;

    EventLoggerMgr::Instance()->Level_Begin("ExpDungeon");
    const LuaTable row = ConfigDataMgr::Instance()->Consts().GetLuaTable("jingyanfubencishu");
    if (!row) return;
    const WaterDungeonInfo& info = *ExpFuBenDataMgr::Instance()->Info;
    Report("ExpDungeon",
           "WaterDungeon_Challage : accountId:", ";  totalCount:", row.GetOr<i64>("val1") + info.buyCount,
           ";  usedCount:", info.time, ";   consumeCount:", info.wave, ";  sweepCount", info.sweepCount);
}

void NetLogicGame::OnWaterDungeonExitResult(Message msg) {
    const auto& m = As<MsgData_sWaterDungeonExitResult>(msg);
    LogLine("WaterDungeonExitResult : result:{0} ", m.result);
    Fire(GE_WaterDungeonExitResult, msg);
    if (m.result == 0) EventLoggerMgr::Instance()->Level_Complete("ExpDungeon");
}

// ---- the secret dungeon; its model has taken the record when the report reads it

void NetLogicGame::onResEnterSimpleSecrectDupl(Message msg) {
    const auto& m = As<MsgData_sResEnterSimpleSecrectDupl>(msg);
    LogLine("onResEnterSimpleSecrectDupl : result:{0} id:{1} type:{2} count:{3}", m.result, m.id, m.type, m.count);
    Fire(GE_ResEnterSimpleSecrectDupl, msg);
    Report("SingleSecret", "SingleSecret_Start : accountId:", ";  result:", m.result, ";  EnterID:", m.id,
           ";  count:", SecretDuplDataMgr::Instance()->counts);
}

void NetLogicGame::onSimpleSecrectDuplCom(Message msg) {
    const auto& m = As<MsgData_sSimpleSecrectDuplCom>(msg);
    LogLine("onSimpleSecrectDuplCom : result:{0}", m.result);
    Fire(GE_SimpleSecrectDuplCom, msg);
    Report("SingleSecret", "SingleSecret_End : accountId:", ";  result:", m.result);
}

void NetLogicGame::onResExitSimpleSecrectDupl(Message msg) {
    LogLine("onResExitSimpleSecrectDupl");
    Fire(GE_ResExitSimpleSecrectDupl, msg);
    Report("SingleSecret", "SingleSecret_Exit : accountId:");
}

void NetLogicGame::onSecretDungeonSweep(Message msg) {
    const auto& m = As<MsgData_sSecretDungeonSweep>(msg);
    LogLine("onSecretDungeonSweep : result:{0} id :{1} num:{2} second:{3}", m.result, m.id, m.num, m.second);
    Fire(GE_SecretDungeonSweep, msg);
    Report("SingleSecret", "SingleSecret_Swap : accountId:", ";  result:", m.result, ";  EnterID:", m.id,
           ";  count", SecretDuplDataMgr::Instance()->counts);
}

// ---- to the server: the personal boss

void NetLogicGame::SendReqEnterPersonalBoss(i32 id) {
    LogLine("SendReqEnterPersonalBoss : id:{0}", id);
    Ask<MsgData_cEnterPersonalBoss>(id);
}
void NetLogicGame::SendReqQuitPersonalBoss() {
    LogLine("SendReqQuitPersonalBoss");
    Send(VRN_NetMsgDef::C_QuitPersonalBoss);
}
void NetLogicGame::SendReqPersonBossOneKeySweep() {
    LogLine("SendReqPersonBossOneKeySweep");
    Send(VRN_NetMsgDef::C_PersonBossOneKeySweep);
}
void NetLogicGame::SendReqPersonalBossLoading() {
    LogLine("SendReqPersonalBossLoading");
    Send(VRN_NetMsgDef::C_PersonalBossLoading);
}

// ---- treasure

void NetLogicGame::SendEnterTreasureDupl(i32 id) {
    LogLine("SendEnterTreasureDupl id:{0}", id);
    Ask<MsgData_cEnterTreasureDupl>(id);
}
void NetLogicGame::SendQuitTreasureDupl() {
    LogLine("SendQuitTreasureDupl");
    Send(VRN_NetMsgDef::C_QuitTreasureDupl);
}
void NetLogicGame::SendReqFindTreasure(i32 quality) {
    LogLine("SendReqFindTreasure quality:{0}", quality);
    Ask<MsgData_cFindTreasure>(quality);
}
void NetLogicGame::SendReqFindTreasureCancel() {
    LogLine("SendReqFindTreasureCancel");
    Send(VRN_NetMsgDef::C_FindTreasureCancel);
}
void NetLogicGame::SendReqFindTreasureCollect() {
    LogLine("SendReqFindTreasureCollect");
    Send(VRN_NetMsgDef::C_FindTreasureCollect);
}
void NetLogicGame::SendReqTreasureAddTime(i32 id, i32 count) {
    LogLine("SendReqReqTreasureAddTime id: {0} count: {1}", id, count);
    Ask<MsgData_cReqTreasureAddTime>(id, count);
}

// ---- rooms

void NetLogicGame::SendCreateRoom(i32 layer) {
    LogLine("SendCreateRoom");
    MsgData_cCreateRoom request;
    request.dungeonIndex = layer;
    request.autoStart = 1;
    Send(request);
}
void NetLogicGame::SendReqRoomStart() {
    LogLine("SendReqRoomStart");
    Send(VRN_NetMsgDef::C_ReqRoomStart);
}

// ---- the dominate route

void NetLogicGame::SendReqDominateRoute() {
    LogLine("SendReqDominateRoute");
    Send(VRN_NetMsgDef::C_DominateRoute);
}
void NetLogicGame::SendReqDominateRouteChallenge(i32 id) {
    LogLine("SendReqDominateRouteChallenge : id:{0}", id);
    Ask<MsgData_cDominateRouteChallenge>(id);
}
void NetLogicGame::SendReqDominateRouteQuit() {
    LogLine("SendReqDominateRouteQuit");
    Send(VRN_NetMsgDef::C_DominateRouteQuit);
}
void NetLogicGame::SendReqDominateRouteRequestReward(i32 id) {
    LogLine("SendReqDominateRouteRequestReward : id:{0}", id);
    Ask<MsgData_cDominateRouteRequestReward>(id);
}
void NetLogicGame::SendReqDominateRouteWipe(i32 id, i32 num) {
    LogLine("SendReqDominateRouteWipe : id:{0} num:{1}", id, num);
    Ask<MsgData_cDominateRouteWipe>(id, num);
}

// ---- the water dungeon

void NetLogicGame::SendReqWaterDungeonEnter() {
    LogLine("SendReqWaterDungeonEnter");
    Send(VRN_NetMsgDef::C_WaterDungeonEnter);
}
void NetLogicGame::SendReqWaterDungeonExit() {
    LogLine("SendReqWaterDungeonExit");
    Send(VRN_NetMsgDef::C_WaterDungeonExit);
}
void NetLogicGame::SendReqWaterDungeonInfo() {
    LogLine("SendReqWaterDungeonInfo");
    Send(VRN_NetMsgDef::C_WaterDungeonInfo);
}
void NetLogicGame::SendReqExpFubenCourage(i32 type) { Ask<MsgData_cReqExpFubenCourage>(type); }

// ---- the secret dungeon

void NetLogicGame::SendReqSimpleSecrectDuplInfo() {
    LogLine("SendReqReqSimpleSecrectDuplInfo");
    Send(VRN_NetMsgDef::C_ReqSimpleSecrectDuplInfo);
}
void NetLogicGame::SendReqEnterSimpleSecrectDupl(i32 id, i32 itemId, i32 enterType) {
    LogLine("SendReqReqEnterSimpleSecrectDupl id:{0} itemId:{1} enterType:{2}", id, itemId, enterType);
    Ask<MsgData_cReqEnterSimpleSecrectDupl>(id, itemId, enterType);
}
void NetLogicGame::SendReqExitSimpleSecrectDupl() {
    LogLine("SendReqReqExitSimpleSecrectDupl");
    Send(VRN_NetMsgDef::C_ReqExitSimpleSecrectDupl);
}
void NetLogicGame::SendReqBuySecrectDuplTili(i32 type) {
    LogLine("SendReqBuySecrectDuplTili type:{0}", type);
    Ask<MsgData_cReqBuySecrectDuplTili>(type);
}
void NetLogicGame::SendReqJiHuoSecrectDupl(i32 stepid, i32 id) {
    LogLine("SendReqJiHuoSecrectDupl stepid:{0}, id:{1}", stepid, id);
    Ask<MsgData_cReqJiHuoSecrectDupl>(stepid, id);
}
void NetLogicGame::SendReqSecretDungeonSweep(i32 id, i32 num) {
    LogLine("SendReqSecretDungeonSweep num:{0}, id:{1}", num, id);
    Ask<MsgData_cSecretDungeonSweep>(id, num);
}
void NetLogicGame::SendReqSecretDungeonSweepReward(i32 id) { Ask<MsgData_cSecretDungeonSweepReward>(id); }
