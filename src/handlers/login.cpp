#include "actor/player_data.h"
#include "core/common_tools.h"
#include "core/game_event.h"
#include "handlers/front.h"
#include "messages/account.h"
#include "navigation/maps/map_mgr.h"

// ---- from the server

void NetLogicGame::OnLogin(Message msg) {
    const auto& m = As<MsgData_sLogin>(msg);
    Fire(GE_LOGIN_MSG, [&](EventParameter& p) { p.msgParameter = msg, p.intParameter = m.ResultCode; });
}

void NetLogicGame::OnEnterGame(Message msg) { Fire(GE_SC_ENTER_GAME, As<MsgData_sEnterGame>(msg).ResultCode); }

void NetLogicGame::OnGetVerifyAccount(Message msg) {
    const auto& m = As<MsgData_sVerifyAccount>(msg);
    Fire(GE_Qvu_VerifyAccount, [&](EventParameter& p) {
        p.msgParameter = msg;
        p.stringParameter = CommonTools::BytesToString(m.data);
    });
}

void NetLogicGame::OnHunmanDataLoaded(Message msg) {
    const auto& m = As<MsgData_sHunmanDataLoaded>(msg);
    if (m.Result != 0) LogMgr::LogError("Server hunman data load error,result:{0}", m.Result);
    if (!PlayerData::Instance()->CanPlay()) return MapMgr::Instance()->OnLoadFailed();
    PlayerData::Instance()->SetDataInited();
    Fire(GE_INIT_DATA_LOAD, EventParameter::Get());
}
