/*
 * Times quest messages handed straight to the task manager, and the damage arithmetic of an arena
 * fight. One fixture brings up a client with rows for 500 quests and a script listener, and each
 * benchmark builds it before its loop, so that the setup stays out of the timing. The quest
 * benchmarks pass in the list that the fixture holds; the arena benchmark leaves that list alone.
 */
#include <benchmark/benchmark.h>

#include "activities/arena/arena_fight.h"
#include "activities/quests/task_mgr.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "kit/client.h"
#include "kit/rows.h"
#include "messages/dungeons.h"
#include "messages/quests.h"

namespace {

// A player with the quests 1 to 500, each with a row, and a script that listens to every change.
struct Quests : Client {
    Quests() {
        SetUp();
        ShipScript(std::string(kit::kRowScripts) + R"(
            for id = 1, 500 do
                Rows.GetMainTask[id] = {id = id, kind = 2, questGoals = "1203,5", finishNpc = id % 50 + 1}
            end
            CoreEntry.gEventMgr:AddListener(GameEvent.GE_CC_TaskUpdate, function(_, event) last = event end)
        )");
        ScriptGlobals();
        // The count is a field of its own beside the vector, so it has to match the 500 entries
        // pushed below.
        list->questListCount = 500;
        for (int id = 1; id <= 500; ++id) {
            list->questList.push_back(std::make_shared<MsgData_sQuestInfo>());
            list->questList.back()->id = id, list->questList.back()->state = 1;
        }
    }
    ~Quests() override { TearDown(); }
    // GoogleTest leaves this method pure virtual, so the struct needs a body for it before it can
    // be created outside a test.
    void TestBody() override {}

    std::shared_ptr<MsgData_sQueryQuestResult> list = std::make_shared<MsgData_sQueryQuestResult>();
};

// Handles the list of 500 quests that arrives at login. Should take less than 2 ms.
void BM_QuestList(benchmark::State& state) {
    const Quests world;
    for (auto _ : state) TaskMgr::Instance()->OnQueryQuestResult(world.list);
}
BENCHMARK(BM_QuestList)->Unit(benchmark::kMicrosecond);

// Handles the progress of a quest, including all listeners. Should take less than 10 µs.
void BM_QuestProgress(benchmark::State& state) {
    const Quests world;
    TaskMgr::Instance()->OnQueryQuestResult(world.list);
    const auto update = std::make_shared<MsgData_sQueryUpdate>();
    update->state = 1, update->goalListCount = 1;
    update->goalsList.push_back(std::make_shared<MsgData_sQuestGoalInfo>());
    for (int step = 0; auto _ : state) {
        // `step` is read here and raised only in the next line, so both lines use the same value:
        // step 7 updates quest 8 with a count of 2.
        update->id = u32(step % 500 + 1);
        update->goalsList[0]->curCount = step++ % 5;
        TaskMgr::Instance()->OnQuestUpdate(update);
    }
}
BENCHMARK(BM_QuestProgress)->Unit(benchmark::kMicrosecond);

void BM_ArenaHit(benchmark::State& state) {
    const Quests world;
    ArenaFight fight;
    std::array<ArenaFight::Fighter, 2> both;
    for (int i = 0; i < 2; ++i) {
        both[i] = std::make_shared<MsgData_sResArenaMemVo>();
        both[i]->RoleID = i + 1, both[i]->Level = 10, both[i]->HP = 1e9, both[i]->Atk = 100;
    }
    fight.Begin(both, 0, 1);
    fight.isOver = false;
    // Fighter 0 strikes and fighter 1 takes that damage, so one iteration covers both halves of a
    // hit.
    for (auto _ : state) benchmark::DoNotOptimize(fight.Take(1, fight.Strike(0).damage));
}
BENCHMARK(BM_ArenaHit)->Unit(benchmark::kMicrosecond);

}  // namespace
