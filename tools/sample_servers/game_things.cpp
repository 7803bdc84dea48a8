// Portals, plants and drops: what players walk through, gather and pick up.
#include <utility>

#include "sample_servers/game_world.h"

namespace sample {
namespace {

using Type = GameObject::Type;

constexpr float kReach = 10;  // metres between a player and the thing

class Things final : public GamePart {
public:
    explicit Things(GameWorld& w) : GamePart(w) {
        w.Hear<MsgData_cStructDef>(
            [this](GamePlayer& player, const MsgData_cStructDef& request) { OnTrigger(player, request); });
        w.Hear<MsgData_cPickUpItem>(
            [this](GamePlayer& player, const MsgData_cPickUpItem& request) { OnPickUp(player, request); });
    }

    void Advance(double) override {
        for (auto& [id, player] : world.players)
            if (player.gathers && world.now >= player.gathered) Gather(player.gathers);
    }

private:
    void OnTrigger(GamePlayer& player, const MsgData_cStructDef& trigger) {
        constexpr i32 kMissing = -1, kLevelTooLow = -2;
        MsgData_sStructDefResult answer;
        answer.cID = trigger.cID;
        const GameObject& body = world.objects.at(player.id);
        const GameObject* thing = world.Find(trigger.cID);
        const float distance = thing ? glm::distance(thing->at, body.at) : 0;
        if (world.now < world.refuses || !thing || thing->map != body.map || player.IsAway() || body.Dead() ||
            distance > kReach) {
            answer.result = kMissing;
            return world.Tell(player, answer);
        }
        if (thing->type == Type::Collection) {
            const auto kind = world.content.collections.find(thing->kind);
            player.gathers = thing->id;
            player.gathered = world.now + (kind != world.content.collections.end() ? kind->second.seconds : 1);
            return;
        }
        const auto portal = world.content.portals.find(thing->kind);
        if (thing->type != Type::Portal || portal == world.content.portals.end() ||
            !world.content.maps.contains(portal->second.targetMap)) {
            answer.result = kMissing;
        } else if (player.level < portal->second.level) {
            answer.result = kLevelTooLow;
        }
        world.Tell(player, answer);
        if (answer.result == 0)
            world.Send(player, portal->second.targetMap, world.Entrance(portal->second.targetMap));
    }

    // Friends who gather the same plant all get it, as soon as the first of them is done.
    void Gather(i64 id) {
        MsgData_sStructDefResult answer;
        answer.cID = id;
        GameObject* thing = world.Find(id);
        const auto& kinds = world.content.collections;
        if (!thing) answer.result = -1;
        for (auto& [_, player] : world.players) {
            if (player.gathers != id) continue;
            player.gathers = 0;
            world.Tell(player, answer);
            // Clang 14 captures `player` only by name.
            if (thing) world.EachPart([&, &player = player](GamePart& part) { part.OnGather(player, *thing); });
            if (thing && kinds.contains(thing->kind)) world.Give(player, kinds.at(thing->kind).items);
        }
        if (thing) thing->returns = world.now + GameWorld::kReturns;
    }

    void OnPickUp(GamePlayer& player, const MsgData_cPickUpItem& pick) {
        constexpr i32 kMissing = -1, kBagFull = -3;
        MsgData_sPickUpItem answer;
        for (const i64 id : pick.IDs) {
            auto result = std::make_shared<PickUpItem_Result>();
            result->ID = id;
            const GameObject* item = world.Find(id);
            if (world.now < world.refuses || !item || item->type != Type::Item || item->target != player.id)
                result->Result = kMissing;
            else if (world.Give(player, item->kind, 1))
                world.objects.erase(id);
            else
                result->Result = kBagFull;
            answer.Data.push_back(std::move(result));
            ++answer.DataSize;
        }
        world.Tell(player, answer);
    }
};

}  // namespace

std::unique_ptr<GamePart> MakeThings(GameWorld& world) { return std::make_unique<Things>(world); }

}  // namespace sample
