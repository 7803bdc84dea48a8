/*
 * Keeps what the server last told about the secret dungeon and derives the state of a run and the
 * countdown of a sweep from it. The constructor subscribes to the dungeon's messages, and
 * `ResisterMsg` adds the cleanup. The server's totals arrive first, because entering a dungeon or
 * starting a sweep takes its layer from them. A run then starts from fresh lists, which the traces
 * fill wave by wave.
 */
#include "activities/dungeons/secret_dupl_data_mgr.h"

#include "core/game_event.h"
#include "core/ui_util.h"
#include "features/model.h"
#include "handlers/net_logic_game.h"
#include "messages/secret_dungeons.h"

SecretDuplDataMgr::SecretDuplDataMgr() {
    using S = SecretDuplDataMgr;
    events_.On(GE_ResSimpleSecrectDuplInfo, this, &S::OnSecrectDuplInfo);
    events_.On(GE_ResEnterSimpleSecrectDupl, this, &S::OnEnterSecrectDupl);
    events_.On(GE_SimpleSecrectDuplTrace, this, &S::OnSecrectDuplTrace);
    events_.On(GE_UpdateSecrectDuplTili, this, &S::OnUpdateSecrectDuplTili);
    events_.On(GE_SecretDungeonSweep, this, &S::OnSecretDungeonSweep);
    events_.On(GE_SecretDungeonSweepInfo, this, &S::OnSecretDungeonSweepInfo);
}

void SecretDuplDataMgr::ResisterMsg() { events_.On(GE_CLEANUP_USER_DATA, this, &SecretDuplDataMgr::onClearData); }

void SecretDuplDataMgr::SendInitDataInfo() {
    // The flag drops before the request goes out, so repeated calls send nothing until `Release`
    // or the cleanup sets it again.
    if (std::exchange(bSend, false)) NetLogicGame::Instance()->SendReqSimpleSecrectDuplInfo();
}

void SecretDuplDataMgr::OnUpdateSecrectDuplTili() { NetLogicGame::Instance()->SendReqSimpleSecrectDuplInfo(); }

void SecretDuplDataMgr::OnSecrectDuplInfo(const MsgData_sResSimpleSecrectDuplInfo& info) { CopySame(info, *this); }

// ---- a run

void SecretDuplDataMgr::InitData() {
    num = 0;
    wave = preWave = 1;
    rates.assign(kWaves, 1);
    preRates = rates;
}

void SecretDuplDataMgr::OnEnterSecrectDupl(const MsgData_sResEnterSimpleSecrectDupl& answer) {
    EnterID = answer.id;
    EnterTime = UiUtil::GetNowTimeStamp();
    InitData();
    value = 1;
    id = 0;
    EnterLayer = simpleMaxLayerCount;
}

void SecretDuplDataMgr::OnSecrectDuplTrace(const MsgData_sSimpleSecrectDuplTrace& trace) {
    // `wave` counts from 1 and serves as an index below, so other numbers must not get past this
    // line.
    if (trace.wave < 1 || trace.wave > kWaves) return;
    num = trace.num;
    value = trace.value;
    preWave = std::exchange(wave, trace.wave);
    // Scripts may have replaced these lists by shorter ones.
    rates.resize(kWaves, 1);
    preRates.resize(kWaves, 1);
    // The replaced value moves to `preRates`: if wave 2 reports 3 and then 5, `rates[1]` is 5 and
    // `preRates[1]` is 3.
    preRates[wave - 1] = std::exchange(rates[wave - 1], value);
    if (wave != preWave) EnterTime = UiUtil::GetNowTimeStamp();
}

// ---- sweeps

void SecretDuplDataMgr::OnSecretDungeonSweep(const MsgData_sSecretDungeonSweep& answer) {
    if (answer.result != 0) return;
    date = Moment::Now();
    second = answer.second;
    EnterLayer = simpleMaxLayerCount;
}

void SecretDuplDataMgr::OnSecretDungeonSweepInfo(const MsgData_sSecretDungeonSweepInfo& info) {
    date = Moment::Now();
    // `second` counts from `date`, so both are set together: with 60 here, `GetRemainTime` returns
    // 40 after 20.5 seconds.
    second = info.second;
    EnterLayer = info.id;
}
