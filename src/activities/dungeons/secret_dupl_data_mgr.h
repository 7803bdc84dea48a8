#pragma once
#include <memory>
#include <vector>

#include "activities/moment.h"
#include "core/role_model.h"
#include "features/fields.h"

struct MsgData_sResEnterSimpleSecrectDupl;
struct MsgData_sResSimpleSecrectDuplInfo;
struct MsgData_sResSimpleSecrectDuplInfoList;
struct MsgData_sSecretDungeonSweep;
struct MsgData_sSecretDungeonSweepInfo;
struct MsgData_sSimpleSecrectDuplTrace;

// The secret dungeon: runs of five waves, and sweeps, which take some time. `tili` is the player's stamina,
// `counts` the number of entries left.
class SecretDuplDataMgr : public RoleModel {
public:
    static constexpr int kWaves = 5;
    SecretDuplDataMgr();
    static SecretDuplDataMgr* Instance();  // the instance of PlayerData
    void ResisterMsg();

    // The server's data.
    FIELDS((tili, i32), (counts, i32), (vlaTag, i32), (vlaTagTeam, i32), (simpleMaxLayerCount, i32),
           (list, std::vector<std::shared_ptr<MsgData_sResSimpleSecrectDuplInfoList>>))
    int second = 0;  // duration of the sweep in seconds, from `date` on
    Moment date = Moment::Now();
    int EnterLayer = 0;  // the layer that the player entered or sweeps
    int EnterID = 0;
    std::int64_t EnterTime = 0;  // when the player entered the dungeon, then when each wave began; server time
    int num = 0, value = 0, id = 0, wave = 0, preWave = 0;
    std::vector<int> rates = std::vector(kWaves, 1), preRates = rates;  // latest and earlier value, by wave
    int EnterTeamID = 0;  // the dungeon that the team was asked to start
    bool bSend = true;    // `SendInitDataInfo` may send its request

    int GetRemainTime() const { return SecondsLeft(second, date.SecondsSince()); }
    void SendInitDataInfo();  // sends the request only once for each role
    void Release() { bSend = true; }
    void InitData();

    void OnSecrectDuplInfo(const MsgData_sResSimpleSecrectDuplInfo& info);
    void OnEnterSecrectDupl(const MsgData_sResEnterSimpleSecrectDupl& answer);
    void OnSecrectDuplTrace(const MsgData_sSimpleSecrectDuplTrace& trace);
    void OnUpdateSecrectDuplTili();
    void OnSecretDungeonSweep(const MsgData_sSecretDungeonSweep& answer);
    void OnSecretDungeonSweepInfo(const MsgData_sSecretDungeonSweepInfo& info);
    void onClearData() { Release(); }
};
