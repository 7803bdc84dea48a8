// The dungeons of quests. Ten seconds after the boss has died, all players in the dungeon return to where they
// came from. They can also leave earlier.
#include "sample_servers/game_world.h"

namespace sample {
namespace {

constexpr double kStays = 10;  // seconds after the boss's death, enough to pick up its drop
enum State : u8 { kWon = 0, kBegins = 2 };

class Dungeon final : public GamePart {
public:
    explicit Dungeon(GameWorld& w) : GamePart(w) {
        w.Hear<MsgData_cDungeonQuestEnter>([this](GamePlayer& player, const MsgData_cDungeonQuestEnter&) {
            const GameObject& body = world.objects.at(player.id);
            const QuestKind* quest = player.dungeon;
            const auto visit = visits.find(player.id);
            const bool isInside = visit != visits.end() && body.map == visit->second.quest->dungeon;
            if (!quest || player.IsAway() || body.Dead() || isInside) return;
            const auto map = world.content.maps.find(quest->dungeon);
            if (map == world.content.maps.end()) return;
            visits[player.id] = {quest, body.map, body.at};
            Tell(player, kBegins);
            world.Send(player, map->first, world.Entrance(map->first));
        });
        w.Hear(MsgData_cDungeonQuestQuit::kId, [this](GamePlayer& player) {
            if (const auto visit = visits.find(player.id); visit != visits.end()) visit->second.ends = world.now;
        });
    }

    void OnKill(GamePlayer& player, const GameObject& monster) override {
        const auto visit = visits.find(player.id);
        if (visit == visits.end() || monster.map != visit->second.quest->dungeon ||
            monster.kind != visit->second.quest->target)
            return;
        visit->second.ends = world.now + kStays;
        Tell(player, kWon);
    }
    void OnLeave(GamePlayer& player) override {
        const auto visit = visits.extract(player.id);
        GameObject& body = world.objects.at(player.id);
        if (!visit || body.map != visit.mapped().quest->dungeon) return;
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
        const QuestKind* quest = nullptr;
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
