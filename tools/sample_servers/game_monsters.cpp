// What monsters do: they hunt players, strike them, and go home.
#include <random>

#include "sample_servers/game_world.h"

namespace sample {
namespace {

// A monster hunts players who attack it or come nearer than `kNotices` to its home, until they are farther from
// its home than `kGivesUp`.
constexpr float kNotices = 6, kGivesUp = 25;

class Monsters final : public GamePart {
public:
    explicit Monsters(GameWorld& w) : GamePart(w) {
        w.Hear<MsgData_cQueryMonsterByPosition>(
            [this](GamePlayer& player, const MsgData_cQueryMonsterByPosition& asked) {
                TellNearest(player, engine::Vec2(asked.x, asked.y) / 1000.0f);
            });
    }

    void Advance(double) override {
        for (auto& [id, monster] : world.objects)
            if (monster.type == GameObject::Monster && monster.There() && !monster.Dead() && !monster.casts)
                Hunt(monster);
    }

private:
    // Auto-fight asks about the spawn points of a dungeon, because clients see only a part of a large map.
    void TellNearest(const GamePlayer& player, engine::Vec2 spawn) {
        MsgData_sQueryMonsterByPosition answer;
        float nearest = kGivesUp;
        for (const auto& [id, monster] : world.objects) {
            if (monster.type != GameObject::Monster || monster.map != world.objects.at(player.id).map ||
                !monster.There() || monster.Dead() || glm::distance(monster.at, spawn) > nearest)
                continue;
            nearest = glm::distance(monster.at, spawn);
            answer.num = 1;
            answer.x = engine::TruncToInt(monster.at.x * 1000);
            answer.y = engine::TruncToInt(monster.at.y * 1000);
        }
        world.Tell(player, answer);
    }
    void Hunt(GameObject& monster) {
        // After a preparation, the clients still have to show the blow. A walk or another cast would end it.
        if (monster.Is(&BuffKind::scares) || world.SkillOf(monster.shows).delay > 0) return;
        const bool isHeld = monster.Is(&BuffKind::holds);
        const auto canHunt = [&](const GameObject* prey, float distance) {
            const auto player = prey ? world.players.find(prey->id) : world.players.end();
            return player != world.players.end() && !player->second.IsAway() && !prey->Dead() &&
                   prey->map == monster.map && glm::distance(prey->at, monster.home) <= distance &&
                   !world.content.maps.at(prey->map).IsRefuge(prey->at);
        };
        GameObject* prey = world.Find(monster.target);
        if (!canHunt(prey, kGivesUp)) {
            if (isHeld) return;  // it can't go home yet
            if (monster.target) {
                monster.target = 0;
                if (!prey || !prey->Dead())
                    monster.hp = monster.maxHp;  // heals when it gives up, not after a kill
                world.TellHealth(monster);
                world.GoTo(monster, monster.home);
            }
            prey = nullptr;
            for (const auto& [id, player] : world.players)
                if (GameObject* body = world.Find(id); canHunt(body, kNotices)) prey = body;
            if (!prey) return;
            monster.target = prey->id;
        }
        const auto kind = world.content.monsters.find(monster.kind);
        if (kind == world.content.monsters.end() || kind->second.skills.empty()) return;
        const auto& skills = kind->second.skills;
        const int skillID = skills[chance() % skills.size()];
        const SkillKind& skill = world.SkillOf(skillID);
        if (glm::distance(prey->at, monster.at) > skill.reach) {
            if (isHeld) return;
            // Stops a little before the prey, and some degrees to a side that depends on its id: monsters that
            // follow a player would otherwise end up on one spot. While it walks, it gets a new path only when the
            // goal has moved by more than one unit.
            const engine::Vec2 back = glm::normalize(monster.at - prey->at);
            const float side = float(monster.id % 5 - 2) * 0.6f;  // radians
            const engine::Vec2 turned(back.x * std::cos(side) - back.y * std::sin(side),
                                      back.x * std::sin(side) + back.y * std::cos(side));
            const engine::Vec2 to = prey->at + turned * (skill.reach * 0.8f);
            if (monster.at == monster.goal || glm::distance(to, monster.goal) > 1) world.GoTo(monster, to);
            return;
        }
        if (world.now < monster.nextCast || monster.Is(skill.plain ? &BuffKind::disarms : &BuffKind::silences))
            return;
        const double pause = std::max(1500, skill.cooldown) / 1000.0;
        monster.nextCast = world.now + (monster.Is(&BuffKind::hastens) ? pause / 2 : pause);
        monster.Face(prey->at);
        world.Cast(monster, skillID, prey->id, prey->at);
    }

    std::mt19937 chance{1};
};

}  // namespace

std::unique_ptr<GamePart> MakeMonsters(GameWorld& world) { return std::make_unique<Monsters>(world); }

}  // namespace sample
