// Phone calls, tunnels and hitches: whatever a player has ordered must still happen afterwards.
#include "client/mix.h"
#include "client/play.h"
#include "combat/buff.h"
#include "core/game_event.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "navigation/paths/auto_path_find_mgr.h"
#include "net/manager.h"

namespace {

using engine::Vec2;
using engine::Vec3;

class Interruptions : public Mixed<Play>, public testing::WithParamInterface<int> {
protected:
    static const std::vector<Trouble<Interruptions>> kTroubles;

    void SetUp() override {
        Play::SetUp();
        Rest();
        world.With([](sample::GameWorld& w) {
            // The bandit chief stuns players, which rightly ends a journey.
            std::erase_if(w.objects, [](const auto& object) { return object.second.kind == 2003; });
            for (auto& [id, object] : w.objects) object.attack = 0;  // a bite costs 1 health
        });
    }

    // ---- what interrupts the player

    bool IsConnected() { return world.server.IsOpen(Me().connection) && CoreEntry::netMgr()->IsNetConnectted(); }
    // A client that returns without a connection logs in again, which ends all orders.
    void TakeCall() {
        ASSERT_TRUE(Until([&] { return IsConnected(); }, 100)) << Lines();
        engine::SetPaused(true);
        Wait(Pick({1, 5, 30}));
        engine::SetPaused(false);
    }
    void LoseConnection() {
        const double end = world.now + Pick({0, 1, 5});
        do {
            world.server.Cut();
            Run(kFrame);
        } while (world.now < end);
    }
    // Nothing arrives on either side until the network works again.
    void StallNetwork() {
        world.server.Stall(true);
        world.server.Disturb([](i16) { return sample::GameServer::Fate::ComesLate; });
        Wait(Pick({0.5, 2, 4}));
        world.With([](sample::GameWorld& w) {  // under its lock, so that no newer message overtakes the late ones
            w.server.Disturb({});
            w.server.SendLate();
            w.server.Stall(false);
        });
    }
    void ShowLongFrames() {
        for (std::size_t left = 1 + Pick(3); left > 0; --left) {
            const double seconds = Pick({0.3, 1, 2});
            for (double passed = 0; passed < seconds; passed += kFrame) world.Advance(kFrame);
            Step(seconds, seconds);
        }
    }
    // The server puts the player back to where he was a moment ago.
    void CorrectPlace() {
        const GameObject before = Body();
        Wait(Pick({0.2, 1, 2}));  // after more than 30 m, it would count as a transfer
        world.With([&](sample::GameWorld& w) {
            GameObject* body = w.Find(before.id);
            if (body && body->map == before.map && !w.players.at(before.id).loads) w.PutAt(*body, before.at);
        });
    }
    void Interrupt() {
        for (std::size_t left = 1 + Pick(4); left > 0; --left) {
            Wait(Pick({0.3, 2, 5, 10}));
            Disturb(kTroubles);
        }
    }

    // ---- what the player orders

    struct Goal {
        int map = 0;
        Vec2 at{};
    };
    void Travel() {
        constexpr int kFairground = 1005;
        static const Goal kGoals[] = {{kQingyun, {18, 46}},   {kQingyun, {66, 52}}, {kQingyun, {50, 16}},
                                      {kRidge, {18, 18}},     {kRidge, {77, 78}},   {kFairground, {14, 46}},
                                      {kFairground, {32, 34}}};
        GoTo(kGoals[Pick(std::size(kGoals))], [&] { Interrupt(); });
    }
    void Fight() {
        GoTo({kQingyun, {50, 40}}, [] {});
        mix += " fights:";
        CoreEntry::gAutoAIMgr()->SetAutoFight(true);
        Interrupt();
        int kills = 0;
        Listeners events;
        events.On(GE_MONSTER_DEATH, [&](GameEvent, EventArg) { ++kills; });
        EXPECT_TRUE(Until([&] { return kills > 0; }, 110)) << "Auto-fight has ended";
        CoreEntry::gAutoAIMgr()->SetAutoFight(false);
        ExpectAgreement();
    }
    template <class F>
    void GoTo(const Goal& there, F&& interrupt) {
        mix += engine::Format(" to {0}, {1} on map {2}:", there.at.x, there.at.y, there.map);
        // The walk to a portal ends there for the scripts, but the journey goes on.
        const int expected = there.map == Body().map ? 0 : 1;
        std::vector<int> reports;
        goal = there;
        hasArrived = false;
        world.With([id = Me().id](sample::GameWorld& w) {
            constexpr int kEnraged = 503;  // a buff that lasts for a minute
            w.EachPart([&](sample::GamePart& part) { part.OnUse(w.players.at(id), {.buff = kEnraged}); });
        });
        CoreEntry::gAutoPathFindMgr()->AutoMoveToPos(
            {goal.at.x, 0, goal.at.y}, goal.map, [&](int result, EventParameterPtr) { reports.push_back(result); },
            nullptr, 1.5f, false);
        interrupt();
        EXPECT_TRUE(Until([&] { return hasArrived; }, 120))
            << "The journey ends at " << Place().x << ", " << Place().y << " on map " << Body().map;
        Until([&] { return !reports.empty(); }, 30);  // the server may have put the player back once more
        Wait(1);
        EXPECT_EQ(reports, std::vector{expected});
        ExpectAgreement();
    }
    // The server decides whether the player has arrived. He may leave again by himself, to strike back.
    void Run(double dt) override {
        Play::Run(dt);
        world.With([id = Me().id](sample::GameWorld& w) {
            GameObject* body = w.Find(id);
            if (!body || body->hp > 100) return;
            body->hp = body->maxHp;  // the player survives many bites
            w.TellHealth(*body);
        });
        if (hasArrived || !goal.map) return;
        const GameObject body = Body();
        hasArrived = body.map == goal.map && glm::distance(body.at, goal.at) < 2;
    }

    // ---- afterwards

    Vec2 Place() {
        const Vec3 at = Player() ? Player()->GetPosition() : Vec3(0);
        return {at.x, at.z};
    }
    // Returns what the client shows of the player differently from the server.
    std::string Difference() {
        const GameObject body = Body();
        if (!Player() || !IsInMap(body.map)) return "the player is not on the map";
        if (const float off = glm::distance(Place(), body.at); off > 1) return engine::Format("place: {0} m", off);
        if (Own().CurHP() != i64(body.hp)) return engine::Format("health: {0}, not {1}", Own().CurHP(), body.hp);
        std::set<i64> shown, real;
        for (const auto& buff : Player()->GetBufflist()) shown.insert(buff->mBuffId);
        for (const sample::Buff& buff : body.buffs) real.insert(buff.id);
        if (shown != real) return engine::Format("buffs: {0}, not {1}", shown.size(), real.size());
        const CActorObject* target = Player()->m_SelectTargetObject.Get();
        if (!target) return {};
        const Vec3 at = target->GetPosition();
        return world.With([&](sample::GameWorld& w) -> std::string {
            const GameObject* other = w.Find(target->serverID);
            if (!other || other->Dead()) return "the target is gone";
            const float off = glm::distance({at.x, at.z}, other->at);
            return off < 3 ? "" : engine::Format("the target's place: {0} m", off);
        });
    }
    // The client may notice a lost connection only when a heartbeat stays unanswered.
    void ExpectAgreement() {
        EXPECT_TRUE(Until([&] { return IsConnected() && Difference().empty(); }, 100)) << Difference();
    }

    static constexpr double kFrame = 0.05;
    Goal goal;  // of the latest journey
    bool hasArrived = false;
};

const std::vector<Trouble<Interruptions>> Interruptions::kTroubles{
    {"call", &Interruptions::TakeCall},
    {"connection lost", &Interruptions::LoseConnection},
    {"network stalled", &Interruptions::StallNetwork},
    {"long frames", &Interruptions::ShowLongFrames},
    {"place corrected", &Interruptions::CorrectPlace},
};

TEST_P(Interruptions, EndWithTheOrderFulfilled) {
    BeginMix(GetParam());
    for (int i = 0; i < 3 && !HasFailure(); ++i) Pick(3) ? Travel() : Fight();
    if (HasFailure()) ADD_FAILURE() << mix << "\n" << Lines();
    ExpectErrorsOfLostLinks();
}

INSTANTIATE_TEST_SUITE_P(Mixes, Interruptions, testing::Range(Seeds(3).first, Seeds(3).second + 1));

}  // namespace
