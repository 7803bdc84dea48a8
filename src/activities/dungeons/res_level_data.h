#pragma once
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "core/role_model.h"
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

// The role's stages.
struct ResLevelState {
    bool mIsInit = false;                 // the server has sent the stages
    bool mInitShowUI = false;             // open the panel when the stages arrive
    std::vector<int> mEnterNum, mBuyNum;  // entries used and bought, by chapter
    std::vector<std::shared_ptr<MsgData_sVeilvo>> mVeilList;
    std::map<int, std::shared_ptr<MsgData_sStagevo>> mStageInfo;
    int mCurID = 0;                // the stage that the player fights in
    std::int64_t m_EnterTime = 0;  // when the player entered it, in server time
};

// The resource dungeons: chapters with stages, which the player can enter a limited number of times each day. A
// stage's id divided by 10000 is the number of its chapter, counted from 1.
class ResLevelData : public RoleModel, public ResLevelState {
public:
    bool FirstTime = false;  // set when the server answers a challenge; scripts reset it

    void RegisterNetMsg();
    void InitConfig();  // reads the scripts' tables; without this call they are read on first use

    int GetChapterNumber(int cid) const;
    int GetChapterBuyNumber(int cid) const;
    void SubChapterNumber(int id, int num);      // counts used entries of the stage's chapter
    void AddChapterBuyNumber(int cid, int num);  // scripts call it after a purchase: the answer has no new count
    std::shared_ptr<MsgData_sStagevo> GetStageInfo(int id) const;
    LuaTable GetMainConfig(int id);
    LuaTable GetChapterConfig(int id);
    std::vector<int> GetOpenCond(int id);  // stages that must be won first
    int GetCurStageLv(int group);          // highest level that an open stage of the chapter requires
    void RefreshCurStageLv();
    int GetCfgAllNum();     // entries that the player has each day
    int GetAllNum() const;  // entries used, without those that were bought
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
        std::map<int, std::vector<Conditions>> ofChapter;  // by chapter, in the order in which the stages open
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
    // True when a stage that must be won first isn't won. Stages that the server hasn't sent don't count.
    bool IsBlocked(int id);

    std::optional<Tables> tables_;
    std::map<int, int> m_CacheStageLv;  // by chapter
};
