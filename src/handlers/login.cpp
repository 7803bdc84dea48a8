/*
 * Turns the server's answers about login, account check and entering the game into events. Only
 * the last handler makes a decision: it lets the game start or reports a failed load.
 */
#include "actor/player_data.h"
#include "core/common_tools.h"
#include "core/game_event.h"
#include "handlers/front.h"
#include "messages/account.h"
#include "navigation/maps/map_mgr.h"

// ---- from the server

void NetLogicGame::OnLogin(const std::shared_ptr<MsgData_sLogin>& msg) {
    // Listeners get the result code twice, as a plain number and within the message.
    Fire(GE_LOGIN_MSG, [&](EventParameter& p) { p.msgParameter = msg, p.intParameter = msg->ResultCode; });
}

void NetLogicGame::OnEnterGame(const std::shared_ptr<MsgData_sEnterGame>& msg) {
    Fire(GE_SC_ENTER_GAME, msg->ResultCode);
}

void NetLogicGame::OnGetVerifyAccount(const std::shared_ptr<MsgData_sVerifyAccount>& msg) {
    Fire(GE_Qvu_VerifyAccount, [&](EventParameter& p) {
        p.msgParameter = msg;
        p.stringParameter = CommonTools::BytesToString(msg->data);
    });
}

void NetLogicGame::OnHunmanDataLoaded(const std::shared_ptr<MsgData_sHunmanDataLoaded>& msg) {
    if (msg->Result != 0) LogMgr::LogError("Server hunman data load error,result:{0}", msg->Result);
    // `CanPlay` decides, not the result logged above. On failure the data isn't marked as ready
    // and no event is fired.
    if (!PlayerData::Instance()->CanPlay()) return MapMgr::Instance()->OnLoadFailed();
    PlayerData::Instance()->SetDataInited();
    Fire(GE_INIT_DATA_LOAD, EventParameter::Get());
}
