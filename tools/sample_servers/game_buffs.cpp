// Buffs. Skills give them to their targets, and some monsters become enraged below half of their health.
#include <algorithm>

#include "sample_servers/game_world.h"

namespace sample {
namespace {

class Buffs final : public GamePart {
public:
    using GamePart::GamePart;

    void OnHit(const GameObject&, GameObject& target, int skill) override {
        if (const auto kind = world.content.skills.find(skill); kind != world.content.skills.end())
            Add(target, kind->second.buff);
        const auto monster = world.content.monsters.find(target.kind);
        if (target.type == GameObject::Monster && monster != world.content.monsters.end() &&
            target.hp < target.maxHp / 2)
            Add(target, monster->second.rage);
    }
    void OnSight(GamePlayer& player, const GameObject& object) override {
        for (const Buff& buff : buffs)
            if (buff.carrier == object.id) world.Tell(player, RecordOf(buff));
    }
    void Advance(double) override {
        std::erase_if(buffs, [&](const Buff& buff) {
            const GameObject* carrier = world.Find(buff.carrier);
            if (carrier && !carrier->Dead() && world.now < buff.ends) return false;
            MsgData_sDelBuffer gone;
            gone.BufferInstanceID = buff.id;
            gone.TargetID = buff.carrier;
            gone.BufferTemplateID = buff.kind;
            if (carrier) world.TellAround(*carrier, gone);
            return true;
        });
    }

private:
    struct Buff {
        i64 id, carrier;
        int kind;
        double ends;
    };

    MsgData_sAddBuffer RecordOf(const Buff& buff) const {
        MsgData_sAddBuffer added;
        added.TargetID = buff.carrier;
        added.BufferInstanceID = buff.id;
        added.BufferTemplateID = buff.kind;
        added.Life = i32((buff.ends - world.now) * 1000);
        return added;
    }
    // Does nothing when the actor already has a buff of this kind.
    void Add(GameObject& carrier, int id) {
        const auto kind = world.content.buffs.find(id);
        if (kind == world.content.buffs.end()) return;
        for (const Buff& buff : buffs)
            if (buff.carrier == carrier.id && buff.kind == id) return;
        const Buff& buff = buffs.emplace_back(Buff{++lastId, carrier.id, id, world.now + kind->second.seconds});
        if (kind->second.hastens) carrier.hasty = buff.ends;
        if (kind->second.stuns) {
            carrier.stunned = buff.ends;
            if (carrier.type == GameObject::Monster) world.GoTo(carrier, carrier.at);
        }
        world.TellAround(carrier, RecordOf(buff));
    }

    std::vector<Buff> buffs;
    i64 lastId = 0;
};

}  // namespace

std::unique_ptr<GamePart> MakeBuffs(GameWorld& world) { return std::make_unique<Buffs>(world); }

}  // namespace sample
