// Bounties and daily activities.
#include "activities.h"
#include "activities/dungeons/fuben_msg_mgr.h"
#include "activities/quests/daily_msg_mgr.h"
#include "activities/quests/task_mgr.h"
#include "activities/quests/tong_ji_mgr.h"
#include "core/game_event.h"
#include "messages/bounty_quests.h"
#include "messages/dungeons.h"
#include "messages/quests.h"
#include "messages/resource_dungeons.h"
#include "messages/secret_dungeons.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "platform/event_logger_mgr.h"

using kit::Body;

namespace {

// Fixture shared by all the tests below. It holds references to the singletons under test, so a
// test drives them with server messages or events and then reads their fields directly.
struct Daily : Activities {
    TongJiMgr& bounties = *TongJiMgr::Instance();
    DailyMsgMgr& daily = *DailyMsgMgr::Instance();
    TaskMgr& book = *TaskMgr::Instance();

    // Moves the faked wall clock, which counts 10,000,000 ticks a second: Wait(10.4) adds
    // 104,000,000. A negative value sets it back.
    void Wait(double seconds) { wallTicks += i64(seconds * 10'000'000); }
    // Delivers a whole bounty record, always with id 9. The count is taken from the boxes, so it
    // agrees with the list unless a test changes one of them.
    void Bounty(int state, int finished = 0, int bought = 0, int coolTime = 0, std::vector<int> boxes = {}) {
        MsgData_sTongJiInfo info;
        info.id = 9, info.state = state, info.finishCount = finished, info.buyCount = bought;
        info.coolTime = coolTime;
        info.count = u32(boxes.size());
        for (const int id : boxes) {
            info.boxList.push_back(std::make_shared<MsgData_sScoreBoxVO>());
            info.boxList.back()->boxId = id;
        }
        Receive(info);
    }
    void Activity(std::vector<std::array<int, 3>> items) {  // id, state, count
        MsgData_sDailyActivyList list;
        list.count = u32(items.size());
        for (const auto& [id, state, count] : items) {
            auto item = std::make_shared<MsgData_sDailyActivyItem>();
            item->id = id, item->state = state, item->count = count;
            list.list.push_back(std::move(item));
        }
        Receive(list);
    }
    // The kinds of changes since the last call.
    std::vector<int> Changes() {
        // Clearing drops events of every kind, not just the bounty updates. A test that also wants
        // to look at Told must do so before it calls this.
        std::vector<int> changes;
        for (const EventParameter& p : Told(GE_CC_TongJiUpdate)) changes.push_back(p.intParameter);
        events.clear();
        return changes;
    }
};

TEST_F(Daily, BountiesRunFromOfferToReward) {
    // No bounty record has arrived yet, so this is the cooldown without any server data.
    EXPECT_EQ(bounties.GetCurLeftTime(), 900);
    Bounty(0);
    EXPECT_EQ(book.otherQuestList.at(OtherTaskType::TongJi)->state, 0);
    // Network threads write to the log, too.
    const auto missing = [this] {
        // The offer above came before bounty 9 had a row, which logs one complaint. Counting only
        // matching lines keeps unrelated log output from upsetting the result.
        return std::ranges::count_if(
            log, [](const auto& line) { return line.text.find("has no row") != line.text.npos; });
    };
    EXPECT_EQ(missing(), 1);
    Row("GetTongjiTask", 9, "");
    Row("GetTongjiTask", 10, "");
    Receive(MsgData_sAcceptTongJiResult());
    EXPECT_EQ(book.otherQuestList.at(OtherTaskType::TongJi)->state, 1);
    // Auto fight is switched on only so that the finish message can be seen to switch it off.
    CoreEntry::gAutoAIMgr()->SetAutoFight(true);
    MsgData_sFinishTongJi done;
    // The id differs from the offered 9 on purpose: 10 must still be in the record and in the last
    // event after the reward.
    done.id = 10;
    Receive(done);
    EXPECT_FALSE(CoreEntry::gAutoAIMgr()->AutoFight());
    Receive(MsgData_sGiveupTongJiResult());  // too late to give up
    EXPECT_EQ(bounties.info->state, 2);
    MsgData_sGetTongJiReward refused;
    // A nonzero result is a refusal, so the bounty stays in state 2 and the reward can still be
    // claimed by the next message.
    refused.result = 1;
    Receive(refused);
    EXPECT_EQ(bounties.info->state, 2);
    Receive(MsgData_sGetTongJiReward());
    EXPECT_EQ(bounties.info->state, 0);
    EXPECT_EQ(bounties.info->id, 10);
    EXPECT_EQ(Told(GE_CC_TongJiUpdate).back().intParameter1, 10);
    // The kinds in order, from the offer to the reward. The event's id is checked first because
    // Changes empties the events.
    EXPECT_EQ(Changes(), (std::vector{1, 3, 4, 6, 5}));
    EXPECT_EQ(missing(), 1) << "the rows exist now";
}

TEST_F(Daily, BountiesAreLimitedToFivePlusThoseBought) {
    const struct {
        int finished, bought;
        // Open means finished < 5 + bought: 6 < 7 is open, 7 < 7 is not. The last case needs a sum
        // wider than 32 bits, since INT32_MAX + 5 would overflow.
        bool open;
    } kCases[] = {{4, 0, true}, {5, 0, false}, {6, 2, true}, {7, 2, false}, {INT32_MAX, INT32_MAX, true}};
    for (const auto& c : kCases) {
        Bounty(0, c.finished, c.bought);
        EXPECT_EQ(book.otherQuestList.contains(OtherTaskType::TongJi), c.open) << c.finished;
        // The second parameter tells listeners whether the bounty is in the tracker (1) or not
        // (2). A closed case follows an open one, so removing an existing entry is covered too.
        EXPECT_EQ(Told(GE_CC_OtherQuestUpdate).back().intParameter1, c.open ? 1 : 2);
    }
}

TEST_F(Daily, RefreshingTheBountyListStartsACooldown) {
    Bounty(0, 0, 0, 300);
    EXPECT_EQ(bounties.GetCurLeftTime(), 300);
    // 300 - 10.4 = 289.6, which rounds to 290. The next 0.2 seconds bring it to 289.4, hence 289.
    Wait(10.4);
    EXPECT_EQ(bounties.GetCurLeftTime(), 290);
    Wait(0.2);
    EXPECT_EQ(bounties.GetCurLeftTime(), 289);  // rounded to the nearest second
    // POSIX zone strings give the offset west of Greenwich, so CST-8 is eight hours ahead of UTC:
    // 22 + 8 wraps to 6. The local hour changes while the cooldown must not.
    for (const auto& [zone, hour] : {std::pair("UTC", 22), {"CST-8", 6}}) {
        ::setenv("TZ", zone, 1);  // the player travels to another time zone
        EXPECT_EQ(bounties.GetCurLeftTime(), 289);
        EXPECT_EQ(Eval<int>("TongJiMgr.Instance.NowTime.hour"), hour);
    }
    // Writes the script's own reading of the time back through the property. The fraction is lost
    // on the way, so the result may be off by a second.
    LuaMgr::DoString("TongJiMgr.Instance.NowTime = TongJiMgr.Instance.NowTime");
    EXPECT_NEAR(bounties.GetCurLeftTime(), 289, 1);  // scripts know only whole seconds
    ::unsetenv("TZ");
    MsgData_sRefreshTongJiList next;
    next.id = 10, next.Group = 4;
    Receive(next);
    EXPECT_EQ(std::pair(bounties.info->id, bounties.info->Group), std::pair(10, 4));
    EXPECT_EQ(Told(GE_CC_TongJiUpdate).back().msgParameter, bounties.info);
    EXPECT_EQ(Changes().back(), TongJiEnum::listRefresh);
    // A new list starts the full cooldown again, whatever was left of the old one.
    EXPECT_EQ(bounties.GetCurLeftTime(), 300);
    // Without a cap this would show 5300 seconds. The wait of 5300 that follows leaves the clock
    // 300 seconds past the refresh, just enough to end the cooldown.
    Wait(-5000);  // the device's clock is set back
    EXPECT_EQ(bounties.GetCurLeftTime(), 300);
    Wait(5300);
    EXPECT_EQ(bounties.GetCurLeftTime(), 0);
    // Starts another cooldown, so that the zero below comes from the state refresh and not from
    // the time that has passed.
    Receive(MsgData_sRefreshTongJiList());
    Receive(MsgData_sTongJiRefreshState());
    EXPECT_EQ(bounties.GetCurLeftTime(), 0);
    EXPECT_EQ(Tips(), "1801:|");
    EXPECT_EQ(Changes().back(), TongJiEnum::timeReset);
    // An accepted bounty can be given up and returns to state 0, unlike the finished one in the
    // first test.
    Bounty(1);
    Receive(MsgData_sGiveupTongJiResult());
    EXPECT_EQ(bounties.info->state, 0);
}

TEST_F(Daily, ARefreshedBountyReplacesTheOffer) {
    Bounty(0);
    events.clear();
    MsgData_sTongJiLvlRefreshResult refreshed;
    refreshed.id = 12, refreshed.Group = 3;
    // The failure comes first, so bounty 9 must survive it. The single change expected at the end
    // shows that a failure tells listeners nothing.
    for (const int result : {1, 0}) {
        refreshed.result = result;
        Receive(refreshed);
        EXPECT_EQ(bounties.info->id, result == 0 ? 12 : 9);
    }
    EXPECT_EQ(bounties.info->Group, 3);
    EXPECT_EQ(Changes(), std::vector<int>{TongJiEnum::diffRefresh});
}

TEST_F(Daily, OpenedScoreBoxesAreRemembered) {
    // Box 3 is sent twice: boxIds keeps it once, while the record's own list keeps all three
    // entries. That is why the count is 4 after one more box.
    Bounty(1, 0, 0, 0, {3, 4, 3});
    EXPECT_EQ(bounties.boxIds, (std::vector{3, 4}));
    // The request's id is what gets remembered, so it has to be sent before the answer arrives.
    bounties.Send_CS_GetTongJiBox(6);
    events.clear();
    MsgData_sGetTongJiBoxResult answer;
    answer.boxId = 99;
    Receive(answer);
    EXPECT_TRUE(bounties.IsHaveBoxId(6));  // the requested box, whatever the answer says
    EXPECT_EQ(bounties.info->count, 4u);
    EXPECT_EQ(bounties.info->boxList.back()->boxId, 6);
    EXPECT_TRUE(Told(GE_CC_OtherQuestIdChange).empty());
    EXPECT_EQ(Changes(), std::vector{9});
    // A new record replaces the remembered boxes instead of adding to them.
    Bounty(1, 0, 0, 0, {7});  // another day, or another role
    EXPECT_EQ(bounties.boxIds, std::vector{7});
}

TEST_F(Daily, BountiesSendRequestsAndReports) {
    struct Log : IEventLogger {
        std::string lines;
        void Event(const std::string& id, const std::string& label) override { lines += id + "|" + label + "\n"; }
    };
    // The logger list shares ownership, so the test can still read the lines through its own
    // pointer.
    auto log = std::make_shared<Log>();
    EventLoggerMgr::Instance()->loggerList.push_back(log);
    const struct {
        const char* call;
        i16 id;
        sample::Bytes body;
    } kCases[] = {
        {"Send_CS_TongJiRefresh(1, 2)", 3165, Body(1, 2)},   {"Send_CS_AcceptTongJi(9)", 3166, Body(9)},
        {"Send_CS_GetTongJiReward(9, 1)", 3168, Body(9, 1)}, {"Send_CS_GiveUpTongJi(9)", 3169, Body(9)},
        {"Send_CS_GetTongJiBox(2)", 3171, Body(2)},          {"Send_CS_RefreshState()", 3522, {}},
    };
    // The calls go through Lua, which checks the script binding along with the command number and
    // the packed arguments.
    for (const auto& c : kCases) {
        LuaMgr::DoString(std::string("TongJiMgr.Instance:") + c.call);
        const sample::GameRequest request = Next();
        EXPECT_EQ(request.cmd, c.id) << c.call;
        EXPECT_EQ(request.body, c.body) << c.call;
    }
    EXPECT_EQ(log->lines, "");  // nothing is reported while the constant for the daily limit is missing
    // With this row the reports begin. TotalCount is the daily limit plus the bought ones: 5 + 2 =
    // 7.
    Row("GetConsts", 19, "val2 = 5");
    Bounty(0, 1, 2);
    bounties.Send_CS_AcceptTongJi(9);
    MsgData_sGetTongJiReward refused;
    refused.result = 3, refused.id = 9;
    // A refused reward is reported as well, with its result code 3.
    Receive(refused);
    EXPECT_EQ(
        log->lines,
        "TongjiTask|Tongji_Accept : accountId:0;  level:0;  ID:9;  TotalCount:7;   finishCount:1\n"
        "TongjiTask|Tongji_Finish : accountId:0;  level:0;  result:3;  ID:9;  TotalCount:7;   finishCount:1\n");
}

TEST_F(Daily, BountiesIgnoreEventsWithTheWrongRecord) {
    Bounty(1);
    events.clear();
    // The first event carries a record of another type and the second carries none. Handlers must
    // check the record before using it, so neither may change the state or tell listeners.
    Fire(GE_SC_FinishTongJi, std::make_shared<MsgData_sTongJiInfo>());
    Fire(GE_SC_TongJiInfo);
    EXPECT_EQ(bounties.info->state, 1);
    EXPECT_TRUE(Changes().empty());
}

TEST_F(Daily, ARepeatedActivityIsCountedOnce) {
    Row("GetDailyCfg", 5, "ShowInMission = 1, hide = 1, type = 2, iconTypeIdx = 3, index = 40");
    Row("GetDailyCfg", 6, "hide = 1, type = 2, iconTypeIdx = 3");
    // Ids of zero or below are dropped, which leaves 5, 6 and 7. Activity 7 is kept although it
    // has no row, but without a type it can't count in GetActiveNum.
    Activity({{0, 1, 1}, {-3, 1, 1}, {5, 1, 1}, {6, 1, 1}, {7, 1, 1}});
    // A later list is merged by id: 6 is overwritten, while 5 and 7 stay.
    Activity({{6, 2, 2}});
    EXPECT_EQ(daily.list.size(), 3u);
    EXPECT_EQ(daily.GetActivyData(6)->count, 2);
    EXPECT_EQ(daily.GetActiveNum(2, 3), 2);
    EXPECT_EQ(daily.GetActiveNum(2, 4), 0);
    // The quest tracker shows activities with "ShowInMission", even when a later list leaves them out.
    ASSERT_EQ(book.dailyActivyList.size(), 1u);
    const DailyActivyTaskData& mission = *book.dailyActivyList.at(5);
    // The tracker points to the same record as the manager, not to a copy.
    EXPECT_EQ(mission.info, daily.dailyTaskList.at(5));
    EXPECT_EQ(mission.index, 40);
    EXPECT_EQ(mission.type, OtherTaskType::DailyActivyTask);
    Fire(GE_CLEANUP_USER_DATA);
    EXPECT_TRUE(daily.list.empty());
    // The cleanup empties the manager's list. The empty message then makes the tracker rebuild
    // from it, which removes the old mission.
    Activity({});
    EXPECT_TRUE(book.dailyActivyList.empty());
    EXPECT_EQ(daily.GetActiveNum(2, 3), 0);
}

TEST_F(Daily, TowerResetsUpdateTheTowersActivity) {
    // One answer goes out both as an event and as a direct call to FubenMsgMgr, so the tracker and
    // the dungeon state see the same number of resets.
    const auto reset = [](int left, int result = 0) {
        auto answer = std::make_shared<MsgData_sResetHunLingXianYu>();
        answer->resetNum = left;
        answer->result = i8(result);
        Fire(GE_SC_ResetHunlingXianYu, answer);
        FubenMsgMgr::Instance()->OnResetHunLingXianYu(*answer);
    };
    // Activity 93 isn't known yet, so there is nothing to update.
    reset(3);
    EXPECT_TRUE(Told(GE_CC_DailyActivyTaskUpdate).empty());
    Row("GetDailyCfg", 93, "ShowInMission = 1");
    Activity({{93, 1, 1}});
    reset(3);
    EXPECT_EQ(book.dailyActivyList.at(93)->info->count, 3);
    EXPECT_EQ(daily.GetActivyData(93)->count, 3);
    events.clear();
    reset(1);
    EXPECT_EQ(Told(GE_CC_DailyActivyTaskUpdate).size(), 1u);
    // Zero resets count only when the result is 0. This failed answer must leave the entry in
    // place, and the successful one after it removes the entry.
    reset(0, 1);
    EXPECT_TRUE(book.dailyActivyList.contains(93));
    reset(0);
    EXPECT_FALSE(book.dailyActivyList.contains(93));
    Fire(GE_RESLEVEL_END);  // news of another dungeon rebuild the tracker
    EXPECT_FALSE(book.dailyActivyList.contains(93));
    Activity({{93, 1, 1}});
    EXPECT_TRUE(book.dailyActivyList.contains(93)) << "the next day";
}

TEST_F(Daily, ActivitiesCountTheirRemainingEntries) {
    for (const int id : {14, 15, 16, 17, 39, 44, 88, 93, 108, 119, 131, 215, 300})
        Row("GetDailyCfg", id, "openMaxNum = 10");
    const auto left = [&](std::vector<int> ids) {
        std::vector<int> counts;
        for (const int id : ids) counts.push_back(daily.GetLessDailyNum(id));
        return counts;
    };
    const std::vector kAll{14, 15, 16, 17, 39, 44, 88, 93, 108, 119, 131, 215, 300};
    // Before any news, some activities fall back to openMaxNum, such as 10 for 14, 17 and 39,
    // while others show 0.
    EXPECT_EQ(left(kAll), (std::vector{10, 1, 0, 10, 10, 0, 0, 0, 0, 0, 0, 0, 0}));

    Bounty(0, 4, 1);
    MsgData_sWaterDungeonInfo water;
    water.time = 3, water.buyCount = 1;
    Receive(water);
    MsgData_sDominateRouteData route;
    route.enterNum = 6;
    Receive(route);
    MsgData_sResSimpleSecrectDuplInfo secret;
    secret.counts = 2, secret.tili = 50;
    Receive(secret);
    MsgData_sLingShouMuDiInfo tower;
    tower.resetNum = 4;
    Receive(tower);
    Row("GetDailyTask", 5, "");
    Row("GetAgainstTask", 6, "");
    for (const int id : {5, 6}) {
        MsgData_sQueryAdd quest;
        quest.id = u32(id);
        // The upper 16 bits hold 3 for quest 5 and 4 for quest 6. The 7 fills the lower bits,
        // which would spoil the counts if they weren't split off.
        quest.flag = (id - 2) << 16 | 7;
        Receive(quest);
    }
    // Some values come straight from the messages: 93 shows the tower's 4 resets and 215 the 50 of
    // tili. Activities 15, 16, 17, 131 and 300 are untouched by them.
    EXPECT_EQ(left(kAll), (std::vector{7, 1, 0, 10, 8, 6, 2, 4, 8, 7, 0, 50, 0}));

    MsgData_sResMeArenaInfo arena;
    arena.ChallengeTimes = 12;
    // The tries left are 15 - 12 = 3. A maximum of 0 falls back to openMaxNum, giving 10 - 12 =
    // -2, which isn't raised to zero.
    for (const auto& [most, tries] : {std::pair(15, 3), {0, -2}}) {  // 15: five tries were bought
        arena.MaxChallengeTimes = most;
        Receive(arena);
        EXPECT_EQ(left({17}), std::vector{tries});
    }
}

TEST_F(Daily, ExperienceIsShownAsAShareOfTheLevel) {
    EXPECT_EQ(daily.GetLevelUpValue(5), "0.00");  // the level has no row
    Row("GetLevelUpInfoCfg", 0, "exp = 200");
    EXPECT_EQ(daily.GetLevelUpValue(0), "0.00");
    EXPECT_EQ(daily.GetLevelUpValue(-5), "0.00");
    // The value is a fraction of the level's exp, not a percentage, and may exceed one level: 300
    // / 200 = 1.50.
    EXPECT_EQ(daily.GetLevelUpValue(300), "1.50");
    // 25 / 200 is exactly 0.125, and the half must round up. Formatting that rounds halves to even
    // would give 0.12.
    EXPECT_EQ(daily.GetLevelUpValue(25), "0.13");
}

}  // namespace
