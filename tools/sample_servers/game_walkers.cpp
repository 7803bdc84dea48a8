// Characters whom the server leads around (the column "route" in t_npc), and a visitor of the fairground: another
// player with wings and a magic key.
#include "sample_servers/game_world.h"

namespace sample {
namespace {

using Vec2 = engine::Vec2;

constexpr double kRests = 3;  // seconds at each place
constexpr int kFairground = 1005, kCloudWing = 1, kLantern = 1;
const std::vector<Vec2> kVisit{{14, 56}, {34, 56}};

class Walkers final : public GamePart {
public:
    explicit Walkers(GameWorld& w) : GamePart(w) {
        for (auto& [id, object] : w.objects)
            if (const auto kind = w.content.npcs.find(object.kind);
                object.type == GameObject::Npc && kind != w.content.npcs.end() && !kind->second.route.empty())
                Lead(object, kind->second.route);
        if (!w.content.maps.contains(kFairground)) return;
        GamePlayer& visitor = w.AddPlayer("Ping the traveller", kFairground, kVisit[0]);
        visitor.fashion = w.content.fashion;
        visitor.wing = kCloudWing;
        visitor.magicKey = kLantern;
        Lead(w.objects.at(visitor.id), kVisit);
    }

    void Advance(double) override {
        for (auto& [id, walk] : walks) {
            GameObject& walker = world.objects.at(id);
            if (walker.at != walker.goal) walk.leaves = world.now + kRests;
            if (world.now < walk.leaves) continue;
            walk.next = (walk.next + 1) % walk.route.size();
            world.GoTo(walker, walk.route[walk.next]);
        }
    }

private:
    struct Walk {
        std::vector<Vec2> route;
        std::size_t next = 0;
        double leaves = 0;  // world time
    };
    void Lead(GameObject& walker, const std::vector<Vec2>& route) {
        constexpr float kSpeed = 4;
        walker.speed = kSpeed;
        walks[walker.id] = {.route = route};
    }
    std::map<i64, Walk> walks;
};

}  // namespace

std::unique_ptr<GamePart> MakeWalkers(GameWorld& world) { return std::make_unique<Walkers>(world); }

}  // namespace sample
