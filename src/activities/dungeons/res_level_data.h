#pragma once
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "core/event_mgr.h"
#include "lua/lua_handle.h"

struct MsgData_sBackZhiYuanFbChallenge;
struct MsgData_sBackZhiYuanFbEnd;
struct MsgData_sBackZhiYuanFbMopupEnd;
struct MsgData_sBackZhiYuanFbVigor;
struct MsgData_sBackZhiYuanFbWipe;
struct MsgData_sStagevo;
struct MsgData_sVeilvo;
struct MsgData_sZhiYuanFbData;
struct MsgData_sZhiYuanFbUpDate;

// What of the stages belongs to the role.
struct ResLevelState {
    bool mIsInit = false;                 // the server has told of them
    bool mInitShowUI = false;             // open their panel when it does
    std::vector<int> mEnterNum, mBuyNum;  // entries used and bought, by chapter
    std::vector<std::shared_ptr<MsgData_sVeilvo>> mVeilList;
    std::map<int, std::shared_ptr<MsgData_sStagevo>> mStageInfo;
    int mCurID = 0;                // the stage that is fought
    std::int64_t m_EnterTime = 0;  // in the server's seconds
};

// The dungeons of resources: stages in chapters, each open for so many entries a day. A stage's number divided by
// 10000 is its chapter's, from 1.
class ResLevelData : public engine::Object, public ResLevelState {
public:
    bool FirstTime = false;  // a fight was answered; the scripts take it back

    void RegisterNetMsg();
    void InitConfig();  // reads the scripts' tables; otherwise with the first need

    int GetChapterNumber(int cid) const;
    int GetChapterBuyNumber(int cid) const;
    std::shared_ptr<MsgData_sStagevo> GetStageInfo(int id) const;
    LuaTable GetMainConfig(int id);
    LuaTable GetChapterConfig(int id);
    std::vector<int> GetOpenCond(int id);  // the stages that must be won before
    int GetCurStageLv(int group);          // the highest level that a stage of the chapter asks of the player
    void RefreshCurStageLv();
    int GetCfgAllNum();     // entries that today has
    int GetAllNum() const;  // entries used
    bool MainRedMark() { return GetAllNum() < GetCfgAllNum(); }

    void SendInitRequest();
    void SendFightRequest(int id);
    void SendQuitRequest();
    void SendSweepRequest(int id, int num);
    void SendBuyNumberRequest(int id);

    static void Describe(engine::Class<ResLevelData>& c);

private:
    struct Conditions {
        int id = 0, group = 0, cond = 0, recom_power = 0, daliyNum = 0, samelevel = 0, stage = 0, funcOpenId = 0;
    };
    struct Tables {
        std::map<int, LuaTable> stages, chapters;
        std::map<int, std::vector<int>> before;            // stages that must be won first
        std::map<int, Conditions> conditions;              // by stage
        std::map<int, std::vector<Conditions>> ofChapter;  // in the order in which they open
    };
    const Tables& Config();

    void OnInitData(const MsgData_sZhiYuanFbData& data);
    void OnLevelRefresh(const MsgData_sZhiYuanFbUpDate& update);
    void OnFight(const MsgData_sBackZhiYuanFbChallenge& answer);
    void OnLevelSweep(const MsgData_sBackZhiYuanFbWipe& answer);
    void OnBuyNumber(const MsgData_sBackZhiYuanFbVigor& answer);
    void OnLevelEnd(const MsgData_sBackZhiYuanFbEnd& end);
    void OnLevelSweepEnd(const MsgData_sBackZhiYuanFbMopupEnd& end);
    void OnCleanupUserData() { static_cast<ResLevelState&>(*this) = {}; }

    MsgData_sStagevo& Stage(int id);
    void CountEntries(int id, int num);
    bool IsBlocked(int id);  // by a stage that must be won before

    std::optional<Tables> tables_;
    std::map<int, int> m_CacheStageLv;  // by chapter
    Listeners events_;
};
