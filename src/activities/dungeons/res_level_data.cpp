/*
 * Keeps the client's state of the resource dungeons, grouped in chapters of stages, and works out
 * which stages the player can enter. OnInitData replaces the counts and stage records; the answers
 * to fights, sweeps and refreshes then adjust them and fire events for the panels. The stage rules
 * come from script tables, which Config() reads on first use and RegisterNetMsg discards. The
 * queries at the end combine both sources with the player's level, power and open functions.
 */
#include "activities/dungeons/res_level_data.h"

#include <algorithm>
#include <tuple>

#include "actor/player_data.h"
#include "core/game_event.h"
#include "core/ui_util.h"
#include "features/growth/function_data.h"
#include "features/model.h"
#include "handlers/ask.h"
#include "handlers/front.h"
#include "lua/script_fn.h"
#include "messages/dungeons.h"
#include "messages/resource_dungeons.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "platform/event_logger_mgr.h"
#include "ui/panels/panel_mgr.h"

namespace {

constexpr const char* kReport = "ZiyuanDungeon";

// The digits above the last four are the chapter: 30002 / 10000 = 3. An id below 10000 gives 0,
// which OfChapter answers with null.
int ChapterOf(int stage) { return stage / 10000; }

// Returns entry `cid` of the list, counted from 1, or null.
template <class List>
auto* OfChapter(List& list, int cid) {
    // For a const list the deduced pointer is const too, so the const queries and the methods that
    // change counts share this range check.
    return cid >= 1 && cid <= int(list.size()) ? &list[cid - 1] : nullptr;
}

const BaseAttr& Player() { return PlayerData::Instance()->BaseAttr; }
bool IsOpen(int function) { return PlayerData::Instance()->FuncData().IsFunctionOpen(function); }

}  // namespace

void ResLevelData::RegisterNetMsg() {
    using R = ResLevelData;
    CoreEntry::netMgr()->bind(this, &R::OnInitData, &R::OnFight, &R::OnLevelEnd, &R::OnLevelRefresh,
                              &R::OnLevelSweep, &R::OnLevelSweepEnd, &R::OnBuyNumber);
    events_.On(GE_CLEANUP_USER_DATA, this, &R::OnCleanupUserData);
    tables_.reset();  // an update may have brought new ones
}

// ---- tables

void ResLevelData::InitConfig() {
    // Filled as a local and moved into tables_ at the end, so tables_ is either empty or complete.
    Tables tables;
    tables.stages = ScriptGlobals().GetOr<std::map<int, LuaTable>>("t_zhiyuanfb");
    tables.chapters = ScriptGlobals().GetOr<std::map<int, LuaTable>>("t_zhiyuanfbbox");
    for (const auto& [id, row] : tables.stages) {
        Conditions stage;
        stage.id = id;
        stage.group = ChapterOf(id);
        stage.cond = row.GetOr<int>("cond");
        stage.recom_power = row.GetOr<int>("recom_power");
        stage.daliyNum = row.GetOr<int>("daliyNum");
        stage.samelevel = row.GetOr<int>("samelevel");
        stage.stage = row.GetOr<int>("stage");
        if (const auto chapter = tables.chapters.find(stage.group); chapter != tables.chapters.end())
            stage.funcOpenId = chapter->second.GetOr<int>("funcID");
        tables.conditions[id] = stage;
        tables.ofChapter[stage.group].push_back(stage);

        const auto before = row.GetOr<std::string>("open_cond");
        // A stage without conditions gets no entry in `before`, and IsBlocked takes that as not
        // blocked.
        if (before.empty()) continue;
        std::vector<int>& list = tables.before[id];
        // "10001#10002" requires both stages. A piece that isn't a number is logged and left out,
        // so it can't block the stage.
        for (const std::string& piece : engine::Split(before, '#'))
            if (const auto other = engine::ParseInt(piece))
                list.push_back(*other);
            else
                engine::LogError(
                    engine::Format("t_zhiyuanfb[{0}].open_cond: \"{1}\" isn't a stage id", id, piece));
    }
    // RefreshCurStageLv walks a chapter in this order and stops at the first blocked stage, so the
    // order affects its result. The id breaks ties.
    for (auto& [chapter, stages] : tables.ofChapter)
        std::ranges::sort(stages, {}, [](const Conditions& s) { return std::tuple(s.samelevel, s.stage, s.id); });
    tables_ = std::move(tables);
}

const ResLevelData::Tables& ResLevelData::Config() {
    if (!tables_) InitConfig();
    return *tables_;
}

LuaTable ResLevelData::GetMainConfig(int id) {
    // Config() has to run first: it fills tables_, whose end() the next line compares with.
    // GetChapterConfig, GetOpenCond and IsBlocked rely on the same order.
    const auto row = Config().stages.find(id);
    return row != tables_->stages.end() ? row->second : LuaTable();
}

LuaTable ResLevelData::GetChapterConfig(int id) {
    const auto row = Config().chapters.find(id);
    return row != tables_->chapters.end() ? row->second : LuaTable();
}

std::vector<int> ResLevelData::GetOpenCond(int id) {
    const auto before = Config().before.find(id);
    return before != tables_->before.end() ? before->second : std::vector<int>();
}

// ---- server messages

void ResLevelData::OnInitData(const MsgData_sZhiYuanFbData& data) {
    mIsInit = true;
    mEnterNum.clear();
    mBuyNum.clear();
    // The list is a character buffer that ends at the first 0, or at its full length if it has
    // none.
    const std::string counts(data.EnterNumList.begin(), std::ranges::find(data.EnterNumList, 0));
    for (const std::string& piece : engine::Split(counts, ','))
        if (const auto both = engine::ParseInt(piece)) {
            // One number packs both counts of a chapter: 35 means 35 % 16 = 3 entries and 35 / 16
            // = 2 bought. Pushing both together keeps the two lists equally long, which GetAllNum
            // needs.
            mEnterNum.push_back(*both % 16);
            mBuyNum.push_back(*both / 16);
        }
    mVeilList.assign(data.VeilList.begin(), data.VeilList.end());
    mStageInfo.clear();
    for (const auto& stage : data.StageList)
        if (stage) mStageInfo[stage->ID] = stage;
    Fire(GE_RESLEVEL_INIT, EventParameter::Get());
    // The exchange clears the request to show the panel, so a later init message doesn't open it
    // again.
    if (std::exchange(mInitShowUI, false)) MainPanelMgr::Instance()->ShowPanel("UIResLevel", true);
}

// Creates a missing record, unlike GetStageInfo, which returns null. This matters to IsBlocked,
// which ignores stages without a record.
MsgData_sStagevo& ResLevelData::Stage(int id) {
    std::shared_ptr<MsgData_sStagevo>& stage = mStageInfo[id];
    if (!stage) {
        stage = std::make_shared<MsgData_sStagevo>();
        stage->ID = id;
    }
    return *stage;
}

// Despite its name it adds: mEnterNum counts entries used. One win in stage 30002 raises the count
// of chapter 3, at index 2, by 1. An unknown chapter is ignored.
void ResLevelData::SubChapterNumber(int id, int num) {
    if (int* count = OfChapter(mEnterNum, ChapterOf(id))) AddTo(*count, num);
}
void ResLevelData::AddChapterBuyNumber(int cid, int num) {
    if (int* count = OfChapter(mBuyNum, cid)) AddTo(*count, num);
}

void ResLevelData::OnLevelRefresh(const MsgData_sZhiYuanFbUpDate& update) {
    // Changes the stored record in place, so pointers handed out by GetStageInfo see the new
    // values.
    CopySame(update, Stage(update.ID));
    Fire(GE_RESLEVEL_REFRESH, update.ID);
}

void ResLevelData::OnFight(const MsgData_sBackZhiYuanFbChallenge& answer) {
    // Fights report success as 1, but sweeps as 0; the two checks can't be swapped.
    constexpr int kSuccess = 1;
    mCurID = answer.ID;
    m_EnterTime = UiUtil::GetNowTimeStamp();
    FirstTime = true;
    // Fired for refusals too, so listeners have to look at the result in intParameter.
    Fire(GE_RESLEVEL_FIGHT,
         [&](EventParameter& p) { p.intParameter = answer.Result, p.intParameter1 = answer.ID; });
    if (answer.Result != kSuccess) return;
    EventLoggerMgr::Instance()->Level_Begin(kReport);
    Report(kReport, "ZiyuanDungeon_Challage:  accountId:", ";   ChallageID:", answer.ID);
}

void ResLevelData::OnLevelEnd(const MsgData_sBackZhiYuanFbEnd& end) {
    constexpr int kSuccess = 1;
    LogMgr::ConsoleWarning(
        engine::Format("OnLevelEnd result:{0} level:{1} mCurID:{2}", end.Result, end.Level, mCurID));
    // 0 means that no fight is open. Since the next line clears mCurID, a repeated end message
    // stops here and can't count the entry twice.
    if (mCurID == 0) return;
    const int id = std::exchange(mCurID, 0);
    // Only a won fight uses up an entry.
    if (end.Result == kSuccess) SubChapterNumber(id, 1);
    // A lost fight has no rating, and must not lock the next stage again.
    if (int& rating = Stage(id).Evaluate; end.Level >= 1 || rating < 1) rating = end.Level;
    CoreEntry::gAutoAIMgr()->SetAutoFight(false);
    Fire(GE_RESLEVEL_END, [&](EventParameter& p) {
        p.intParameter = end.Result;
        p.intParameter1 = id;
        p.intParameter2 = end.First;
    });
    EventLoggerMgr::Instance()->Level_Complete(kReport);
}

namespace {

// A template because the answer to a sweep and its end are separate message types with the same
// three members.
template <class Sweep>
void TellSweep(GameEvent ge, const Sweep& sweep) {
    Fire(ge, [&](EventParameter& p) {
        p.intParameter = sweep.Result;
        p.intParameter1 = sweep.ID;
        p.intParameter2 = sweep.Num;
    });
}

}  // namespace

void ResLevelData::OnLevelSweep(const MsgData_sBackZhiYuanFbWipe& answer) {
    LogMgr::ConsoleLog(engine::Format("扫荡回复 result:{0} id:{1} num:{2}", answer.Result, answer.ID, answer.Num));
    // The entries are counted when the server accepts the sweep. OnLevelSweepEnd only reports,
    // otherwise they would count twice.
    if (answer.Result == 0) SubChapterNumber(answer.ID, answer.Num);
    TellSweep(GE_RESLEVEL_SWEEP, answer);
}

void ResLevelData::OnLevelSweepEnd(const MsgData_sBackZhiYuanFbMopupEnd& end) {
    LogMgr::ConsoleLog(engine::Format("扫荡完成 result:{0} id:{1} num:{2}", end.Result, end.ID, end.Num));
    TellSweep(GE_RESLEVEL_SWEEP_END, end);
}

// Passes the answer on without touching mBuyNum; AddChapterBuyNumber raises that count.
void ResLevelData::OnBuyNumber(const MsgData_sBackZhiYuanFbVigor& answer) {
    Fire(GE_RESLEVEL_BUY_NUMBER,
         [&](EventParameter& p) { p.intParameter = answer.Result, p.intParameter1 = answer.CID; });
}

// ---- requests

void ResLevelData::SendInitRequest() { Ask<MsgData_cZhiYuanFb>(); }
void ResLevelData::SendFightRequest(int id) { Ask<MsgData_cZhiYuanFbChallenge>(id); }
void ResLevelData::SendQuitRequest() { Ask<MsgData_cZhiYuanFbQuit>(); }
void ResLevelData::SendSweepRequest(int id, int num) { Ask<MsgData_cZhiYuanFbWipe>(id, num); }
void ResLevelData::SendBuyNumberRequest(int id) { Ask<MsgData_cZhiYuanFbVigor>(id); }

// ---- queries

int ResLevelData::GetChapterNumber(int cid) const {
    // A chapter outside the list, or a call before the init message, yields 0.
    const int* count = OfChapter(mEnterNum, cid);
    return count ? *count : 0;
}

int ResLevelData::GetChapterBuyNumber(int cid) const {
    const int* count = OfChapter(mBuyNum, cid);
    return count ? *count : 0;
}

std::shared_ptr<MsgData_sStagevo> ResLevelData::GetStageInfo(int id) const {
    const auto stage = mStageInfo.find(id);
    return stage != mStageInfo.end() ? stage->second : nullptr;
}

// Gives the value of the last RefreshCurStageLv, so call that first after a change of level, power
// or ratings. An unknown group is inserted with 0.
int ResLevelData::GetCurStageLv(int group) { return m_CacheStageLv[group]; }

// One required stage with a rating below 1 is enough to block. With "10001#10002", ratings of 3
// and 0 block the stage; if 10002 has no record at all, it doesn't count as an obstacle.
bool ResLevelData::IsBlocked(int id) {
    const auto before = Config().before.find(id);
    return before != tables_->before.end() && std::ranges::any_of(before->second, [&](int other) {
               const auto stage = GetStageInfo(other);
               return stage && stage->Evaluate < 1;
           });
}

void ResLevelData::RefreshCurStageLv() {
    for (const auto& [chapter, stages] : Config().ofChapter) {
        // Reset before the checks, so a chapter that isn't open ends at 0 and doesn't keep an
        // older value.
        int& level = m_CacheStageLv[chapter] = 0;
        const LuaTable row = GetChapterConfig(chapter);
        if (Player().Level() < row.GetOr<int>("level") || !IsOpen(row.GetOr<int>("funcId")) ||
            !IsOpen(row.GetOr<int>("funcID")))
            continue;
        for (const Conditions& stage : stages) {
            // Ends the chapter, whereas a stage that is merely too hard is passed over. With
            // conditions 10, 20 and 30, enough power and nothing blocked, a player of level 25
            // gets 20.
            if (IsBlocked(stage.id)) break;
            if (Player().Level() >= stage.cond && Player().Power() >= stage.recom_power)
                level = std::max(level, stage.cond);
        }
    }
}

int ResLevelData::GetCfgAllNum() {
    // Must come first: isOver compares with the chapter levels that this computes.
    RefreshCurStageLv();
    const int today = UiUtil::ConvertTimeToDayIdx(int(UiUtil::GetNowTimeStamp()));
    // True for a stage below the chapter's current level that was finished on another day: it has no entries
    // today.
    const auto isOver = [&](const MsgData_sStagevo& stage, const Conditions& needs) {
        // With a chapter level of 20, a stage with condition 10 that was finished yesterday is
        // left out; finished today, or never (FinishTime 0), it still counts. A stage with
        // condition 20 isn't below the level and stays in.
        return stage.FinishTime != 0 && needs.cond < GetCurStageLv(needs.group) &&
               UiUtil::ConvertTimeToDayIdx(stage.FinishTime) != today;
    };
    int sum = 0;
    for (const auto& [id, stage] : mStageInfo) {
        const auto found = Config().conditions.find(id);
        // Records whose id has no row in the stage table add nothing.
        if (!stage || found == tables_->conditions.end()) continue;
        const Conditions& needs = found->second;
        if (IsOpen(needs.funcOpenId) && Player().Level() >= needs.cond && !isOver(*stage, needs) &&
            !IsBlocked(id) && Player().Power() >= needs.recom_power)
            AddTo(sum, needs.daliyNum);
    }
    return sum;
}

int ResLevelData::GetAllNum() const {
    int sum = 0;
    // Entries used less entries bought, over all chapters: 3 used and 2 bought add 1. The
    // difference is taken in 64 bits so that it can't overflow an int.
    for (std::size_t i = 0; i < mEnterNum.size(); ++i) AddTo(sum, std::int64_t(mEnterNum[i]) - mBuyNum[i]);
    return sum;
}
