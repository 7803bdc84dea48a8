// Pets. Each player gets one at a certain level, and better ones later. It follows the player and attacks monsters
// that hunt the player.
#include "sample_servers/game_world.h"

namespace sample {
namespace {

constexpr float kNear = 3, kFar = 15, kSpeed = 6;
constexpr double kPause = 2;  // seconds between two attacks

class Pets final : public GamePart {
public:
    using GamePart::GamePart;

    void OnLeave(GamePlayer& player) override {
        if (const auto pet = pets.extract(player.id)) world.objects.erase(pet.mapped());
    }
    void Advance(double) override {
        for (auto& [id, player] : world.players) {
            const auto body = world.objects.find(id);
            if (body == world.objects.end()) continue;
            if (GameObject* pet = PetOf(player)) Lead(*pet, player, body->second);
        }
    }

private:
    // Returns the last pet whose level the player has reached. It replaces the one before.
    GameObject* PetOf(const GamePlayer& player) {
        int kind = 0, level = 0;
        for (const auto& [id, pet] : world.content.pets)
            if (pet.level <= player.level && pet.level >= level) kind = id, level = pet.level;
        if (!kind) return nullptr;
        i64& own = pets[player.id];
        if (const auto pet = world.objects.find(own); pet != world.objects.end()) {
            if (pet->second.kind == kind) return &pet->second;
            world.objects.erase(pet);
        }
        GameObject& pet = world.Add(GameObject::Pet, kind, 0, {});
        pet.owner = player.id;
        pet.speed = kSpeed;
        pet.attack = world.content.pets.at(kind).attack;
        own = pet.id;
        return &pet;
    }

    void Lead(GameObject& pet, const GamePlayer& player, const GameObject& owner) {
        const int map = player.IsAway() ? 0 : owner.map;  // 0: the pet is in no map
        const engine::Vec2 beside = owner.at + engine::Vec2(1, -1);
        if (pet.map != map) {
            pet.map = map;
            pet.at = pet.goal = beside;
            return;
        }
        if (glm::distance(pet.at, owner.at) > kFar) return world.PutAt(pet, beside);
        const int skill = world.content.pets.at(pet.kind).skill;
        for (auto& [id, prey] : world.objects) {
            if (prey.type != GameObject::Monster || prey.target != owner.id || prey.map != map || prey.Dead() ||
                !prey.There())
                continue;
            // The pet attacks from the side, not out of its owner's legs.
            const engine::Vec2 way = prey.at - owner.at;
            Follow(pet, prey.at, prey.at + engine::Vec2(way.y, -way.x));
            // It bites only once it stands. On the clients a walking pet is somewhat ahead, and would jump back.
            if (pet.at != pet.goal || world.now < pet.nextCast) return;
            pet.nextCast = world.now + kPause;
            return world.Cast(pet, skill, id, prey.at);
        }
        if (glm::distance(pet.at, owner.at) > kNear) Follow(pet, owner.at, pet.at);
    }
    // Stops 1.5 units before the target, on the side of `from`. Sends a new path only when the goal has moved by
    // more than one unit.
    void Follow(GameObject& pet, engine::Vec2 to, engine::Vec2 from) {
        if (from == to) return;
        const engine::Vec2 goal = to + glm::normalize(from - to) * 1.5f;
        if (glm::distance(goal, pet.goal) > 1) world.GoTo(pet, goal);
    }

    std::map<i64, i64> pets;  // ids of the pets, by the player's id
};

}  // namespace

std::unique_ptr<GamePart> MakePets(GameWorld& world) { return std::make_unique<Pets>(world); }

}  // namespace sample
