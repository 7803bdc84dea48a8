// Traps hurt the players who step on them.
#include <map>

#include "sample_servers/game_world.h"

namespace sample {
namespace {

constexpr double kRests = 2;  // seconds between two hits of one trap

class Traps final : public GamePart {
public:
    using GamePart::GamePart;

    void Advance(double) override {
        for (auto& [id, trap] : world.objects) {
            const auto kind = world.content.traps.find(trap.kind);
            if (trap.type != GameObject::Trap || kind == world.content.traps.end() || world.now < trap.nextCast)
                continue;
            for (const auto& [player, data] : world.players) {
                GameObject* body = world.Find(player);
                if (!body || data.IsAway() || body->Dead() || body->map != trap.map ||
                    glm::distance(body->at, trap.at) > kind->second.radius)
                    continue;
                trap.attack = kind->second.attack;
                trap.nextCast = world.now + kRests;
                MsgData_sTriggerTrap sprung;
                sprung.TrapRoleID = u64(id);
                world.TellAround(trap, sprung);
                world.Hit(trap, *body, 0);
            }
        }
    }
};

}  // namespace

std::unique_ptr<GamePart> MakeTraps(GameWorld& world) { return std::make_unique<Traps>(world); }

}  // namespace sample
