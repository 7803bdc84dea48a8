#include "activities/quests/npc_tools.h"
#include "activities/quests/task_mgr.h"
#include "actor/role_data.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "kit/map_actors.h"
#include "messages/quests.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "navigation/paths/cross_scene_path_finder.h"
#include "world/entity_mgr.h"
#include "world/move_msg_hub.h"
#include "world/things/collection_object.h"
#include "world/things/portal_object.h"

using engine::Vec3;

namespace {

using Kind = OtherTaskType;

// The local player is on a map, ready to run.
struct Run : MapActors {
    TaskMgr& book = *TaskMgr::Instance();
    void SetUp() override {
        MapActors::SetUp();
        LuaMgr::DoString("ConfigData.ConstsConfig.NameToValue = {mountDistance = {val1 = 100}}");
        RoleData::Instance()->serverID = player->serverID;
        TaskMgr::Instance()->RegisterNetMsg();
    }
    void Have(int id, int state) {
        auto quest = std::make_shared<MsgData_sQueryAdd>();
        quest->id = u32(id);
        quest->state = state;
        Fire(GE_SC_QuestAdd, quest);
    }
    void Report(int kind, int id, int state) {
        Fire(GE_CC_OtherQuestIdChange, [&](EventParameter& p) {
            p.objParameter = std::make_shared<OtherTaskData>(kind, id, state);
            p.intParameter = 1;
        });
    }
    template <class T>
    T* Thing(Vec3 at, int config, std::int64_t server) {
        auto* thing = engine::NewObject("thing")->Add<T>();
        thing->node()->SetPosition(at);
        thing->m_ConfigID = config;
        thing->serverID = server;
        return thing;
    }
};

TEST_F(Run, FindsTheMonsterToHunt) {
    Row("GetMainTask", 1, "id = 1, kind = 2, questGoals = '1203,5'");
    Row("GetDailyTask", 2, "questGoals = '77'");
    Row("GetBranchTask", 3, "questGoals = '78'");
    Row("GetGuildTask", 4, "questGoals = ''");
    Row("GetTongjiTask", 9, "monster_id = 66");
    book.goPos = {4, 5, 6};
    const struct {
        int run, quest, state, monster;
    } kCases[] = {
        {Kind::Quest, 1, 1, 1203}, {Kind::Quest, 1, 2, 0},  {Kind::Quest, 1, 0, 0},
        {Kind::none, 1, 1, 0},     {Kind::Daily, 2, 0, 77}, {Kind::Branch, 3, 1, 0},
        {Kind::Against, 2, 1, 0},  {Kind::Guild, 4, 1, 0},  {Kind::End, 1, 1, 0},
    };
    for (const auto& c : kCases) {
        Have(c.quest, c.state);
        book.RunTaskType = c.run;
        EXPECT_EQ(book.GetCurTargetMonsterId(), c.monster) << c.run << " " << c.state;
        EXPECT_EQ(book.GetCurTargetPos(), c.monster ? book.goPos : Vec3(0));
    }
    // For bounties and level-up quests, other models provide the target.
    book.RunTaskType = Kind::TongJi;
    EXPECT_EQ(book.GetCurTargetMonsterId(), 0);
    Report(Kind::TongJi, 9, 0);
    EXPECT_EQ(book.GetCurTargetMonsterId(), 0);
    Report(Kind::TongJi, 9, 1);
    EXPECT_EQ(book.GetCurTargetMonsterId(), 66);
    book.RunTaskType = Kind::Lvup;
    Report(Kind::Lvup, 55, 0);
    EXPECT_EQ(book.GetCurTargetMonsterId(), 55);
    book.goPos = {1, 2, 3};
    EXPECT_EQ(book.GetCurTargetPos(), Vec3(1, 2, 3));
}

// With several quests of one kind, the run is for the quest that the player has tapped, not for the newest one.
TEST_F(Run, ServesTheChosenQuest) {
    Row("GetMainTask", 1, "id = 1, kind = 2, questGoals = '1203,5'");
    Row("GetMainTask", 2, "id = 2, kind = 3, questGoals = '1204,5'");
    Row("GetMainTask", 3, "id = 3, kind = 1");
    Row("GetDailyTask", 4, "questGoals = '77'");
    Row("GetDailyTask", 5, "questGoals = '78'");
    Row("GetBranchTask", 6, "");
    for (int quest = 1; quest <= 6; ++quest) Have(quest, 1);
    const auto tap = [&](int quest, int kind) {
        book.SetAutoTaskType(book.GetCurTaskMsg(quest), kind);
        book.ChangeToUnTaskPos({3, 0, 3}, 1, kind);
    };
    const auto goal = [&] { return std::pair(book.GetCurTargetMonsterId(), book.GetCurTargetState()); };
    const struct {
        int quest, kind, monster;
        bool there;
    } kTaps[] = {{1, Kind::Quest, 1203, false},
                 {3, Kind::Quest, 0, true},
                 {2, Kind::Quest, 1204, false},
                 {4, Kind::Daily, 77, false},
                 {5, Kind::Daily, 78, false}};
    for (const auto& c : kTaps) {
        tap(c.quest, c.kind);
        EXPECT_EQ(goal(), std::pair(c.monster, c.there)) << c.quest;
        book.ChangeToTaskPos({3, 0, 3}, book.GetCurTaskMsg(c.quest), c.kind);
        EXPECT_EQ(goal(), std::pair(c.monster, c.there)) << c.quest;
    }

    tap(1, Kind::Quest);
    CoreEntry::gAutoAIMgr()->SetAutoFight(true);
    Have(2, 2);  // reached by the way
    EXPECT_EQ(goal(), std::pair(1203, false));
    EXPECT_TRUE(CoreEntry::gAutoAIMgr()->AutoFight());
    Have(1, 2);
    EXPECT_EQ(goal(), std::pair(0, true));
    EXPECT_FALSE(CoreEntry::gAutoAIMgr()->AutoFight());
    for (const auto& [quest, kind] : {std::pair(4, Kind::Daily), {6, Kind::Branch}})  // the last run was for it
        for (const int state : {1, 2}) {
            Have(quest, state);
            tap(quest, kind);
            CoreEntry::gAutoAIMgr()->SetAutoFight(true);
            Have(1, 2);
            EXPECT_EQ(CoreEntry::gAutoAIMgr()->AutoFight(), state == 1) << quest;
        }

    // A run that begins without a quest is for the newest one.
    Have(1, 1);
    Have(2, 1);
    Fire(GE_JOYSTICK_DOWN);
    book.ChangeToUnTaskPos({3, 0, 3}, 1, Kind::Quest);
    EXPECT_EQ(goal(), std::pair(1204, false));
}

TEST_F(Run, ReachesItsTargetWhenTheQuestIsReady) {
    Row("GetMainTask", 1, "id = 1, kind = 2");
    Row("GetMainTask", 2, "id = 2, kind = 1");
    const struct {
        int run, quest, state;
        bool there;
    } kCases[] = {{1, 1, 1, false}, {1, 1, 2, true}, {1, 2, 0, true}, {2, 1, 2, false}, {0, 2, 2, false}};
    for (const auto& c : kCases) {
        Have(c.quest, c.state);
        book.RunTaskType = c.run;
        EXPECT_EQ(book.GetCurTargetState(), c.there) << c.run << " " << c.quest;
        EXPECT_EQ(book.GetCurAutoTaskState(), c.run == 1 ? c.state : 0);
    }
}

TEST_F(Run, StopsJustBeforeItsTarget) {
    EXPECT_EQ(book.GetNearPoint({0, 0, 0}, {10, 0, 10}, 2), Vec3(8, 0, 8));
    EXPECT_EQ(book.GetNearPoint({10, 0, 10}, {10, 0, 10}, 2), Vec3(12, 0, 12));
    EXPECT_EQ(book.GetNearPoint({20, 0, 0}, {10, 5, 10}, 1), Vec3(11, 5, 9));

    const auto& route = *VRN_CrossScenePathFinder::Instance();
    CoreEntry::gAutoAIMgr()->SetAutoFight(true);
    book.MoveToPos({8, 0, 8}, 0);
    EXPECT_EQ(route.TargetPosition(), Vec3(7, 0, 7));
    EXPECT_EQ(route.TargetMapID(), 1);
    EXPECT_FALSE(CoreEntry::gAutoAIMgr()->AutoFight());
    Step();
    EXPECT_EQ(player->curActorState(), AS_RUN);

    book.MoveToPos({0, 0, 0}, 0);  // no position
    EXPECT_EQ(route.TargetPosition(), Vec3(7, 0, 7));
    VRN_MoveMsgHub::bFly = true;  // the server is moving the player
    book.MoveToPos({5, 0, 5}, 0);
    VRN_MoveMsgHub::bFly = false;
    EXPECT_EQ(route.TargetPosition(), Vec3(7, 0, 7));
    Step(0.2);
    EXPECT_EQ(player->curActorState(), AS_STAND);

    book.MoveToPos({8, 0, 8}, 0);
    Step();
    EXPECT_EQ(player->curActorState(), AS_RUN);
    book.MoveToPos({5, 0, 5}, 99);  // no portal leads there
    Step(0.2);
    EXPECT_EQ(player->curActorState(), AS_STAND);

    book.MoveToPos({8, 0, 8}, 0);
    Step();
    NPCTools::Instance()->OpenNpcTk(7, 0);
    Step(0.2);
    EXPECT_EQ(player->curActorState(), AS_STAND) << "players stop for a talk";
}

TEST_F(Run, EndsWhenThePlayerUsesTheJoystick) {
    book.ChangeToUnTaskPos({3, 0, 3}, 5, Kind::Daily);
    EXPECT_TRUE(book.bRunAndTasking);
    EXPECT_EQ(book.RunTaskType, Kind::Daily);
    const auto quest = std::make_shared<MsgData_sQuestInfo>();
    book.bRunAndTasking = false;
    book.SetAutoTaskType(quest, Kind::Quest);
    EXPECT_TRUE(book.bRunAndTasking);
    EXPECT_EQ(book.curMsgData, quest);
    EXPECT_EQ(std::pair(book.RunTaskType, book.GetLastRunTaskType()),
              std::pair(int(Kind::Quest), int(Kind::Quest)));
    book.SetAutoTaskType(quest, Kind::none);
    EXPECT_EQ(std::pair(book.RunTaskType, book.GetLastRunTaskType()),
              std::pair(int(Kind::none), int(Kind::Quest)));
    book.MoveToPos({8, 0, 8}, 0);
    Fire(GE_JOYSTICK_DOWN);
    EXPECT_FALSE(book.bRunAndTasking);
    EXPECT_EQ(book.RunTaskType, 0);
    EXPECT_EQ(book.GetLastRunTaskType(), 0);
    EXPECT_EQ(book.GetTaskToPos(), Vec3(3, 0, 3));
    Step(0.2);
    EXPECT_EQ(player->curActorState(), AS_STAND);

    const auto other = std::make_shared<MsgData_sQuestInfo>();
    book.ChangeToTaskPos({4, 0, 4}, other, Kind::Guild);
    EXPECT_TRUE(book.bRunAndTasking);
    EXPECT_EQ(std::tuple(book.bMainUITasking, book.GetTaskToPos(), book.curMsgData),
              std::tuple(int(Kind::Guild), Vec3(4, 0, 4), other));
    EXPECT_EQ(book.GetTaskToMapID(), 5);
    book.ResetTaskPos();
    EXPECT_EQ(std::tuple(book.GetTaskToMapID(), book.GetTaskToPos(), book.bMainUITasking, book.RunTaskType),
              std::tuple(0, Vec3(0), 0, 0));
    EXPECT_FALSE(book.bRunAndTasking);
    EXPECT_NE(book.curMsgData, other);
    EXPECT_EQ(book.curMsgData->goalsList.size(), 3u);
}

TEST_F(Run, GathersTheNearestPlant) {
    EntityMgr& entities = *CoreEntry::gEntityMgr();
    std::vector<std::int64_t> asked;
    CoreEntry::gEventMgr()->AddListener(GE_CS_SEND_COLLECT,
                                        [&](GameEvent, EventArg p) { asked.push_back(p->longParameter); });
    book.LuaToCSharpWithCollectId(5, 101);
    book.LuaToCSharpWithCollectId(5, 101);
    book.LuaToCSharpWithCollectId(6, 101);
    EXPECT_EQ(book.collectIds[5], std::vector{101});
    entities.AddCollection(Thing<VRN_CCollectionObject>({3, 0, 3}, 6, 61));
    EXPECT_EQ(book.CheckCollectMsg(101), 0);  // only the quest's first kind of plant counts, and none is here
    book.Send_CS_CollectData(5);
    EXPECT_TRUE(asked.empty());
    entities.AddCollection(Thing<VRN_CCollectionObject>({9, 0, 9}, 5, 51));
    entities.AddCollection(Thing<VRN_CCollectionObject>({4, 0, 4}, 5, 52));
    entities.AddCollection(Thing<VRN_CCollectionObject>({4, 0, 4}, 5, 53));
    EXPECT_EQ(book.CheckCollectMsg(101), 5);
    EXPECT_EQ(book.CheckCollectMsg(102), 0);
    book.Send_CS_CollectData(5);
    EXPECT_EQ(asked, std::vector<std::int64_t>{52});

    TaskMgr::PlayCollectAnimation();
    EXPECT_EQ(book.IsStandState(), AS_COLLECT);
    player->ChangeState(AS_STAND);
    auto* plant = dynamic_cast<VRN_CCollectionObject*>(entities.GetCollectionByServerID(52));
    ASSERT_TRUE(plant->Gather());
    EXPECT_EQ(book.IsStandState(), AS_COLLECT);
    auto refusal = std::make_shared<MsgData_sStructDefResult>();
    refusal->result = 1, refusal->cID = 52;
    Fire(GE_SC_STRUCT_DEFResult, refusal);
    EXPECT_EQ(book.IsStandState(), AS_STAND);
}

TEST_F(Run, ShowsWhichLevelAPortalNeeds) {
    Row("GetPortalCfg", 8, "dianfengLv = 3, limitLv = 20");
    LuaMgr::DoString(R"(tips = {}
        Common.GetDoc = function(id, param) return id .. ':' .. param end
        Common.ShowTips = function(text) tips[#tips + 1] = text end)");
    auto* portal = engine::NewObject("portal")->Add<VRN_CPortalObject>();
    portal->Init(0, 8, 80, "");
    CoreEntry::gEntityMgr()->AddPortal(portal);
    for (const auto& [result, id] : {std::pair(-3, 80), {-2, 80}, {-1, 80}, {-3, 81}, {0, 80}}) {
        auto answer = std::make_shared<MsgData_sStructDefResult>();
        answer->result = result;
        answer->cID = id;
        Fire(GE_SC_STRUCT_DEFResult, answer);
    }
    EXPECT_EQ(LuaMgr::DoString("return table.concat(tips, ' ')").at(0).As<std::string>(), "1305:3 1304:20");
}

TEST_F(Run, MeasuresDistancesOnTheGround) {
    const NPCTools& npcs = *NPCTools::Instance();
    const Vec3 four = player->GetPosition() + Vec3(4, 50, 0);
    EXPECT_TRUE(npcs.bInArea(four, 3));
    EXPECT_FALSE(npcs.bInAreaEx(four, 3));
    EXPECT_TRUE(npcs.bInAreaEx(four, 4));
}

}  // namespace
