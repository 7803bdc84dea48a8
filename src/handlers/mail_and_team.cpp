/*
 * Handles mail and team messages in both directions. The target of the team is shared state: the
 * server's message stores it in the player's team data, and a later request for new limits reads
 * it from there.
 */
#include "activities/dungeons/secret_dupl_data_mgr.h"
#include "actor/player_data.h"
#include "core/common_tools.h"
#include "core/game_event.h"
#include "features/social/team_data.h"
#include "handlers/front.h"
#include "messages/dungeons.h"
#include "messages/friends.h"
#include "messages/items.h"
#include "messages/teams.h"

// ---- from the server

void NetLogicGame::OnOpenMailResult(const std::shared_ptr<MsgData_sOpenMailResult>& msg) {
    LogLine("OnOpenMailResult : id:{0} item:{1} contnet:{2}", msg->id, msg->item,
            CommonTools::BytesToString(msg->contnet));
    Fire(GE_OpenMailResult, msg);
}

void NetLogicGame::OnTeamTargetData(const std::shared_ptr<MsgData_sTeamTargetData>& msg) {
    TeamData& team = PlayerData::Instance()->TeamData();
    // Stored before the event is fired, because the event carries no data and its listeners have
    // to read the team data.
    team.TargetID = msg->teamTargetID;
    team.PowerLimit = msg->powerLimit;
    team.GloryLevelLimit = msg->gloryLevelLimit;
    Fire(GE_TEAM_CHANGE_TARGET, EventParameter::Get());
}

// ---- to the server

void NetLogicGame::SendReqGetMailList() {
    LogLine("SendReqGetMailList");
    Send(VRN_NetMsgDef::C_GetMailList);
}

void NetLogicGame::SendReqDelMail(const std::vector<i64>& list) {
    // The template argument names the member of the list's record that receives an id.
    SendItems<&MsgData_cReqMailDelVo::id>(MsgData_cDelMail(), list);
    LogLine("SendReqDelMail");
}

void NetLogicGame::SendReqGetMailItem(const std::vector<i64>& list) {
    LogLine("SendReqGetMailItem count : {0}", list.size());
    SendItems<&MsgData_cMailReqItemVo::id>(MsgData_cGetMailItem(), list);
}

void NetLogicGame::SendSecretTeamStart(i32 id) {
    LogLine("SendSecretTeamStart id:{0}", id);
    // Remembered before the request goes out, so the team's id is already in place when an answer
    // comes.
    SecretDuplDataMgr::Instance()->EnterTeamID = id;
    Ask<MsgData_cSecretTeamStart>(id);
}

void NetLogicGame::SendUpdateTeamLimit(i32 power, i32 gloryLevel) {
    LogLine("SendUpdateTeamLimit");
    // Only the limits are the caller's choice. The target is the one stored last, for example by
    // `OnTeamTargetData`.
    Ask<MsgData_cUpdateTeamLimit>(PlayerData::Instance()->TeamData().TargetID, power, gloryLevel);
}
