/*
 * Times frames, arrivals and casts in a scene full of monsters. The fixture writes the table rows,
 * clip and object files for one kind of monster and one skill, then opens the scene. The
 * benchmarks bring monsters in and move them by firing events, and `Step` lets the world act on
 * them, so each benchmark that fires an enter event steps before it relies on the actors. Orders
 * to a whole crowd are given while the timing is paused, except in the benchmark of the dense
 * crowd, where they are part of the frame.
 */
#include <benchmark/benchmark.h>

#include "actor/actor_object_mgr.h"
#include "actor/states/states_attack.h"
#include "allocations.h"
#include "combat/skill_base.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/physics/physics.h"
#include "kit/actors.h"
#include "messages/scene.h"
#include "script/gamedb/game_db_mgr.h"
#include "world/actor_loader.h"
#include "world/actor_msg_mgr.h"
#include "world/preload_pool.h"

namespace {

// Links the monster's table row with the `ConfigID` in its enter message; both have to use the
// same number.
constexpr int kWolf = 2001;

// The test fixture `Actors`, used without a test.
struct Battlefield : Actors {
    Battlefield() {
        // The flag is static and outlives the fixture, so the destructor sets it back to true.
        CommonTools::textEncode = false;
        SetUp();
        Row("GetMonsterCfg", kWolf, "modelId = 2, scale = 1, name = 'wolf', level = 3");
        Row("GetCampCfg", 1, "faction2 = 2");
        ShipClip("attack", 1);
        ShipFile("Skill/SkillBase.sceneobject", R"({"components": [{"class": "VRN_SkillBase"}]})");
        ShipFile("Skill/Cell/damage.sceneobject", R"({"components": [{"class": "VRN_DamageCell"}]})");
        // The rows refer to one another by number: skill 7 leads to action row 7, whose animation
        // is the clip shipped above, and to effect row 1. A changed number has to be changed in
        // all of them.
        Row("GetSkillTable", 7,
            "id = 7, skillDisplayID = 7, skill_action = '7', subtype = 1, e_type_1 = 1, faction_limit = 4, "
            "effect_1 = 1");
        Row("GetSkillActionTable", 7, "animation = 'attack'");
        Row("GetEffectTable", 1, "range = 2, distance = 10, max_num = 9");
        // The cell is put into the skill's entry three times, which is what gives every cast of
        // skill 7 three cells.
        const std::string cell = R"(<damage prefabPath="Skill/Cell/damage" type="1" hitTime="0.5"/>)";
        ShipFile("Data/skill/SkillClassDisplayDesc.xml",
                 R"(<root><s skillID="7" prefabPath="Skill/SkillBase">)" + cell + cell + cell + "</s></root>");
        // Has to come after the rows and files above, since this is where the data is loaded.
        CoreEntry::gGameDBMgr()->loadDatas(0);
        CoreEntry::gObjPoolMgr()->PushToPool(2, 1000, false);
        // The result isn't used. The call makes sure that the manager exists before the scene
        // events below are fired.
        CoreEntry::gSceneObjMgr();
        Step();
        Fire(GE_BEGIN_LOADSCENE);
        Fire(GE_AFTER_LOADSCENE);
    }
    ~Battlefield() override {
        TearDown();
        CommonTools::textEncode = true;
    }
    void TestBody() override {}
    using Actors::NewMainPlayer;
    using Actors::Step;

    // Places the monsters on a grid with 20 columns: id 45 gets x = 5 * 3000 and y = 2 * 3000.
    // Messages count in hundredths of a metre, so neighbours are 30 m apart.
    static MsgData_sSceneObjectEnterMonster Wolf(std::int64_t id) {
        MsgData_sSceneObjectEnterMonster wolf;
        wolf.Guid = id;
        wolf.ObjType = 2;
        wolf.PosX = int(id % 20) * 3000;
        wolf.PosY = int(id / 20) * 3000;
        wolf.ConfigID = kWolf;
        wolf.CurHp = wolf.MaxHp = 1e9;
        wolf.Speed = 3000;
        return wolf;
    }
    // Packs the record and hands it over as a buffer of bytes, so the cost of unpacking is part of
    // what `EnterBurst` measures.
    static void Enter(std::int64_t id) {
        const auto in = std::make_shared<NetReadBuffer>();
        NetWriteBuffer out;
        Wolf(id).pack(out);
        in->SetBuff({out.Data(), out.Data() + out.Length()});
        in->maxpos = out.Length();
        Fire(GE_OBJ_ENTER_SCENE, [&](EventParameter& p) { p.objParameter = engine::Value(in); });
    }
    static std::vector<engine::Ref<CActorObject>> Wolves() {
        return CoreEntry::gActorMgr()->GetAllMonsterActors();
    }
};

int Casts() {  // returns how many casts are in progress
    int casts = 0;
    for (const auto& wolf : Battlefield::Wolves()) {
        // Counts a wolf only if it has an attack state, that state holds a skill and the skill
        // still has cells. The checks run from left to right, so a missing state or skill isn't
        // dereferenced.
        const auto* attack = wolf->State<AttackState>();
        casts += attack && attack->m_curSkillBase && !attack->m_curSkillBase->m_skillCellObjectlist.empty();
    }
    return casts;
}

// One frame with 200 monsters. All of them walk, and half of them fight.
void FrameOfActors(benchmark::State& state) {
    Battlefield field;
    for (int id = 1; id <= 200; ++id) Battlefield::Enter(id);
    field.Step(1);
    int frame = 0;
    for (auto _ : state) {
        // The counter is raised before the test, so the first orders come in frame 50 and the 49
        // frames before it show monsters without orders.
        if (++frame % 50 == 0) {
            state.PauseTiming();
            int i = 0;
            for (const auto& wolf : Battlefield::Wolves()) {
                auto move = std::make_shared<MsgData_sMonsterMoveTo>();
                move->RoleID = wolf->serverID;
                move->DestX = engine::Random::Int(0, 60000), move->DestY = engine::Random::Int(0, 60000);
                Fire(GE_MONSTER_MOVE_TO, move);
                // Is true for the 1st, 3rd, 5th and so on, which makes 100 of 200 wolves attack
                // right after their order to move.
                if (++i % 2) wolf->RequestChangeState(NewState(AS_ATTACK, 7));
            }
            state.ResumeTiming();
        }
        field.Step();
    }
}
BENCHMARK(FrameOfActors)->Unit(benchmark::kMicrosecond);

// One frame with a crowd of walking monsters.
void FrameOfWalkers(benchmark::State& state) {
    Battlefield field;
    const int count = int(state.range(0));
    // An actor need not exist right after its event, so the loop below runs frames until the
    // manager lists the whole crowd. Only then does the timing start.
    for (int id = 1; id <= count; ++id) Battlefield::Enter(id);
    while (int(Battlefield::Wolves().size()) < count) field.Step();
    int frame = 0;
    for (auto _ : state) {
        // The counter is raised after the test, so the wolves get goals in the very first frame
        // and then again every 200 frames.
        if (frame++ % 200 == 0) {
            state.PauseTiming();
            for (const auto& wolf : Battlefield::Wolves()) {
                auto move = std::make_shared<MsgData_sMonsterMoveTo>();
                move->RoleID = wolf->serverID;
                // The range fits the grid of 1600 wolves: id 1600 stands in row 80, at y = 80 *
                // 3000 = 240000.
                move->DestX = engine::Random::Int(0, 60000), move->DestY = engine::Random::Int(0, 240000);
                Fire(GE_MONSTER_MOVE_TO, move);
            }
            state.ResumeTiming();
        }
        field.Step();
    }
}
BENCHMARK(FrameOfWalkers)->Arg(200)->Arg(1600)->Unit(benchmark::kMicrosecond);

// One frame with 500 monsters on 2 x 2 m, a crowd like that around a quest giver. Each gets a new goal every half
// a second.
void FrameOfCrowd(benchmark::State& state) {
    Battlefield field;
    for (int id = 1; id <= 500; ++id) Battlefield::Enter(id);
    while (Battlefield::Wolves().size() < 500) field.Step();
    for (const auto& wolf : Battlefield::Wolves()) {
        wolf->SetPosition({engine::Random::Float(0, 2), 0, engine::Random::Float(0, 2)});
        auto* body = wolf->node()->FindBelow("Body")->Add<engine::SphereCollider>();  // takes the player's taps
        body->isTrigger = true;
    }
    int frame = 0;
    for (auto _ : state) {
        const auto wolves = Battlefield::Wolves();
        // Spreads the orders evenly: frame 1 takes the wolves 1, 26, 51 and so on up to 476, which
        // are 20 per frame. After 25 frames each of the 500 has had a new goal.
        for (std::size_t i = std::size_t(++frame % 25); i < wolves.size(); i += 25) {
            auto move = std::make_shared<MsgData_sMonsterMoveTo>();
            move->RoleID = wolves[i]->serverID;
            move->DestX = engine::Random::Int(0, 200), move->DestY = engine::Random::Int(0, 200);
            Fire(GE_MONSTER_MOVE_TO, move);
        }
        field.Step();
    }
}
BENCHMARK(FrameOfCrowd)->Unit(benchmark::kMicrosecond);

// One frame with 200 idle monsters.
void IdleFrame(benchmark::State& state) {
    Battlefield field;
    for (int id = 1; id <= 200; ++id) Battlefield::Enter(id);
    // Lets the arrivals settle before the count is taken, so that their allocations aren't charged
    // to the idle frames.
    field.Step(3);
    const std::size_t before = allocations;
    for (auto _ : state) field.Step();
    state.counters["allocations"] = double(allocations - before) / double(state.iterations());
}
BENCHMARK(IdleFrame)->Unit(benchmark::kMicrosecond);

// Creates a monster from the pool. Its return to the pool isn't measured.
void ActorFromThePool(benchmark::State& state) {
    Battlefield field;
    const auto wolf = Battlefield::Wolf(1);
    for (auto _ : state) {
        // Calls the loader directly instead of firing an enter event, so neither unpacking nor
        // waiting for a frame is in the time.
        engine::SceneObject* made = CoreEntry::gSceneLoader()->LoadMonster(wolf);
        state.PauseTiming();
        auto* actor = made->Get<CActorObject>();
        // Leaves the manager before it goes back to the pool. Otherwise the manager would still
        // list an actor that is no longer in the scene.
        CoreEntry::gActorMgr()->RemoveActor(actor);
        actor->RecycleObj();
        state.ResumeTiming();
    }
}
BENCHMARK(ActorFromThePool)->Unit(benchmark::kMicrosecond);

// 500 monsters arrive at once. Measures the time until the last one is in the scene.
void EnterBurst(benchmark::State& state) {
    Battlefield field;
    for (auto _ : state) {
        for (int id = 1; id <= 500; ++id) Battlefield::Enter(id);
        while (Battlefield::Wolves().size() < 500) field.Step();
        state.PauseTiming();
        // Empties the scene for the next iteration, which uses the ids 1 to 500 again. If the old
        // wolves stayed, the loop above would end at once and measure only the events.
        Fire(GE_OBJ_CLEAR);
        field.Step();
        state.ResumeTiming();
    }
}
BENCHMARK(EnterBurst)->Unit(benchmark::kMillisecond);

// One frame with 100 casts of three cells each.
void FrameOfCasts(benchmark::State& state) {
    Battlefield field;
    for (int id = 1; id <= 100; ++id) Battlefield::Enter(id);
    field.Step(1);
    int frame = 0;
    for (auto _ : state) {
        if (frame++ % 50 == 0) {
            state.PauseTiming();
            for (const auto& wolf : Battlefield::Wolves()) wolf->RequestChangeState(NewState(AS_ATTACK, 7));
            state.ResumeTiming();
        }
        field.Step();
        // Checks once, in the tenth frame after the first order, that all 100 wolves are really
        // casting, so that a broken setup can't pass as a fast result. A run of fewer than 10
        // iterations doesn't reach the check.
        if (frame == 10 && Casts() < 100) state.SkipWithError("the casts are missing");
    }
}
BENCHMARK(FrameOfCasts)->Unit(benchmark::kMicrosecond);

// Times only the request that takes a standing wolf into its attack with skill 7. With the timing
// paused, the wolf is put back into the stand state and a frame runs, so that the next request
// starts from the same situation.
void CastFromThePool(benchmark::State& state) {
    Battlefield field;
    Battlefield::Enter(1);
    field.Step(1);
    // `front()` needs a list that isn't empty, which is why a step follows the enter event.
    CActorObject* wolf = Battlefield::Wolves().front().Get();
    for (auto _ : state) {
        wolf->RequestChangeState(NewState(AS_ATTACK, 7));
        state.PauseTiming();
        wolf->VRN_EnterState(NewState(AS_STAND));
        field.Step();
        state.ResumeTiming();
    }
}
BENCHMARK(CastFromThePool)->Unit(benchmark::kMicrosecond);

}  // namespace
