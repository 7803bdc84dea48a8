// The dungeon of a quest. Ten seconds after the boss has died, the player returns to where they came from.
#include "sample_servers/game_world.h"

namespace sample {
namespace {

constexpr int kDungeon = 1004, kBoss = 2003;
constexpr double kStays = 10;  // seconds after the boss's death, enough to pick up its drop
enum State : u8 { kWon = 1, kBegins = 2 };

class Dungeon final : public GamePart {
public:
    explicit Dungeon(GameWorld& w) : GamePart(w) {
        w.Hear<MsgData_cDungeonQuestEnter>([this](GamePlayer& player, const MsgData_cDungeonQuestEnter&) {
            const GameObject& body = world.objects.at(player.id);
            if (player.loads || player.playsAlone || body.Dead() || body.map == kDungeon) return;
            visits[player.id] = {body.map, body.at};
            Tell(player, kBegins);
            world.Send(player, kDungeon, world.content.maps.at(kDungeon).spawn);
        });
    }

    void OnKill(GamePlayer& player, const GameObject& monster) override {
        const auto visit = visits.find(player.id);  // no visit when the player came by teleport
        if (visit == visits.end() || monster.map != kDungeon || monster.kind != kBoss) return;
        visit->second.ends = world.now + kStays;
        Tell(player, kWon);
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
            if (stay.ends == 0 || world.now < stay.ends || player.loads || player.playsAlone ||
                world.objects.at(id).Dead()) {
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
        double ends = 0;    // when the player is sent back; 0: the boss is alive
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
