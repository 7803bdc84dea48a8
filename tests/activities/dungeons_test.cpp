/*
 * Exercises the dungeon managers from the outside: simulated server messages go in through
 * Receive, game events through Fire and script calls through Lua, and the results are read from
 * the managers' fields, the events they raise and the requests they send. The managers are shared
 * instances whose state carries over from one step of a test to the next, so the order of messages
 * within a test matters. Step drives the countdown component, while Wait shifts the wall clock
 * that remaining times are measured against. Stages adds shorthand for the messages of a stage
 * list, a fight and its end.
 */
#include "messages/dungeons.h"
#include "activities.h"
#include "activities/dungeons/boss_fuben_data_mgr.h"
#include "activities/dungeons/exp_fuben_data_mgr.h"
#include "activities/dungeons/fuben_msg_mgr.h"
#include "activities/dungeons/fuben_time_down.h"
#include "activities/dungeons/level_fuben_data_mgr.h"
#include "activities/dungeons/res_level_data.h"
#include "activities/dungeons/secret_dupl_data_mgr.h"
#include "activities/dungeons/treasure_fuben_data_mgr.h"
#include "activities/quests/task_mgr.h"
#include "core/game_event.h"
#include "core/ui_util.h"
#include "features/growth/function_data.h"
#include "messages/quests.h"
#include "messages/resource_dungeons.h"
#include "messages/scene.h"
#include "messages/secret_dungeons.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "navigation/maps/map_mgr.h"
#include "world/preload_pool.h"

using kit::Body;

namespace {

struct Dungeons : Activities {
    FubenMsgMgr& flows = *FubenMsgMgr::Instance();
    // The wall clock counts ticks of 100 nanoseconds, 10,000,000 to a second, so Wait(10.9) adds
    // 109,000,000 of them. A negative value sets the clock back. No frame runs here, so only
    // values computed from the current time change.
    void Wait(double seconds) { wallTicks += i64(seconds * 10'000'000); }
    void SetLevel(int level) { PlayerData::Instance()->BaseAttr.SetLevel(level); }
    // Tests that let a countdown run call this before their first Step.
    void RunClock() { engine::Clock::SetScale(1); }
    // Collects the first integer of each recorded event of this kind, in the order of recording,
    // so that a whole countdown can be compared at once. Tests call events.clear() first when
    // earlier numbers must not be counted.
    std::vector<int> Numbers(GameEvent ge) {
        std::vector<int> numbers;
        for (const EventParameter& p : Told(ge)) numbers.push_back(p.intParameter);
        return numbers;
    }
};

// ---- entering and leaving

TEST_F(Dungeons, CountDownOnlyOnce) {
    RunClock();
    // This flag lets a countdown begin. It isn't set again for the second timer below, which has
    // to stay silent.
    FubenMsgMgr::bLoadFirstUI = true;
    auto* countdown = engine::NewObject("timer")->Add<FubenTimeDown>();
    Step(5.5, 0.1);
    EXPECT_EQ(Numbers(GE_CC_DungeonStartTimeDown), (std::vector{3, 2, 1, 0}));
    // Over the same steps this event is raised six times against four numbers of the countdown, so
    // the two must not be tied to each other.
    EXPECT_EQ(Told(GE_CC_HunLingXianYuTimeSecondUpdate).size(), 6u);
    EXPECT_EQ(FubenTimeDown::instance, countdown);
    // This countdown has already told its 0, so deactivating the timer now must not start
    // auto-fight.
    countdown->object()->SetActive(false);
    EXPECT_FALSE(CoreEntry::gAutoAIMgr()->AutoFight());

    // A second timer in the same dungeon doesn't count down. Its countdown never reaches the end, so it starts
    // auto-fight when it is deactivated.
    events.clear();
    auto* second = engine::NewObject("timer")->Add<FubenTimeDown>();
    Step(1.5, 0.1);
    EXPECT_TRUE(Told(GE_CC_DungeonStartTimeDown).empty());
    // The static instance follows the newest timer, even one that doesn't count.
    EXPECT_EQ(FubenTimeDown::instance, second);
    second->object()->SetActive(false);
    EXPECT_TRUE(CoreEntry::gAutoAIMgr()->AutoFight());
}

TEST_F(Dungeons, StartAutoFightWhenTheCountdownIsCutShort) {
    RunClock();
    FubenMsgMgr::bLoadFirstUI = true;
    auto* countdown = engine::NewObject("timer")->Add<FubenTimeDown>();
    // The listener deactivates the timer from within the timer's own event, at number 1, so the
    // component has to cope with being switched off while it is still telling its listeners.
    // delTime must already hold the number that is being told.
    CoreEntry::gEventMgr()->AddListener(GE_CC_DungeonStartTimeDown, [=](GameEvent, EventArg p) {
        EXPECT_EQ(countdown->delTime, p->intParameter);
        if (p->intParameter == 1) countdown->object()->SetActive(false);
    });
    Step(3, 0.1);
    EXPECT_TRUE(CoreEntry::gAutoAIMgr()->AutoFight());
}

TEST_F(Dungeons, CountDownAgainWhenTheNextOneUsesTheSameScene) {
    RunClock();
    FubenMsgMgr::bLoadFirstUI = true;
    auto* countdown = engine::NewObject("timer")->Add<FubenTimeDown>();
    Step(5, 0.1);
    countdown->bStart = true;  // by the scripts
    events.clear();

    // This is the order in which the next dungeon arrives: loading begins, the flag is set, then
    // the enter event follows. The timer object is the old one, with bStart still true from the
    // last dungeon.
    MapMgr::Instance()->IsLoading = true;
    FubenMsgMgr::bLoadFirstUI = true;
    Fire(GE_FuBen_enter);
    Step(0.5, 0.1);
    // A monster is held back only while bStart is false, so finding it in the list proves that the
    // enter event has reset the old timer.
    flows.AddMonster(std::make_shared<MsgData_sSceneObjectEnterMonster>());
    EXPECT_EQ(flows.monsterList.size(), 1u);
    EXPECT_TRUE(Numbers(GE_CC_DungeonStartTimeDown).empty());
    // The countdown has to wait for the first panel and for the end of loading. Only after both
    // does it run again, from 3 down to 0.
    Fire(GE_FRIST_UI_LOADED);
    MapMgr::Instance()->IsLoading = false;
    Step(5, 0.1);
    EXPECT_EQ(Numbers(GE_CC_DungeonStartTimeDown), (std::vector{3, 2, 1, 0}));
}

TEST_F(Dungeons, StartNoAutoFightWhenThePlayerLeavesDuringTheCountdown) {
    RunClock();
    FubenMsgMgr::bLoadFirstUI = true;
    auto* countdown = engine::NewObject("timer")->Add<FubenTimeDown>();
    Step(0.5, 0.1);
    // Loading is what tells leaving apart from a countdown that was cut short. Without it,
    // removing a timer before its end would start auto-fight, as in the tests above.
    MapMgr::Instance()->IsLoading = true;
    engine::Destroy(countdown->object());
    // The check comes a step later, so that whatever the destruction sets off has already
    // happened.
    Step();
    EXPECT_FALSE(CoreEntry::gAutoAIMgr()->AutoFight());
}

TEST_F(Dungeons, EndTheirCountdownAtLogout) {
    RunClock();
    FubenMsgMgr::bLoadFirstUI = true;
    auto* countdown = engine::NewObject("timer")->Add<FubenTimeDown>();
    Step(0.5, 0.1);
    FubenMsgMgr::bLoadFirstUI = true;  // as when the next dungeon has loaded: its countdown would start
    // IsLoading isn't set in this test, so the cleanup alone has to end the countdown. Otherwise
    // destroying the unfinished timer would start auto-fight.
    Fire(GE_CLEANUP_USER_DATA);
    EXPECT_FALSE(FubenMsgMgr::bLoadFirstUI);
    engine::Destroy(countdown->object());
    Step();
    EXPECT_FALSE(CoreEntry::gAutoAIMgr()->AutoFight());  // the next role must not start to fight
}

TEST_F(Dungeons, HoldMonstersBackUntilTheStart) {
    const auto monster = [](i64 id) {
        auto record = std::make_shared<MsgData_sSceneObjectEnterMonster>();
        record->Guid = id;
        return record;
    };
    const auto first = monster(1);
    // Monsters are told apart by Guid and not by record: the same record twice and a new record
    // with Guid 1 still make one entry, and Guid 2 makes the second.
    flows.AddMonster(first);
    flows.AddMonster(first);
    flows.AddMonster(monster(1));  // the server sends it again
    flows.AddMonster(monster(2));
    EXPECT_EQ(flows.monsterList.size(), 2u);
    flows.RemoveMonster(1);  // it has left the scene
    EXPECT_EQ(flows.monsterList.at(0)->Guid, 2);
    // Once the timer has started, a new monster is no longer held back, so the list stays at the
    // one entry left over.
    engine::NewObject("timer")->Add<FubenTimeDown>()->bStart = true;
    flows.AddMonster(monster(3));
    EXPECT_EQ(flows.monsterList.size(), 1u);
    // Each of these events must empty the list by itself, which is why it is filled again before
    // every one.
    for (const GameEvent ge : {GE_BEGIN_LOADSCENE, GE_OBJ_CLEAR, GE_CLEANUP_USER_DATA}) {
        flows.monsterList = {first};
        Fire(ge);
        EXPECT_TRUE(flows.monsterList.empty());
    }
}

TEST_F(Dungeons, TellPanelsWhenThePlayerEntered) {
    MsgData_sEnterDungeonResult entered;
    for (const int result : {0, 1}) {
        entered.result = result;
        // Only result 0 sets the entry time. If the first round runs at time T, the second begins
        // at T + 10 with a refusal, so EnterTime is still T, which is then first - 10.
        const i64 first = UiUtil::GetNowTimeStamp();
        Receive(entered);
        Wait(10);
        EXPECT_EQ(Eval<i64>("FubenMsgMgr.Instance.EnterTime"), result == 0 ? first : first - 10);
    }
}

TEST_F(Dungeons, StopAutoFightWhenAQuestDungeonEnds) {
    // The first argument is kept here as curFbId. The request itself carries only the second, as
    // the table in SendRequests shows.
    flows.Send_CS_EnterDungeonQuest(31, 2);
    EXPECT_EQ(flows.curFbId, 31);
    TaskMgr& book = *TaskMgr::Instance();
    // State 2 means that the dungeon goes on, while 0 and 1 both end it. The running state comes
    // first, to show that an update alone changes nothing but questRsp.
    for (const int state : {2, 0, 1}) {
        MsgData_sDungeonQuestStateUpdate update;
        update.state = u8(state);
        // These three values are put back in every round, so that a change made by the previous
        // state can't pass for one made by this state.
        CoreEntry::gAutoAIMgr()->SetAutoFight(true);
        book.RunTaskType = 0;
        flows.resultDateTime = 0;
        Receive(update);
        const bool goesOn = state > 1;
        EXPECT_EQ(flows.questRsp->state, state);
        EXPECT_EQ(CoreEntry::gAutoAIMgr()->AutoFight(), goesOn);
        EXPECT_EQ(book.RunTaskType, goesOn ? 0 : 1);
        EXPECT_EQ(flows.resultDateTime, goesOn ? 0 : UiUtil::GetNowTimeStamp());
    }
    EXPECT_EQ(Told(GE_CC_DungeonQuestUpdate).size(), 3u);
    // Entering another quest dungeon drops the last answer, so a panel can't show the state of
    // dungeon 31 for dungeon 32.
    flows.Send_CS_EnterDungeonQuest(32, 2);
    EXPECT_FALSE(flows.questRsp);
}

TEST_F(Dungeons, ReportTowerFightsToTheAnalytics) {
    const auto log = Listen();
    // Without the tower's data there is no ranking, and asking for it gives null.
    EXPECT_FALSE(flows.GetFabaoTopInfo(1));
    Receive(MsgData_sChallLingShouMuDiResult());  // before the tower's data has arrived
    MsgData_sChallLingShouMuDi refused;
    // A result other than 0 is a refusal. It leaves FirstEnter and FbType as they were and adds no
    // Start line to the log.
    refused.result = 1;
    Receive(refused);
    EXPECT_TRUE(flows.FirstEnter);
    EXPECT_EQ(flows.FbType, 0);

    MsgData_sLingShouMuDiInfo info;
    // mymaxlayer supplies the MaxLayer:8 of the later log lines. The End line was written before
    // this data came and so shows 0.
    info.mymaxlayer = 8, info.finishLayer = 7, info.resetNum = 1;
    Receive(info);
    flows.fabaoInfo->topList[0]->maxLayer = 70;
    EXPECT_EQ(flows.GetFabaoTopInfo(1)->maxLayer, 70);
    Receive(MsgData_sHunLingXianYuInfo());
    EXPECT_TRUE(flows.rideInfo);
    EXPECT_EQ(Told(GE_CC_LingShouMuDiInfo).size() + Told(GE_CC_HunlingXianYuInfo).size(), 2u);
    MsgData_sChallLingShouMuDi entered;
    entered.mLayer = 9;
    Receive(entered);
    // Result 1 leaves resetNum at 1, and result 0 brings it to 0. Both answers write a Reset line,
    // so the log below has two.
    MsgData_sResetLingShouMuDi reset;
    reset.result = 1;
    Receive(reset);
    EXPECT_EQ(flows.fabaoInfo->resetNum, 1);
    reset.result = 0;
    Receive(reset);
    EXPECT_EQ(flows.fabaoInfo->resetNum, 0);
    Receive(MsgData_sCanLingShouMuDiResult());
    EXPECT_EQ(flows.FbType, FubenMsgMgr::LingShouMuDi);
    EXPECT_EQ(flows.m_EnterTime, UiUtil::GetNowTimeStamp());
    // Ranks count from 1, so rank 1 is topList[0]. Ranks 1 to 3 exist, and 0 and 4 lie just
    // outside and give null.
    EXPECT_TRUE(flows.GetFabaoTopInfo(3));
    EXPECT_FALSE(flows.GetFabaoTopInfo(4));
    EXPECT_FALSE(flows.GetFabaoTopInfo(0));
    // The whole log is compared, so an extra line, a missing line or another order fails the test.
    EXPECT_EQ(log->lines,
              "FabaoShilian_End : accountId:0;  level:0;  MaxLayer:0;  CurLayer:0\n"
              "FabaoShilian_Start : accountId:0;  level:0;  MaxLayer:8;  CurLayer:9\n"
              "FabaoShilian_Reset : accountId:0;  level:0;  MaxLayer:8\n"
              "FabaoShilian_Reset : accountId:0;  level:0;  MaxLayer:8\n"
              "FabaoShilian_Swap : accountId:0;  level:0;  MaxLayer:8;  SwapLayer:0\n");

    Receive(MsgData_sChallHunLingXianYu());
    EXPECT_EQ(flows.FbType, FubenMsgMgr::HunLingXianYu);
    // Scripts can pass the server's answer to a reset, in an event parameter that they create.
    events.clear();
    const auto parameter = EventParameter::Get(std::make_shared<MsgData_sResetLingShouMuDi>());
    // The handler is called directly with a parameter that belongs to the caller. It must leave
    // the message in place and pass the very same one on with its own event, because the script
    // may still read it.
    flows.OnResetLingShouMuDi(parameter.get());
    EXPECT_TRUE(parameter->msgParameter);
    EXPECT_EQ(Told(GE_CC_DailyActivy).at(0).msgParameter, parameter->msgParameter);
}

TEST_F(Dungeons, KeepOnlyTheGroupsOfTheLatestUpdate) {
    // Each update replaces the whole group list: group 4 is gone once the update with group 5 has
    // arrived, even though that update doesn't mention it.
    for (const int group : {4, 5}) {
        MsgData_sDungeonGroupUpdate update;
        update.listCount = 1;
        update.groupList.push_back(std::make_shared<MsgData_sDungeonGroupList>());
        update.groupList[0]->group = group;
        Receive(update);
    }
    EXPECT_FALSE(flows.GetGroupInfo(4));
    EXPECT_TRUE(flows.GetGroupInfo(5));
}

TEST_F(Dungeons, SendRequests) {
    // Each row pairs a script call with the command number and the exact body it must produce. An
    // empty body means that nothing but the command is sent.
    const struct {
        const char* call;
        i16 id;
        sample::Bytes body;
    } kCases[] = {
        {"FubenMsgMgr.Instance:Send_CS_DungeonGroup()", 3137, {}},
        {"FubenMsgMgr.Instance:Send_CS_LingShouMuDiInfo()", 3421, {}},
        {"FubenMsgMgr.Instance:Send_CS_ResetLingShouMuDi()", 3422, {}},
        {"FubenMsgMgr.Instance:Send_CS_ChallLingShouMuDi(7)", 3423, Body(7)},
        {"FubenMsgMgr.Instance:Send_CS_ScanLingShouMuDi()", 3424, {}},
        {"FubenMsgMgr.Instance:Send_CS_LingShouMuDiQuit()", 3432, {}},
        {"FubenMsgMgr.Instance:Send_CS_HunLingXianYuInfo()", 3743, {}},
        {"FubenMsgMgr.Instance:Send_CS_ResetHunLingXianYu()", 3744, {}},
        {"FubenMsgMgr.Instance:Send_CS_ChallHunLingXianYu(8)", 3745, Body(8)},
        {"FubenMsgMgr.Instance:Send_CS_ScanHunLingXianYu()", 3747, {}},
        {"FubenMsgMgr.Instance:Send_CS_HunLingXianYuQuit()", 3748, {}},
        {"FubenMsgMgr.Instance:Send_CS_HunLingXianYuGetAward()", 3749, {}},
        {"FubenMsgMgr.Instance:Send_CS_EnterDungeonQuest(1, 2)", 4933, Body(2)},
        {"FubenMsgMgr.Instance:Send_CS_QuitDungeonQuest()", 4934, {}},
        {"PlayerData.Instance.ResLevelData:SendInitRequest()", 3759, {}},
        {"PlayerData.Instance.ResLevelData:SendFightRequest(10001)", 3760, Body(10001)},
        {"PlayerData.Instance.ResLevelData:SendQuitRequest()", 3762, {}},
        {"PlayerData.Instance.ResLevelData:SendSweepRequest(10001, 3)", 3764, Body(10001, 3)},
        {"PlayerData.Instance.ResLevelData:SendBuyNumberRequest(2)", 3765, Body(2)},
        {"SecretDuplDataMgr.Instance:SendInitDataInfo()", 3627, {}},
    };
    for (const auto& c : kCases) {
        // The calls go through Lua, so this also checks that scripts can reach the methods under
        // these names and with these arguments.
        LuaMgr::DoString(c.call);
        const sample::GameRequest request = Next();
        EXPECT_EQ(request.cmd, c.id) << c.call;
        EXPECT_EQ(request.body, c.body) << c.call;
    }
    // The 7 comes from Send_CS_ChallLingShouMuDi(7). The later Send_CS_ChallHunLingXianYu(8) must
    // not overwrite it.
    EXPECT_EQ(CoreEntry::gMonsterPoolMgr()->EnterID, 7);
    // The last row of the table has already sent this request, so the repeated call has to stay
    // silent until a logout allows it again.
    LuaMgr::DoString("SecretDuplDataMgr.Instance:SendInitDataInfo()");  // only once for each role
    EXPECT_TRUE(NothingWasSent());
    Fire(GE_CLEANUP_USER_DATA);
    LuaMgr::DoString("SecretDuplDataMgr.Instance:SendInitDataInfo()");
    EXPECT_EQ(Next().cmd, 3627);
}

// ---- stages

struct Stages : Dungeons {
    ResLevelData& stages = PlayerData::Instance()->ResLevelData();
    // Sends a complete stage list. The counts are copied as text to the start of a fixed array
    // without a length check, so they must fit into it. One veil with reward state 1 is always
    // included.
    void Init(const std::string& counts, std::vector<std::array<int, 3>> list = {}) {  // id, rating, finish time
        MsgData_sZhiYuanFbData data;
        std::ranges::copy(counts, data.EnterNumList.begin());
        for (const auto& [id, rating, finished] : list) {
            auto stage = std::make_shared<MsgData_sStagevo>();
            stage->ID = id, stage->Evaluate = rating, stage->FinishTime = finished;
            data.StageList.push_back(std::move(stage));
        }
        data.StageListCount = u32(list.size());
        data.VeilList[0] = std::make_shared<MsgData_sVeilvo>();
        data.VeilList[0]->RewardState = 1;
        Receive(data);
    }
    // Answers a request to fight. Result 1 starts the fight and 0 refuses it.
    void Fight(int id, int result = 1) {
        MsgData_sBackZhiYuanFbChallenge answer;
        answer.ID = id, answer.Result = result;
        Receive(answer);
    }
    // The end message names no stage. The manager has to take it from the fight that is running,
    // so Fight must come first. First is set to 5 so that it can be recognised in the event.
    void End(int rating, int result = 1) {
        MsgData_sBackZhiYuanFbEnd end;
        end.Level = rating, end.Result = result, end.First = 5;
        Receive(end);
    }
};

TEST_F(Stages, CountEntriesByChapter) {
    // The second list replaces the first, so the third chapter from "1,2,3" must be gone
    // afterwards.
    Init("1,2,3");
    // Each number packs two counts, entries plus 16 times purchases: 17 is 1 entry and 1 purchase,
    // 35 is 3 entries and 2 purchases. The part that isn't a number is skipped without using up a
    // chapter, so 35 belongs to chapter 2.
    Init("17, x,35");
    EXPECT_EQ(stages.GetChapterNumber(1), 1);
    EXPECT_EQ(stages.GetChapterBuyNumber(1), 1);
    EXPECT_EQ(stages.GetChapterNumber(2), 3);
    EXPECT_EQ(stages.GetChapterBuyNumber(2), 2);
    EXPECT_EQ(stages.GetChapterNumber(3) + stages.GetChapterBuyNumber(3), 0);
    EXPECT_EQ(stages.GetAllNum(), 1);
    // The chapter is the stage's id divided by 10000: 20005 belongs to chapter 2, which goes from
    // 3 to 6 entries. The other ids lead to chapters 0 and 3, which don't exist here, and must be
    // ignored.
    for (const int id : {20005, 9999, 30001, -5}) {
        MsgData_sBackZhiYuanFbWipe sweep;
        sweep.ID = id, sweep.Num = 3;
        Receive(sweep);
    }
    EXPECT_EQ(stages.GetChapterNumber(2), 6);
    EXPECT_EQ(stages.GetAllNum(), 4);

    // AddChapterBuyNumber takes a chapter, but SubChapterNumber takes a stage id, from which 10001
    // gives chapter 1.
    LuaMgr::DoString(R"(
        local stages = PlayerData.Instance.ResLevelData
        stages:AddChapterBuyNumber(2, 2)
        stages:AddChapterBuyNumber(3, 2)  -- there is no such chapter
        stages:SubChapterNumber(10001, 1))");
    EXPECT_EQ(stages.GetChapterBuyNumber(2), 4);
    // The total follows entries and not purchases: 1 + 3 swept entries made 4, and taking one away
    // leaves 3.
    EXPECT_EQ(stages.GetAllNum(), 3);
}

TEST_F(Stages, AreRatedAfterTheFight) {
    Init("0");
    End(3);  // no fight is running
    EXPECT_TRUE(Told(GE_RESLEVEL_END).empty());
    const auto log = Listen();
    Fight(10001, 0);
    EXPECT_EQ(log->lines, "");  // refused
    Fight(10001);
    EXPECT_EQ(stages.mCurID, 10001);
    EXPECT_EQ(stages.m_EnterTime, UiUtil::GetNowTimeStamp());
    CoreEntry::gAutoAIMgr()->SetAutoFight(true);
    End(3);
    EXPECT_EQ(log->lines,
              "begin ZiyuanDungeon\nZiyuanDungeon_Challage:  accountId:0;  level:0;   ChallageID:10001\n"
              "over ZiyuanDungeon\n");
    // The list was empty, so the record of stage 10001 was created by the result of the fight.
    EXPECT_EQ(stages.GetStageInfo(10001)->ID, 10001);
    EXPECT_EQ(stages.GetStageInfo(10001)->Evaluate, 3);
    EXPECT_EQ(stages.GetChapterNumber(1), 1);
    // The fight is over, so a second end message would be ignored like the one at the start.
    EXPECT_EQ(stages.mCurID, 0);
    EXPECT_EQ(Told(GE_CC_DailyActivyTaskUpdate).size(), 1u);
    EXPECT_FALSE(CoreEntry::gAutoAIMgr()->AutoFight());
    const EventParameter told = Told(GE_RESLEVEL_END).at(0);
    // The event carries the result, the stage's id and the First value from the end message. The
    // id has to be read before mCurID is cleared.
    EXPECT_EQ(std::tuple(told.intParameter, told.intParameter1, told.intParameter2), std::tuple(1, 10001, 5));
    // A lost fight keeps an earlier rating.
    for (const int id : {10001, 10002}) {
        Fight(id);
        End(0, 0);
    }
    EXPECT_EQ(stages.GetStageInfo(10001)->Evaluate, 3);
    EXPECT_EQ(stages.GetStageInfo(10002)->Evaluate, 0);
    ExpectErrors(0);
    // A logout empties ratings and counts: a stage then gives null, and a chapter gives 0.
    Fire(GE_CLEANUP_USER_DATA);
    EXPECT_FALSE(stages.GetStageInfo(10001));
    EXPECT_EQ(stages.GetChapterNumber(1), 0);
}

TEST_F(Stages, TellPanelsOfEachChange) {
    EXPECT_FALSE(Eval<bool>("PlayerData.Instance.ResLevelData.IsInit"));
    Init("0", {{10001, 3, 0}});
    EXPECT_TRUE(Eval<bool>("PlayerData.Instance.ResLevelData.IsInit"));
    EXPECT_EQ(Told(GE_RESLEVEL_INIT).size(), 1u);
    EXPECT_EQ(stages.mVeilList.at(0)->RewardState, 1);
    // This flag asks for the panel to be opened with the next list. It has to be cleared at once,
    // or each later list would open the panel again.
    stages.mInitShowUI = true;
    Init("0", {{10001, 3, 0}});
    EXPECT_FALSE(stages.mInitShowUI);
    EXPECT_TRUE(TriedToOpen("UIResLevel", log));
    Fight(10001, 2);
    EXPECT_TRUE(stages.FirstTime);
    const EventParameter fight = Told(GE_RESLEVEL_FIGHT).at(0);
    EXPECT_EQ(std::tuple(fight.intParameter, fight.intParameter1), std::tuple(2, 10001));
    // Stage 10001 is in the list and keeps its rating of 3, since an update carries none. Stage
    // 10002 is unknown, so a record is created for it with rating 0.
    for (const int id : {10001, 10002}) {
        MsgData_sZhiYuanFbUpDate update;
        update.ID = id, update.Num = 2, update.FinishTime = 70;
        Receive(update);
        const MsgData_sStagevo& stage = *stages.GetStageInfo(id);
        EXPECT_EQ(std::tuple(stage.ID, stage.Num, stage.FinishTime, stage.Evaluate),
                  std::tuple(id, 2, 70, id == 10001 ? 3 : 0));
    }
    EXPECT_EQ(Numbers(GE_RESLEVEL_REFRESH), (std::vector{10001, 10002}));

    // The answers to a sweep and to its end share these fields, so one generic lambda checks that
    // both events carry result, id and number in the same order.
    const auto sweep = [&](auto answer, GameEvent ge) {
        answer.Result = 1, answer.ID = 10001, answer.Num = 3;
        Receive(answer);
        const EventParameter swept = Told(ge).at(0);
        EXPECT_EQ(std::tuple(swept.intParameter, swept.intParameter1, swept.intParameter2),
                  std::tuple(1, 10001, 3));
    };
    sweep(MsgData_sBackZhiYuanFbWipe(), GE_RESLEVEL_SWEEP);
    EXPECT_EQ(stages.GetChapterNumber(1), 0);  // refused: no entry was used
    sweep(MsgData_sBackZhiYuanFbMopupEnd(), GE_RESLEVEL_SWEEP_END);
    // A purchase names a chapter in CID and not a stage, and the event passes that on as its
    // second integer.
    MsgData_sBackZhiYuanFbVigor bought;
    bought.Result = 1, bought.CID = 2;
    Receive(bought);
    const EventParameter entry = Told(GE_RESLEVEL_BUY_NUMBER).at(0);
    EXPECT_EQ(std::tuple(entry.intParameter, entry.intParameter1), std::tuple(1, 2));
}

TEST_F(Stages, CountTheEntriesOfToday) {
    // The daliyNum values of the first six stages are different powers of two, so a sum shows
    // exactly which stages were counted.
    LuaMgr::DoString(R"(
        t_zhiyuanfbbox = {[1] = {level = 5, funcId = 0, funcID = 0}, [2] = {level = 50, funcID = 0},
                          [3] = {level = 5, funcID = 77},  -- the player doesn't have function 77 yet
                          [4] = {level = 5, funcID = 0}, [5] = {level = 5}}
        t_zhiyuanfb = {[10001] = {cond = 5, recom_power = 10, daliyNum = 1, samelevel = 1, stage = 3},
                       [10002] = {cond = 8, recom_power = 10, daliyNum = 2, samelevel = 2, stage = 2, open_cond = '10001#x'},
                       [10003] = {cond = 9, recom_power = 99, daliyNum = 4, samelevel = 3, stage = 1, open_cond = '10002'},
                       [20001] = {cond = 10, recom_power = 20, daliyNum = 8},
                       [20002] = {cond = 5, recom_power = 21, daliyNum = 16},
                       [30001] = {cond = 5, recom_power = 10, daliyNum = 32},
                       [40001] = {cond = 10, recom_power = 10, daliyNum = 0},
                       [40002] = {cond = 11, recom_power = 10, daliyNum = 0},
                       [50001] = {cond = 5, stage = 2}, [50002] = {cond = 6, stage = 1, open_cond = '10002'}})");
    // Level 10 and power 20 are the limits that the cond and recom_power values above are chosen
    // around, some equal to them and some just one higher.
    SetLevel(10);
    PlayerData::Instance()->BaseAttr.SetPower(20);
    ExpectErrors(1);  // "x" isn't a stage
    const int now = int(UiUtil::GetNowTimeStamp()), kDay = 86400;
    // Stage 10001 doesn't count: it is a lower stage that was finished on another day. Stage 20001 counts,
    // although the player's level is too low for its chapter.
    Init("0",
         {{10001, 3, now - 2 * kDay}, {10002, 0, 0}, {10003, 0, 0}, {20001, 0, 0}, {20002, 0, 0}, {30001, 0, 0}});
    // Stages 10002 and 20001 count. 10003 and 20002 need more power than 20, and the chapter of
    // 30001 needs a function that the player lacks.
    EXPECT_EQ(stages.GetCfgAllNum(), 2 + 8);
    // Stage 10001 is won, which opens 10002 with level 8. Stage 10003 stays closed, because 10002
    // isn't won.
    EXPECT_EQ(stages.GetCurStageLv(1), 8);
    // Chapter 2 requires level 50 and chapter 3 the missing function, so both give 0.
    EXPECT_EQ(stages.GetCurStageLv(2), 0);
    EXPECT_EQ(stages.GetCurStageLv(3), 0);
    // Of the levels 10 and 11 in chapter 4, only the first is within reach of a player at level
    // 10.
    EXPECT_EQ(stages.GetCurStageLv(4), 10);
    // In chapter 5 the order of stages runs against the ids: 50002 has stage 1 and depends on
    // 10002, which isn't won. The chapter gives 0 even though 50001 asks only for level 5.
    EXPECT_EQ(stages.GetCurStageLv(5), 0) << "its first stage isn't open";
    // Conditions are separated by '#'. The unreadable part of '10001#x' is reported and dropped,
    // and the valid one is kept.
    EXPECT_EQ(stages.GetOpenCond(10002), std::vector{10001});
    LuaMgr::DoString(R"(
        local stages = PlayerData.Instance.ResLevelData
        assert(stages:GetMainConfig(10002).cond == 8 and not stages:GetMainConfig(9))
        assert(stages:GetChapterConfig(2).level == 50 and not stages:GetChapterConfig(9)))");
    EXPECT_TRUE(stages.MainRedMark());
    // Finished today, stage 10001 counts again with its 1. Without a win it no longer opens 10002,
    // so that stage's 2 is missing and the chapter's level falls back to 5.
    Init("0", {{10001, 0, now}, {10002, 0, 0}});  // finished today, but not won
    EXPECT_EQ(stages.GetCfgAllNum(), 1);
    EXPECT_EQ(stages.GetCurStageLv(1), 5);
    SetLevel(4);
    EXPECT_EQ(stages.GetCfgAllNum(), 0);

    LuaMgr::DoString("t_zhiyuanfb = {[10001] = {cond = 4, daliyNum = 3}}");  // an update, before the next login
    // Registering again has to read the changed table. Level 4 now meets the new cond of 4, so the
    // new daliyNum of 3 counts.
    stages.RegisterNetMsg();
    EXPECT_EQ(stages.GetCfgAllNum(), 3);
}

TEST_F(Dungeons, CountEntriesOfTheDominateRoute) {
    LevelFuBenDataMgr& route = *LevelFuBenDataMgr::Instance();
    const auto list = [&](int id) {
        MsgData_sDominateRouteData data;
        data.enterNum = 9;
        data.count = 1;
        data.items.push_back(std::make_shared<MsgData_sStagevo>());
        data.items[0]->ID = id;
        data.items[0]->Num = 2;
        // A value above 32 bits shows that the time isn't cut short on its way into the record.
        data.items[0]->TimeNum = 1ll << 40;
        Receive(data);
    };
    list(5);
    EXPECT_EQ(route.enterNum, 9);
    EXPECT_EQ(route.mStage.at(5)->TimeNum, 1ll << 40);
    MsgData_sDominateRouteUpDate update;
    update.id = 6, update.num = 3, update.state = 1, update.time = 70, update.rewardType = 2;
    Receive(update);
    // After an update the total is the sum over the stages, 2 for stage 5 and 3 for stage 6, and
    // no longer the 9 that the list had sent.
    EXPECT_EQ(route.enterNum, 5);
    const auto& stage = *route.mStage.at(6);
    EXPECT_EQ(std::tuple(stage.State, stage.TimeNum, stage.RewardType), std::tuple(1, 70, 2));
    MsgData_sBackDominateRouteChallenge challenge;
    challenge.id = 7, challenge.result = -1;
    Receive(challenge);
    MsgData_sBackDominateRouteEnd end;
    // The end message has no id, so its level goes to stage 7 from the challenge. Level 0 keeps
    // the earlier rating of 4, while level 1 replaces it, although it is lower.
    for (const auto& [level, rating] : {std::pair(4, 4), {0, 4}, {1, 1}}) {
        end.level = level;
        Receive(end);
        EXPECT_EQ(std::pair(route.GetStagevo(7)->ID, route.GetStagevo(7)->Evaluate), std::pair(7, rating));
    }
    Fire(GE_CLEANUP_USER_DATA);
    // A logout keeps these stages. It is the next list that replaces them, as the last check
    // shows.
    EXPECT_EQ(route.mStage.size(), 3u);
    Receive(update);  // a change may come before the list
    EXPECT_EQ(route.enterNum, 5);
    list(8);
    EXPECT_EQ(route.mStage.size(), 1u);
}

// ---- data about single dungeons

TEST_F(Dungeons, CountDropsOfPersonalBosses) {
    BossFuBenDataMgr& bosses = *BossFuBenDataMgr::Instance();
    const auto list = [&](int id) {
        MsgData_sPersonalBossList data;
        data.count = 1;
        data.items.push_back(std::make_shared<MsgData_sPersonalBossVO>());
        data.items[0]->id = id;
        data.items[0]->remainTime = 30;
        Receive(data);
    };
    list(5);
    EXPECT_EQ(Told(GE_CC_PersonalBossList).size(), 1u);
    EXPECT_EQ(bosses.GetStagevo(5)->GetRemainTime(), 30);
    // Only whole seconds count: after 10.9 seconds, 30 - 10 = 20 remain.
    Wait(10.9);
    EXPECT_EQ(bosses.GetStagevo(5)->GetRemainTime(), 20);
    // The clock now stands before the arrival of the list. The remaining time must not grow beyond
    // the 30 that the server sent.
    Wait(-100);
    EXPECT_EQ(bosses.GetStagevo(5)->GetRemainTime(), 30);
    Wait(200);
    EXPECT_EQ(bosses.GetStagevo(5)->GetRemainTime(), 0);
    // For an unknown boss the caller gets a substitute record with the id it asked for and leftNum
    // -1. It isn't stored, so the list still has one entry.
    EXPECT_EQ(bosses.GetStagevo(6)->id, 6);  // a boss that isn't on the list
    EXPECT_EQ(bosses.GetStagevo(6)->leftNum, -1);
    EXPECT_EQ(bosses.mStage.size(), 1u);

    // Calls the handler directly, with the item in the first integer and its count in the second.
    const auto drop = [&](int item, int count) {
        EventParameter p;
        p.intParameter = item, p.intParameter1 = count;
        bosses.OnDropItem(&p);
    };
    drop(1001, 9);  // outside of any fight
    EXPECT_EQ(bosses.DropItemToString(), "");
    MsgData_sBackEnterResultPersonalBoss enter;
    enter.id = 5;
    Receive(enter);
    drop(1001, 1);
    drop(1002, 5);
    drop(1001, 1);
    // Counts of the same item are added up, 1 + 1 for item 1001. Item and count are joined by a
    // comma, and the pairs by '#'.
    EXPECT_EQ(bosses.DropItemToString(), "1001,2#1002,5");
    // A refused entry leaves EnterId at 5 but still empties the collected drops.
    enter.result = 1, enter.id = 6;
    Receive(enter);
    EXPECT_EQ(bosses.EnterId, 5);
    EXPECT_EQ(bosses.DropItemToString(), "");
    Receive(MsgData_sBackQuitPersonalBoss());
    EXPECT_EQ(bosses.EnterId, 0);
    bosses.EnterId = 5;
    Fire(GE_CLEANUP_USER_DATA);
    EXPECT_EQ(bosses.EnterId, 0);  // a logout ends the fight, too
    list(7);
    EXPECT_EQ(bosses.mStage.size(), 1u);
}

TEST_F(Dungeons, RecordTheWavesOfTheSecretDungeon) {
    SecretDuplDataMgr& secret = *SecretDuplDataMgr::Instance();
    const auto trace = [&](int value, int wave) {
        MsgData_sSimpleSecrectDuplTrace record;
        // num is ten times the value, so a check can tell which trace a stored number came from.
        record.value = value, record.wave = wave, record.num = value * 10;
        Receive(record);
    };
    secret.rates.clear(), secret.preRates.clear();  // by the scripts
    trace(5, 2);                                    // before the dungeon was entered
    // The scripts have emptied the list, so it must be filled up to five entries of 1 before wave
    // 2 can be written at index 1.
    EXPECT_EQ(secret.rates, (std::vector{1, 5, 1, 1, 1}));
    MsgData_sResSimpleSecrectDuplInfo info;
    info.simpleMaxLayerCount = 12;
    Receive(info);
    Receive(MsgData_sUpdateSecrectDuplTili());  // the player's stamina has changed
    EXPECT_EQ(Next().cmd, 3627);
    MsgData_sResEnterSimpleSecrectDupl enter;
    enter.id = 3;
    secret.id = 9;  // by the scripts
    Wait(10);
    // Entering starts everything afresh: all rates and the value are 1, while the id set by the
    // scripts and num return to 0. The layer comes from the 12 in the information received before.
    Receive(enter);
    EXPECT_EQ(secret.EnterLayer, 12);
    EXPECT_EQ(secret.rates, std::vector(5, 1));
    EXPECT_EQ(std::tuple(secret.EnterID, secret.value, secret.id, secret.num), std::tuple(3, 1, 0, 0));
    const i64 entered = secret.EnterTime;
    EXPECT_EQ(entered, UiUtil::GetNowTimeStamp());
    Wait(10);
    trace(7, 1);
    trace(8, 1);
    // A second trace of the same wave moves the old value 7 to preRates and stores 8, but the time
    // at which the wave began must stay.
    EXPECT_EQ(secret.EnterTime, entered);
    EXPECT_EQ(std::pair(secret.rates[0], secret.num), std::pair(8, 80));
    EXPECT_EQ(secret.preRates[0], 7);
    // Waves run from 1 to 5 and are used as index plus 1. Others must be ignored completely, or
    // they would reach outside the five entries.
    for (const int wave : {0, 6, -1}) trace(9, wave);
    EXPECT_EQ(secret.wave, 1);
    EXPECT_EQ(secret.value, 8);
    trace(2, 5);
    EXPECT_EQ(secret.preWave, 1);
    // The change from wave 1 to wave 5 sets a new start time, 10 seconds after the entry.
    EXPECT_EQ(secret.EnterTime, entered + 10);

    MsgData_sSecretDungeonSweep sweep;
    sweep.second = 60;
    secret.EnterLayer = 0;
    Receive(sweep);
    Wait(15);
    // 60 seconds minus the 15 that have passed. The layer is again the maximum of 12.
    EXPECT_EQ(secret.GetRemainTime(), 45);
    EXPECT_EQ(secret.EnterLayer, 12);
    Fire(GE_CLEANUP_USER_DATA);
    Receive(MsgData_sResSimpleSecrectDuplInfo());
    EXPECT_EQ(secret.GetRemainTime(), 45) << "it goes on when the player logs in again";

    // After a login the server tells of a sweep that still runs.
    Fire(GE_CLEANUP_USER_DATA);
    MsgData_sSecretDungeonSweepInfo running;
    running.id = 7, running.second = 40;
    // By now the old sweep would have 60 - 15 - 5 = 40 seconds left, which matches what the server
    // reports. The layer 7 comes from the message's id and must survive the information that
    // follows.
    Wait(5);
    Receive(running);
    Receive(MsgData_sResSimpleSecrectDuplInfo());
    EXPECT_EQ(secret.EnterLayer, 7);
    EXPECT_EQ(secret.GetRemainTime(), 40);
}

TEST_F(Dungeons, ResetTheWaterDungeonOnEntry) {
    ExpFuBenDataMgr& water = *ExpFuBenDataMgr::Instance();
    MsgData_sWaterDungeonInfo info;
    // 1e12 doesn't fit into 32 bits, so lastExp below also proves that the value isn't narrowed.
    info.exp = 1e12, info.time = 3;
    Receive(info);
    EXPECT_EQ(water.Info->time, 3);
    MsgData_sWaterDungeonProgress progress;
    progress.monster = 5, progress.exp = 70;
    Receive(progress);
    EXPECT_EQ(std::tuple(water.grade, water.wave, water.monster, water.exp), std::tuple(1, 0, 5, 70));
    // Entry keeps the former experience in lastExp and clears the progress that arrived before it:
    // monster 5 and exp 70 become 0, and the wave starts at 1.
    Receive(MsgData_sWaterDungeonEnterResult());
    EXPECT_EQ(water.lastExp, 1e12);
    EXPECT_EQ(water.Info->rightTime, UiUtil::GetNowTimeStamp());
    EXPECT_EQ(std::tuple(water.wave, water.monster, water.exp), std::tuple(1, 0, 0));
    LuaMgr::DoString("ExpFuBenDataMgr.Instance.Info = nil");  // ignored: scripts can't remove the record
    EXPECT_EQ(Eval<int>("ExpFuBenDataMgr.Instance.Info.time"), 3);
}

TEST_F(Dungeons, FindTheTreasureBoss) {
    TreasureFuBenDataMgr& treasure = *TreasureFuBenDataMgr::Instance();
    MsgData_sTreasureUpdateBoss update;
    update.count = 1;
    update.items.push_back(std::make_shared<MsgData_sTreasurebossList>());
    update.items[0]->id = 5;
    update.items[0]->bossState = 2;
    update.items[0]->remainTimer = 30;
    Receive(update);
    // An update without a boss must leave the last known boss in place.
    Receive(MsgData_sTreasureUpdateBoss());
    EXPECT_EQ(std::pair(treasure.BossInfo->id, treasure.BossInfo->bossState), std::pair(5, 2));
    Wait(10);
    EXPECT_EQ(treasure.BossInfo->GetRemainTime(), 20);
    // Setting remainTimer restarts its clock. Ten seconds had passed since the server's value, so
    // with the old start time the 7 would already have run out.
    EXPECT_EQ(
        Eval<std::string>("(function() local boss = TreasureFuBenDataMgr.Instance.BossInfo "
                          "boss.remainTimer = 7 return boss:GetRemainTime() .. ' ' .. boss.date.year end)()"),
        "7 2022");
    MsgData_sTreasureRemainTime left;
    // A negative time from the server is shown as 0.
    for (const auto& [sent, shown] : {std::pair{90, 90}, {-4, 0}}) {
        left.remainTime = sent;
        Receive(left);
        EXPECT_EQ(treasure.GetRemainTime(), shown);
    }
    MsgData_sEnterTreasureDupl entered;
    entered.id = 4;
    Receive(entered);
    EXPECT_EQ(treasure.EnterId, 4);
    MsgData_sTreasureTodayAddedTimer added;
    added.addedTimer = 600;
    Receive(added);
    EXPECT_EQ(treasure.addedTimer, 600);

    // The boss's position comes from the data of the current map.
    CommonTools::textEncode = false;
    // Each map lists monster 5 twice with the same indexes. The later entry has to win, so the
    // expected x is the map's number and not 9. Id 6 is an NPC, and map 3 gets no file.
    for (const int map : {1, 2})
        ShipFile(
            engine::Format("Data/MapData/{0}.xml", map),
            engine::Format(
                R"(<root><First><monster><p id="5" wave_index="0" index="0" x="9" y="0" z="9"/><p id="5" wave_index="0" index="0" x="{0}" y="0" z="3"/>
                                   </monster><npc><p id="6" wave_index="0" index="0" x="1" y="0" z="1"/></npc></First></root>)",
                map));
    // Returns the position known for the id after the walk was requested, or zero if there is
    // none. Auto-fight may end only when there is a place to walk to.
    const auto find = [&](int map, int id) {
        MapMgr::Instance()->EnterMapId = map;
        CoreEntry::gAutoAIMgr()->SetAutoFight(true);
        treasure.MoveToMonster(id);
        EXPECT_EQ(CoreEntry::gAutoAIMgr()->AutoFight(), !treasure.monsterPostion.contains(id))
            << "the walk ends it";
        const auto place = treasure.monsterPostion.find(id);
        return place == treasure.monsterPostion.end() ? engine::Vec3(0) : place->second;
    };
    // The second call on the same map must give the same position as the first.
    for (int i = 0; i < 2; ++i) EXPECT_EQ(find(1, 5), engine::Vec3(1, 0, 3));
    // A change of map must replace the stored positions, or the player would walk to the place
    // from map 1. For map 3, without data, those of map 2 must go as well.
    EXPECT_EQ(find(2, 5), engine::Vec3(2, 0, 3));
    EXPECT_EQ(find(2, 6), engine::Vec3(0));
    EXPECT_EQ(find(3, 5), engine::Vec3(0));
}

}  // namespace
