#include "messages/dungeons.h"
#include "activities/dungeons/exp_fuben_data_mgr.h"
#include "activities/dungeons/secret_dupl_data_mgr.h"
#include "core/game_event.h"
#include "handlers/front.h"
#include "messages/resource_dungeons.h"
#include "messages/secret_dungeons.h"
#include "platform/event_logger_mgr.h"
#include "script/config/config_data_mgr.h"

// ---- from the server: all dungeons

void NetLogicGame::OnEnterDungeonResult(Message msg) {
    const auto& m = As<MsgData_sEnterDungeonResult>(msg);
    Fire(GE_SC_EnterDungeonResult, [&](EventParameter& p) { p.msgParameter = msg, p.longParameter = m.time; });
}

// ---- from the server: the water dungeon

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

// ---- from the server: the secret dungeon. The event updates the dungeon's model, which the report then reads.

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

// ---- to the server: rooms

void NetLogicGame::SendCreateRoom(i32 layer) {
    LogLine("SendCreateRoom");
    MsgData_cCreateRoom request;
    request.dungeonIndex = layer;
    request.autoStart = 1;
    Send(request);
}

// ---- to the server: the secret dungeon

void NetLogicGame::SendReqSimpleSecrectDuplInfo() {
    LogLine("SendReqReqSimpleSecrectDuplInfo");
    Send(VRN_NetMsgDef::C_ReqSimpleSecrectDuplInfo);
}
