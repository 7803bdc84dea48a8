// The dungeon of a quest. Ten seconds after the boss has died, all players in it return to where they came from.
// They can also leave earlier.
#include "sample_servers/game_world.h"

namespace sample {
namespace {

constexpr int kDungeon = 1004, kBoss = 2003;
constexpr double kStays = 10;  // seconds after the boss's death, enough to pick up its drop
enum State : u8 { kWon = 0, kBegins = 2 };

class Dungeon final : public GamePart {
public:
    explicit Dungeon(GameWorld& w) : GamePart(w) {
        w.Hear<MsgData_cDungeonQuestEnter>([this](GamePlayer& player, const MsgData_cDungeonQuestEnter&) {
            const GameObject& body = world.objects.at(player.id);
            if (player.IsAway() || body.Dead() || body.map == kDungeon) return;
            if (!world.content.maps.contains(kDungeon)) return;
            visits[player.id] = {body.map, body.at};
            Tell(player, kBegins);
            world.Send(player, kDungeon, world.content.maps.at(kDungeon).spawn);
        });
        w.Hear(MsgData_cDungeonQuestQuit::kId, [this](GamePlayer& player) {
            if (const auto visit = visits.find(player.id); visit != visits.end()) visit->second.ends = world.now;
        });
    }

    void OnKill(GamePlayer&, const GameObject& monster) override {
        if (monster.map != kDungeon || monster.kind != kBoss) return;
        for (auto& [id, visit] : visits) {
            if (world.objects.at(id).map != kDungeon) continue;  // the player is in the arena
            visit.ends = world.now + kStays;
            Tell(world.players.at(id), kWon);
        }
    }
    void OnLeave(GamePlayer& player) override {
        const auto visit = visits.extract(player.id);
        GameObject& body = world.objects.at(player.id);
        if (!visit || body.map != kDungeon) return;
        body.map = visit.mapped().map;
        body.at = visit.mapped().at;
    }
    void Advance(double) override {
        for (auto visit = visits.begin(); visit != visits.end();) {
            const auto& [id, stay] = *visit;
            GamePlayer& player = world.players.at(id);
            if (stay.ends == 0 || world.now < stay.ends || player.IsAway() || world.objects.at(id).Dead()) {
                ++visit;
                continue;
            }
            world.Send(player, stay.map, stay.at);
            visit = visits.erase(visit);
        }
    }

private:
    struct Visit {
        int map = 0;
        engine::Vec2 at{};  // where the player was before the dungeon
        double ends = 0;    // when the player is sent back; 0: not yet known
    };
    void Tell(const GamePlayer& player, State state) {
        MsgData_sDungeonQuestStateUpdate update;
        update.state = state;
        world.Tell(player, update);
    }

    std::map<i64, Visit> visits;  // by player id
};

}  // namespace

std::unique_ptr<GamePart> MakeDungeon(GameWorld& world) { return std::make_unique<Dungeon>(world); }

}  // namespace sample
