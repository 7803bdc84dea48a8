// The master at the fairground: another player, who casts the fairground's skills in turn. Also moves the targets
// of skills that pull or throw them. Clients show that by themselves.
#include "sample_servers/game_world.h"

namespace sample {
namespace {

using engine::Vec2;

constexpr int kFairground = 1005, kFirstSkill = 10701;
constexpr double kRests = 2.5;  // seconds between a cast and the monsters' way back
constexpr float kNear = 7;      // metres from the master

class Master final : public GamePart {
public:
    explicit Master(GameWorld& w) : GamePart(w) {
        if (w.content.maps.contains(kFairground) && w.content.skills.contains(kFirstSkill))
            master = w.AddPlayer("Master Bai", kFairground, {50, 82}).id;
    }

    void OnHit(const GameObject& attacker, GameObject& target, int id) override {
        const auto skill = world.content.skills.find(id);
        if (skill == world.content.skills.end() || (!skill->second.pulls && !skill->second.throws)) return;
        const Vec2 ahead(std::sin(attacker.dir), std::cos(attacker.dir));
        const Vec2 middle = attacker.at + ahead * (skill->second.pulls + skill->second.throws);
        if (glm::distance(target.at, middle) > skill->second.radius) return;
        target.at = target.goal = skill->second.pulls ? middle : attacker.at * 2.0f - target.at;
    }

    void Advance(double) override {
        GameObject* body = world.Find(master);
        if (!body || world.now < body->nextCast) return;
        body->nextCast = world.now + kRests;
        std::vector<i64> near;
        for (const auto& [id, monster] : world.objects)
            if (monster.type == GameObject::Monster && monster.map == body->map && monster.There() &&
                !monster.Dead() && glm::distance(monster.home, body->at) < kNear)
                near.push_back(id);
        if (near.empty()) return;
        if (casts = !casts; casts) {
            skill = world.content.skills.contains(skill + 1) ? skill + 1 : kFirstSkill;
            const GameObject& target = world.objects.at(near.front());
            body->Face(target.at);
            world.Cast(*body, skill, target.id, target.at);
        } else {
            for (const i64 id : near) world.GoTo(world.objects.at(id), world.objects.at(id).home);
        }
    }

private:
    i64 master = 0;
    int skill = 0;
    bool casts = false;  // otherwise the monsters walk back to their places
};

}  // namespace

std::unique_ptr<GamePart> MakeMaster(GameWorld& world) { return std::make_unique<Master>(world); }

}  // namespace sample
