// Buffs. Skills give them to their targets, items to their users, and some monsters become enraged below half of
// their health. What they do to their carriers is listed in `BuffKind`, and the world asks for it:
// `wolf.Is(&BuffKind::holds)`.
#include "sample_servers/game_world.h"

namespace sample {
namespace {

class Buffs final : public GamePart {
public:
    using GamePart::GamePart;

    void OnHit(const GameObject& attacker, GameObject& target, int skill) override {
        for (Buff& buff : target.buffs)
            if (buff.kind->sleeps) buff.ends = world.now;
        RemoveEnded(target);
        if (const auto kind = world.content.skills.find(skill); kind != world.content.skills.end())
            Give(attacker, target, kind->second);
        const auto monster = world.content.monsters.find(target.kind);
        if (target.type == GameObject::Monster && monster != world.content.monsters.end() && !target.enraged &&
            target.hp < target.maxHp / 2) {
            target.enraged = true;
            Add(attacker, target, monster->second.rage);
        }
    }
    void OnUse(GamePlayer& player, const ItemKind& item) override {
        GameObject& body = world.objects.at(player.id);
        Add(body, body, item.buff);
    }
    void OnMap(GamePlayer& player) override {
        MsgData_sAddBufferList all;
        all.TargetID = player.id;
        for (const Buff& buff : world.objects.at(player.id).buffs) {
            all.BufferList.push_back(std::make_shared<MsgData_sBuffer>(RecordOf<MsgData_sBuffer>(buff)));
            ++all.BufferCount;
        }
        world.Tell(player, all);
    }
    void OnSight(GamePlayer& player, const GameObject& object) override {
        for (const Buff& buff : object.buffs) world.Tell(player, Added(object, buff));
    }
    void Advance(double) override {
        std::erase_if(sleepers, [&](const Sleeper& sleeper) {
            if (world.now < sleeper.begins) return false;
            GameObject* carrier = world.Find(sleeper.id);
            if (carrier && !carrier->Dead()) Add(*carrier, *carrier, sleeper.row);
            return true;
        });
        for (auto& [id, object] : world.objects) {
            RemoveEnded(object);
            if (object.hp == object.maxHp) object.enraged = false;
        }
        if (world.now >= nextShow) ShowKinds();
    }

private:
    // Gives the fairground's dummies their buffs.
    void ShowKinds() {
        constexpr double kPause = 8;
        nextShow = world.now + kPause;
        for (auto& [id, object] : world.objects)
            if (const auto kind = world.content.monsters.find(object.kind);
                object.type == GameObject::Monster && kind != world.content.monsters.end() && !object.Dead())
                Add(object, object, kind->second.shows);
    }

    // Targets fall asleep when the cast is over: its hits, which clients show a little later, would wake them.
    struct Sleeper {
        i64 id;
        int row;
        double begins;
    };
    void Give(const GameObject& attacker, GameObject& target, const SkillKind& skill) {
        const auto kind = world.content.buffs.find(skill.buff);
        if (kind != world.content.buffs.end() && kind->second.sleeps)
            sleepers.push_back({target.id, skill.buff, world.now + skill.lasts});
        else
            Add(attacker, target, skill.buff);
    }

    template <class Record>
    Record RecordOf(const Buff& buff) const {
        Record record;
        record.BufferInstanceID = buff.id;
        record.BufferTemplateID = buff.row;
        record.Life = i32((buff.ends - world.now) * 1000);
        return record;
    }
    MsgData_sAddBuffer Added(const GameObject& carrier, const Buff& buff) const {
        auto added = RecordOf<MsgData_sAddBuffer>(buff);
        added.TargetID = carrier.id;
        return added;
    }
    // Does nothing when the carrier already has a buff of this kind.
    void Add(const GameObject& giver, GameObject& carrier, int row) {
        const auto found = world.content.buffs.find(row);
        if (found == world.content.buffs.end() || std::ranges::count(carrier.buffs, row, &Buff::row)) return;
        const BuffKind& kind = found->second;
        const Buff buff{++lastId, row, &kind, world.now, world.now + kind.seconds};
        carrier.buffs.push_back(buff);
        if (kind.disarms && kind.silences) world.BreakCast(carrier);
        // Clients move their players themselves.
        const bool isMonster = carrier.type == GameObject::Monster;
        if (isMonster && carrier.Is(&BuffKind::holds)) world.GoTo(carrier, carrier.at);
        world.TellAround(carrier, Added(carrier, buff));
        // The flight follows the buff, because fear ends a monster's walk on the clients.
        if (isMonster && kind.scares && !carrier.Is(&BuffKind::holds)) Flee(carrier, giver, kind.flees);
    }
    void Flee(GameObject& monster, const GameObject& giver, float distance) {
        engine::Vec2 away = monster.at - giver.at;
        if (giver.id == monster.id)  // a dummy at the fairground: it runs to and fro
            away = monster.at == monster.home ? engine::Vec2(0, 1) : monster.home - monster.at;
        if (away != engine::Vec2(0)) world.GoTo(monster, monster.at + glm::normalize(away) * distance);
    }
    void RemoveEnded(GameObject& carrier) {
        std::erase_if(carrier.buffs, [&](const Buff& buff) {
            if (!carrier.Dead() && world.now < buff.ends) return false;
            MsgData_sDelBuffer gone;
            gone.BufferInstanceID = buff.id;
            gone.TargetID = carrier.id;
            gone.BufferTemplateID = buff.row;
            world.TellAround(carrier, gone);
            return true;
        });
    }

    std::vector<Sleeper> sleepers;
    double nextShow = 0;  // world time
    i64 lastId = 0;
};

}  // namespace

std::unique_ptr<GamePart> MakeBuffs(GameWorld& world) { return std::make_unique<Buffs>(world); }

}  // namespace sample
