#include "activities.h"
#include "activities/quests/task_mgr.h"
#include "core/game_event.h"
#include "messages/daily_quests.h"
#include "messages/quests.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "navigation/maps/map_mgr.h"

namespace {

using kit::Body;
using Kind = OtherTaskType;

struct Book : Activities {
    TaskMgr& book = *TaskMgr::Instance();
    void SetUp() override {
        Activities::SetUp();
        Row("GetMainTask", 101, "id = 101, kind = 2, questGoals = '1203,5', finishNpc = 7");
        Row("GetMainTask", 102, "id = 102, kind = 14, questGoals = '31', finishNpc = 7");
        Row("GetMainTask", 103, "id = 103");
        Row("GetDailyTask", 201, "questGoals = '88'");
        Row("GetGuildTask", 501, "");
        Row("GetTransformTask", 501, "");  // ignored, because the guild table has this id, too
        Row("GetBranchTask", 701, "questGoals = '9'");
    }

    static std::shared_ptr<MsgData_sQuestInfo> Quest(int id, int state, int flag = 0) {
        auto quest = std::make_shared<MsgData_sQuestInfo>();
        quest->id = id, quest->state = state, quest->flag = flag;
        return quest;
    }
    void List(std::vector<std::shared_ptr<MsgData_sQuestInfo>> quests) {
        MsgData_sQueryQuestResult list;
        list.questListCount = u32(quests.size());
        list.questList = std::move(quests);
        Receive(list);
    }
    template <class Record>
    void Change(int id, int state, int flag = 0, int goals = 0) {
        Record record;
        record.id = u32(id), record.state = state, record.flag = flag, record.goalListCount = goals;
        for (int i = 0; i < goals; ++i) {
            record.goalsList.push_back(std::make_shared<MsgData_sQuestGoalInfo>());
            record.goalsList.back()->curCount = i;
        }
        Receive(record);
    }
    void Add(int id, int state, int flag = 0, int goals = 0) { Change<MsgData_sQueryAdd>(id, state, flag, goals); }
    void Update(int id, int state, int flag = 0) { Change<MsgData_sQueryUpdate>(id, state, flag); }
    template <class Record>
    void Answer(int id, int result = 0) {
        Record answer;
        answer.id = u32(id);
        answer.result = u32(result);
        Receive(answer);
    }
    void Delete(int id) {
        MsgData_sQuestDele removed;
        removed.id = u32(id);
        Receive(removed);
    }
    // Kind of change, quest and flag of each event since the last call.
    std::string Changes() {
        std::string text;
        for (const EventParameter& p : Told(GE_CC_TaskUpdate))
            text += engine::Format("{0} {1} {2}|", p.intParameter, p.intParameter1, p.intParameter2);
        events.clear();
        return text;
    }
};

TEST_F(Book, FindsQuestsByKindAndNpc) {
    List({Quest(101, 2), Quest(201, 1), Quest(102, 1), Quest(501, 0), Quest(999, 1)});
    EXPECT_EQ(book.GetCurTaskMainID(), 102);  // the later main quest
    EXPECT_EQ(book.GetCurTypeTaskId(Kind::Quest), 102);
    EXPECT_EQ(book.GetCurTypeTaskId(Kind::Daily), 201);
    EXPECT_EQ(book.GetCurTypeTaskId(Kind::Guild), 501);
    EXPECT_EQ(book.GetCurTypeTaskId(Kind::Transform), 0);
    EXPECT_EQ(book.CheckNpcWithTaskState(7), 2);
    EXPECT_EQ(book.CheckNpcWithTaskId(7, 1), 102);
    EXPECT_EQ(book.CheckNpcWithTaskId(7, 0), 0);
    EXPECT_EQ(book.CheckNpcWithTaskState(8), 0);
    EXPECT_EQ(book.npcList.size(), 1u) << "other quests have no such NPC";
    book.npcList[9] = {{101, 1}, {102, 0}};  // of several quests, the furthest one decides about the mark
    EXPECT_EQ(book.CheckNpcWithTaskState(9), 1);
    EXPECT_TRUE(book.IsHaveExpTask());
    EXPECT_EQ(Told(GE_CC_CROWN_MAINTASKMSG).at(1).intParameter, 102);
    EXPECT_EQ(Changes(), "1 0 0|");

    // An empty list removes no quests, but it clears the plants that scripts have registered for them.
    book.LuaToCSharpWithCollectId(5, 101);
    List({});
    EXPECT_EQ(book.questList.size(), 5u);
    EXPECT_TRUE(book.collectIds.empty());
    EXPECT_EQ(book.CheckNpcWithTaskState(9), 0);
    EXPECT_EQ(book.CheckNpcWithTaskId(7, 2), 101);
    EXPECT_EQ(Changes(), "1 0 0|");
}

TEST_F(Book, FollowsAQuestFromOfferToHandIn) {
    Add(101, 0, 3 << 16, 5);
    EXPECT_EQ(book.GetCurTaskMsg(101)->goalsList.size(), 5u);
    EXPECT_TRUE(book.npcList[7].contains(101));
    EXPECT_EQ(Told(GE_CC_CROWN_MAINTASKMSG).at(0).intParameter, 101);
    CoreEntry::gAutoAIMgr()->SetAutoFight(true);
    Update(101, 1, 3 << 16);
    EXPECT_EQ(Told(GE_SC_QuestWillUpdate).size(), 1u);
    EXPECT_TRUE(CoreEntry::gAutoAIMgr()->AutoFight());
    Update(101, 2, 3 << 16);
    EXPECT_FALSE(CoreEntry::gAutoAIMgr()->AutoFight());
    EXPECT_EQ(book.GetCurTaskMsg(101)->state, 2);
    EXPECT_EQ(book.CheckNpcWithTaskId(7, 2), 101);
    EXPECT_EQ(TaskMgr::GetLayer(book.GetCurTaskMsg(101)->flag), 3);

    book.bRunAndTasking = true;
    Answer<MsgData_sFinishQuestResult>(101, 5);  // refused
    EXPECT_TRUE(book.GetCurTaskMsg(101));
    Answer<MsgData_sFinishQuestResult>(101);
    EXPECT_FALSE(book.bRunAndTasking);
    EXPECT_EQ(book.GetCurTypeTaskId(Kind::Quest), 0);
    EXPECT_EQ(book.CheckNpcWithTaskId(7, 2), 101);  // stays until the quest is deleted
    Delete(101);
    EXPECT_TRUE(book.npcList.empty());
    EXPECT_EQ(Changes(), "3 101 0|2 101 0|2 101 0|6 101 196608|7 101 0|");
}

TEST_F(Book, GoesOnWithTheNewestQuestThatIsLeft) {
    Row("GetDailyTask", 202, "");
    List({Quest(101, 1), Quest(201, 1), Quest(103, 1), Quest(202, 1), Quest(102, 1)});
    Answer<MsgData_sFinishQuestResult>(102);
    EXPECT_EQ(book.GetCurTypeTaskId(Kind::Quest), 103);
    EXPECT_EQ(book.GetCurTaskMainID(), 103);
    EXPECT_EQ(book.GetCurTaskFbId(), 0) << "only quest 102 has a dungeon";
    EXPECT_EQ(Told(GE_CC_CROWN_MAINTASKMSG).back().intParameter, 103);
    Delete(101);  // not the current one
    EXPECT_EQ(book.GetCurTypeTaskId(Kind::Quest), 103);
    EXPECT_EQ(book.CheckNpcWithTaskId(7, 1), 102);  // the same NPC has another quest
    Changes();
    Answer<MsgData_sGiveupQuestResult>(202);
    EXPECT_EQ(Changes(), "5 202 0|");
    EXPECT_EQ(book.GetCurTypeTaskId(Kind::Daily), 201);
    Delete(201);
    EXPECT_EQ(book.GetCurTypeTaskId(Kind::Daily), 0);
    List({Quest(101, 1), Quest(102, 1)});
    List({Quest(103, 1)});
    List({Quest(103, 1), Quest(102, 1)});  // repeated on the next map
    Delete(101);
    EXPECT_EQ(book.GetCurTypeTaskId(Kind::Quest), 103) << "stays current, although quest 102 is newer";
    Delete(102);
    Delete(103);
    EXPECT_EQ(book.GetCurTypeTaskId(Kind::Quest), 0);
    EXPECT_EQ(book.GetCurTaskMainID(), 103);  // stays until the next quest
}

TEST_F(Book, LogsUnknownQuestsGoalsAndPeopleOnce) {
    Row("GetMonsterCfg", 88, "id = 88");
    Row("GetDailyTask", 202, "questGoals = '1204'");
    List({Quest(999, 1)});
    Add(101, 1);
    Add(101, 1);
    Add(201, 1);
    Add(202, 1);
    Add(701, 1);
    std::string told;
    for (const auto& line : log)
        if (line.text.starts_with("Missing content")) told += line.text + "|";
    EXPECT_EQ(told,
              "Missing content: no table has a row for quest 999|"
              "Missing content: t_npc has no row for 7, the finishNpc of quest 101|"
              "Missing content: neither t_monster nor t_collect has a row for 1203, the goal of quest 101|"
              "Missing content: neither t_monster nor t_collect has a row for 1204, the goal of quest 202|");
}

TEST_F(Book, EndsAutoFightWhenAQuestIsDoneAlready) {
    for (const int state : {1, 2}) {
        CoreEntry::gAutoAIMgr()->SetAutoFight(true);
        Add(103, state);
        EXPECT_EQ(CoreEntry::gAutoAIMgr()->AutoFight(), state == 1);
    }
}

TEST_F(Book, LetsAutoFightContinueInDungeons) {
    LuaMgr::DoString("ConfigData.MapConfig = {DungeonType = {5}}");
    Row("GetMapCfg", 3, "type = 5");
    MapMgr::Instance()->EnterMapId = 3;
    CoreEntry::gAutoAIMgr()->SetAutoFight(true);
    Add(101, 2);
    Update(101, 2);
    EXPECT_TRUE(CoreEntry::gAutoAIMgr()->AutoFight());
}

TEST_F(Book, ContinuesTheRunOnceItsQuestIsAccepted) {
    LuaMgr::DoString("goesOn = 0 Common.AutoTaskContinue = function() goesOn = goesOn + 1 end");
    const struct {
        int run, from, to, calls;
    } kCases[] = {{Kind::Quest, 0, 1, 1},
                  {Kind::none, 0, 1, 0},
                  {Kind::Quest, 1, 2, 0},
                  {Kind::Daily, 0, 1, 0},
                  {Kind::Quest, 0, 0, 0}};
    for (const auto& c : kCases) {
        LuaMgr::DoString("goesOn = 0");
        Add(101, c.from);
        book.RunTaskType = c.run;
        Update(101, c.to);
        EXPECT_EQ(Eval<int>("goesOn"), c.calls) << c.run << " " << c.from;
    }
}

TEST_F(Book, TracksOpenRewardsByKindOfQuest) {
    EXPECT_TRUE(book.bTaskRewardOpen(Kind::Guild));  // also true before the first update of such a quest
    book.SetTaskRewardFalse(Kind::Guild);
    EXPECT_TRUE(book.bTaskRewardOpen(Kind::Guild));
    Update(501, 1);
    book.SetTaskRewardFalse(Kind::Guild);
    EXPECT_FALSE(book.bTaskRewardOpen(Kind::Guild));
    Update(501, 2);
    EXPECT_TRUE(book.bTaskRewardOpen(Kind::Guild));
    book.Send_CS_FinishQuest(501, 1, Kind::Guild);
    EXPECT_FALSE(book.bTaskRewardOpen(Kind::Guild));
    Answer<MsgData_sFinishQuestResult>(501, 3);  // refused, for example because the bag is full
    EXPECT_TRUE(book.bTaskRewardOpen(Kind::Guild));
    book.Send_CS_FinishQuest(501, 1, Kind::Guild);  // lost with the connection
    List({Quest(501, 2)});
    EXPECT_TRUE(book.bTaskRewardOpen(Kind::Guild));
    Row("GetGuildTask", 502, "");
    Update(502, 2);
    Answer<MsgData_sFinishQuestResult>(501);
    EXPECT_TRUE(book.bTaskRewardOpen(Kind::Guild));  // for the other one
    Answer<MsgData_sFinishQuestResult>(502);
    EXPECT_FALSE(book.bTaskRewardOpen(Kind::Guild));
    Add(501, 2);  // the player has met its goal before
    EXPECT_TRUE(book.bTaskRewardOpen(Kind::Guild));

    Answer<MsgData_sFinishQuestResult>(101);
    EXPECT_FALSE(book.bFinishFbQuest);
    Answer<MsgData_sFinishQuestResult>(102);
    EXPECT_TRUE(book.bFinishFbQuest);

    MsgData_sQuestRewardResult reward;
    for (const i64 id : {i64(5), i64(1) << 32 | 5, i64(6)}) {
        reward.itemList.push_back(std::make_shared<MsgData_sQuestReward>());
        reward.itemList.back()->itemId = id;
        reward.itemList.back()->count = ++reward.count;
    }
    Receive(reward);
    EXPECT_EQ(book.sweepReward.size(), 2u);
    EXPECT_EQ(book.sweepReward.at(5)->count, 2);
    EXPECT_TRUE(Told(GE_CC_QuestRewardResult).at(0).msgParameter);
    Receive(MsgData_sQuestRewardResult());
    EXPECT_TRUE(book.sweepReward.empty());
}

TEST_F(Book, IsClearedAtTheLogout) {
    List({Quest(101, 2), Quest(501, 1)});
    Update(501, 2);
    book.SetTaskRewardFalse(Kind::Guild);
    book.SetAutoTaskType(nullptr, Kind::Guild);
    Answer<MsgData_sFinishQuestResult>(102);  // of a dungeon
    Fire(GE_CLEANUP_USER_DATA);
    EXPECT_TRUE(book.questList.empty());
    EXPECT_EQ(book.CheckNpcWithTaskState(7), 0);
    EXPECT_EQ(book.RunTaskType, 0);
    EXPECT_EQ(book.GetLastRunTaskType(), 0);
    EXPECT_EQ(book.GetCurTaskMainID(), 101);
    EXPECT_FALSE(book.bTaskRewardOpen(Kind::Guild));
    EXPECT_TRUE(book.bFinishFbQuest);
}

TEST_F(Book, ListsTheQuestsThatOtherModelsReport) {
    const auto change = [](const engine::Value& data, int how) {
        Fire(GE_CC_OtherQuestIdChange, [&](EventParameter& p) { p.objParameter = data, p.intParameter = how; });
    };
    change(std::make_shared<OtherTaskData>(Kind::Lvup, 55, 1), 1);
    change(std::make_shared<OtherTaskData>(Kind::Lvup, 56, 1), 1);
    change(5, 1);
    EXPECT_EQ(book.otherQuestList.at(Kind::Lvup)->id, 56);
    change(std::make_shared<OtherTaskData>(Kind::Lvup, 0, 0), 2);
    EXPECT_TRUE(book.otherQuestList.empty());
    const auto told = Told(GE_CC_OtherQuestUpdate);
    ASSERT_EQ(told.size(), 3u);
    EXPECT_EQ(told[2].intParameter, Kind::Lvup);
    EXPECT_EQ(told[2].intParameter1, 2);
}

TEST_F(Book, FormatsTextsForTheTracker) {
    EXPECT_EQ(book.GetFinishLinkStr("Ask %s#3", "Wu"), "Ak Wu");
    EXPECT_EQ(book.GetFinishLinkStr("100% %s%", "Wu"), "100 Wu");
    EXPECT_EQ(book.GetFinishLinkId("Ask %s#1001"), 1001);
    EXPECT_THROW(book.GetFinishLinkId("Ask %s"), std::invalid_argument);
    EXPECT_EQ(book.GetUnFinishLink("Kill %s", "wolves,5"), "Kill wolves x5");
    EXPECT_EQ(book.GetUnFinishLink("Kill %s", "wolves"), "Kill wolves");
    EXPECT_EQ(book.GetFinishLinkStrs("a%sb#"), (std::vector<std::string>{"0", "b"}));
    EXPECT_EQ(book.GetFinishLinkStrs("a#%s%s%c"), (std::vector<std::string>{"a", "0", "1"}));
}

// Sends the requests from a script.
TEST_F(Book, SendsRequests) {
    book.RegisterNetMsg();
    EXPECT_EQ(Next().cmd, 3059) << "asks for the role's quests";
    Update(201, 1);
    const struct {
        const char* call;
        i16 id;
        sample::Bytes body;
    } kCases[] = {
        {"Send_CS_QueryQuest()", 3059, {}},
        {"Send_CS_AcceptQuest(5)", 3062, Body(5)},
        {"Send_CS_GiveUpQuest(6)", 3063, Body(6)},
        {"Send_CS_FinishQuest(7, 2, 2)", 3064, Body(7, 2)},
        {"Send_CS_DailyDraw()", 3155, {}},
        {"Send_CS_DailyDrawConfirm()", 3156, {}},
        {"Send_CS_DailySweepFinish(3)", 3153, Body(3)},
        {"Send_CS_AgainstQuestResult()", 3704, {}},
        {"Send_CS_AgainstSweepFinish(3)", 3703, {}},
        {"Send_CS_GuildQuestSweepFinish(3)", 3942, {}},
    };
    for (const auto& c : kCases) {
        LuaMgr::DoString(std::string("TaskMgr.Instance:") + c.call);
        const sample::GameRequest request = Next();
        EXPECT_EQ(request.cmd, c.id) << c.call;
        EXPECT_EQ(request.body, c.body) << c.call;
    }
    EXPECT_FALSE(book.bTaskRewardOpen(Kind::Daily));
    LuaMgr::DoString("TaskMgr.Instance:Send_CS_DailyGetReward()");
    EXPECT_TRUE(NothingWasSent());
    LuaMgr::DoString("TaskMgr.Instance:OpenDungeon()");
    EXPECT_TRUE(TriedToOpen("DungeonPanel", log));
}

TEST_F(Book, CanBeReadAndChangedByScripts) {
    List({Quest(102, 1, 2 << 16)});
    EXPECT_EQ(Eval<std::string>(R"((function()
        local book = TaskMgr.Instance
        local seen = {}
        for id, quest in pairs(book.questList) do seen[#seen + 1] = id .. '/' .. quest.state .. '/' .. quest.goalsList.Count end
        TaskMgr.RunTaskType = OtherTaskType.Quest
        seen[#seen + 1] = book:GetCurTaskFbId()
        seen[#seen + 1] = TaskMgr.GetLayer(book:GetCurTaskMsg(102).flag)
        seen[#seen + 1] = tostring(TaskMgr.UseNewAutoAI) .. TaskMgr.LastClickTaskID
        seen[#seen + 1] = TaskMgr['TaskEnum'].giveup
        local parameter = EventParameter.Get()
        parameter.objParameter, parameter.intParameter = OtherTaskData(OtherTaskType.Lvup, 9, 1), 1
        CoreEntry.gEventMgr:TriggerEvent(GameEvent.GE_CC_OtherQuestIdChange, parameter)
        seen[#seen + 1] = book.otherQuestList[OtherTaskType.Lvup].id
        return table.concat(seen, ' ')
    end)())"),
              "102/1/3 31 2 true-1 5 9");
    EXPECT_EQ(book.RunTaskType, Kind::Quest);
}

TEST_F(Book, FollowsSceneLoadsAndAcceptedQuests) {
    Fire(GE_BEGIN_LOADSCENE);
    EXPECT_FALSE(book.bLoadSceneFinish);
    Fire(GE_FRIST_UI_LOADED);
    EXPECT_TRUE(book.bLoadSceneFinish);
    MsgData_sDailyQuestStore store;
    store.m_fStoreExp = 2.5;
    Receive(store);
    EXPECT_EQ(book.DailyStoreExp, 2.5);
    events.clear();
    Fire(GE_CS_AcceptQuest);
    Fire(GE_CS_AcceptQuest, std::make_shared<MsgData_sAcceptQuestResult>());
    const auto told = Told(GE_CC_TaskUpdate);
    ASSERT_EQ(told.size(), 2u);
    EXPECT_EQ(told[1].intParameter, TaskEnum::accept);
    EXPECT_EQ(told[1].intParameter1, 0);
    EXPECT_FALSE(told[0].msgParameter);
    EXPECT_TRUE(told[1].msgParameter);
}

}  // namespace
