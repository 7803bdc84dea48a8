/*
 * Handles the server's answers about dungeons and sends the requests for rooms and the secret
 * dungeon. The result handlers fire their event first, whatever the result, and report to the
 * analytics afterwards. The water dungeon counts as begun or completed only on result 0, while the
 * secret dungeon's reports include failures along with their result code.
 */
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

void NetLogicGame::OnEnterDungeonResult(const std::shared_ptr<MsgData_sEnterDungeonResult>& msg) {
    // The time travels twice, inside the message and as longParameter, so a listener can read it
    // without knowing the record's type.
    Fire(GE_SC_EnterDungeonResult, [&](EventParameter& p) { p.msgParameter = msg, p.longParameter = msg->time; });
}

// ---- from the server: the water dungeon

void NetLogicGame::OnWaterDungeonEnterResult(const std::shared_ptr<MsgData_sWaterDungeonEnterResult>& msg) {
    LogLine("WaterDungeonEnterResult : result:{0}  rightTime:{1}", msg->result, msg->rightTime);
    Fire(GE_WaterDungeonEnterResult, msg);
    // A refused entry has already reached the listeners by now; it must not open a level in the
    // analytics.
    if (msg->result != 0) return;

    // Comes before the lookup of the constants, so the level begins even if the row is missing and
    // the report below is left out.
    EventLoggerMgr::Instance()->Level_Begin("ExpDungeon");
    const LuaTable row = ConfigDataMgr::Instance()->Consts().GetLuaTable("jingyanfubencishu");
    if (!row) return;
    const WaterDungeonInfo& info = *ExpFuBenDataMgr::Instance()->Info;
    // The total is the configured number of entries plus the bought ones: with val1 at 2 and a
    // buyCount of 3 it is 5.
    Report("ExpDungeon",
           "WaterDungeon_Challage : accountId:", ";  totalCount:", row.GetOr<i64>("val1") + info.buyCount,
           ";  usedCount:", info.time, ";   consumeCount:", info.wave, ";  sweepCount", info.sweepCount);
}

void NetLogicGame::OnWaterDungeonExitResult(const std::shared_ptr<MsgData_sWaterDungeonExitResult>& msg) {
    LogLine("WaterDungeonExitResult : result:{0} ", msg->result);
    Fire(GE_WaterDungeonExitResult, msg);
    // Closes the level that OnWaterDungeonEnterResult began, so both must use the same name.
    if (msg->result == 0) EventLoggerMgr::Instance()->Level_Complete("ExpDungeon");
}

// ---- from the server: the secret dungeon. The event updates the dungeon's model, which the report then reads.

void NetLogicGame::onResEnterSimpleSecrectDupl(const std::shared_ptr<MsgData_sResEnterSimpleSecrectDupl>& msg) {
    LogLine("onResEnterSimpleSecrectDupl : result:{0} id:{1} type:{2} count:{3}", msg->result, msg->id, msg->type,
            msg->count);
    Fire(GE_ResEnterSimpleSecrectDupl, msg);
    // The count comes from the manager and not from the message. Reported before the event, it
    // would be the number from before this entry.
    Report("SingleSecret", "SingleSecret_Start : accountId:", ";  result:", msg->result, ";  EnterID:", msg->id,
           ";  count:", SecretDuplDataMgr::Instance()->counts);
}

void NetLogicGame::onSimpleSecrectDuplCom(const std::shared_ptr<MsgData_sSimpleSecrectDuplCom>& msg) {
    LogLine("onSimpleSecrectDuplCom : result:{0}", msg->result);
    Fire(GE_SimpleSecrectDuplCom, msg);
    Report("SingleSecret", "SingleSecret_End : accountId:", ";  result:", msg->result);
}

// Takes the base message because it reads no fields; the report holds just the label and the
// player's data.
void NetLogicGame::onResExitSimpleSecrectDupl(const std::shared_ptr<MsgData>& msg) {
    LogLine("onResExitSimpleSecrectDupl");
    Fire(GE_ResExitSimpleSecrectDupl, msg);
    Report("SingleSecret", "SingleSecret_Exit : accountId:");
}

void NetLogicGame::onSecretDungeonSweep(const std::shared_ptr<MsgData_sSecretDungeonSweep>& msg) {
    LogLine("onSecretDungeonSweep : result:{0} id :{1} num:{2} second:{3}", msg->result, msg->id, msg->num,
            msg->second);
    Fire(GE_SecretDungeonSweep, msg);
    Report("SingleSecret", "SingleSecret_Swap : accountId:", ";  result:", msg->result, ";  EnterID:", msg->id,
           ";  count", SecretDuplDataMgr::Instance()->counts);
}

// ---- to the server: rooms

void NetLogicGame::SendCreateRoom(i32 layer) {
    LogLine("SendCreateRoom");
    MsgData_cCreateRoom request;
    request.dungeonIndex = layer;
    // Fixed for every room: callers choose only the layer, which is sent as dungeonIndex.
    request.autoStart = 1;
    Send(request);
}

// ---- to the server: the secret dungeon

void NetLogicGame::SendReqSimpleSecrectDuplInfo() {
    LogLine("SendReqReqSimpleSecrectDuplInfo");
    // This request has no content, so the message id alone is enough for Send.
    Send(VRN_NetMsgDef::C_ReqSimpleSecrectDuplInfo);
}
