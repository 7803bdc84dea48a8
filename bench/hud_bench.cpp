// Goals for what floats over the scene: 200 HP bars and 50 flying numbers take less than 0.3 ms per frame. A hit
// on 50 enemies takes less than 0.5 ms and creates no objects once the pools are filled.
#include <benchmark/benchmark.h>

#include "actor/player_hp.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "hud/bars/hp_bar.h"
#include "hud/bars/hp_bar_manager.h"
#include "hud/hud_world.h"
#include "hud/texts/fly_text_manager.h"
#include "messages/skills.h"

namespace {

// The test fixture for the HUD, used without a test. Only `Step` advances its real-time clock, so texts don't end
// during `engine::Frame`.
struct Crowd : WithHud<Actors> {
    Crowd() {
        SetUp();
        HPBarManager::Instance()->RegisterGameEventListener();
        flying = engine::FindAny<VRN_FlyTextManager>();
        flying->ActiveFlyTextCountLimit = 50;
    }
    ~Crowd() override { TearDown(); }
    void TestBody() override {}
    using Actors::NewActor;
    using Actors::Step;
    using WithHud::scene;
    VRN_FlyTextManager* flying;
};

void FrameOfBarsAndNumbers(benchmark::State& state) {
    Crowd crowd;
    HudPool<HPBar> bars("UI/Templates/HPBar/ItemHPBarMonster");
    const auto count = std::size_t(state.range(0));
    for (std::size_t i = 0; i < count; ++i) {
        engine::SceneObject* owner = engine::NewObject("owner");
        engine::NewObject("E_top", owner->node());
        owner->node()->SetPosition({float(i % 20) - 10, 0, float(i / 20)});
        bars.Take(HPBarManager::Instance()->HPBarRoot())->Init(owner, 1, 1, false);
        crowd.flying->ShowText(owner, "123", FlyTextType::MonsterNormal, 0);
    }
    float x = 0;
    for (auto _ : state) {
        crowd.scene->node()->SetPosition({x += 0.01f, 0, -10});
        engine::Frame(0.0001);
    }
}
BENCHMARK(FrameOfBarsAndNumbers)->Arg(0)->Arg(200)->Unit(benchmark::kMicrosecond);

void AreaHit(benchmark::State& state) {
    Crowd crowd;
    std::vector<Fighter*> enemies;
    for (int i = 0; i < 50; ++i) enemies.push_back(crowd.NewActor(AT_MONSTER, {float(i % 10), 0, float(i / 10)}));
    const auto hit = [&] {
        for (Fighter* enemy : enemies) {
            auto effect = std::make_shared<MsgData_sCastEffect>();
            effect->TargetID = enemy->serverID;
            effect->Damage = 12;
            Fire(GE_SC_SKILLEFFECT, EventParameter::Get(effect));
            enemy->mHealth->ShowHPBar(5);
        }
    };
    hit();
    const std::size_t made = HPBarManager::Instance()->HPBarRoot()->ChildCount();
    for (auto _ : state) {
        state.PauseTiming();
        crowd.Step(6, 0.5);
        state.ResumeTiming();
        hit();
    }
    state.counters["new"] = double(HPBarManager::Instance()->HPBarRoot()->ChildCount() - made);
}
BENCHMARK(AreaHit)->Unit(benchmark::kMicrosecond);

}  // namespace
