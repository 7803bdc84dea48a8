// The arena. The server decides in advance who wins, and the client plays the fight.
#include <algorithm>

#include "messages/dungeons.h"
#include "sample_servers/game_world.h"

namespace sample {
namespace {

// For a player at rank 100 these are the ranks 99, 101 and 102.
constexpr struct Rival {
    int place;  // how far its rank is from that of the player
    i64 id;
    std::string_view name;
} kRivals[] = {{-1, 900001, "Lan"}, {1, 900002, "Bo"}, {2, 900003, "Mei"}};
constexpr double kPrize = 100;

// Keeps one `Fight` per player and uses `playsAlone` as the sign that a fight is still to be
// settled. `Begin` decides the result and sets the flag, `Finish` clears it and pays out, and
// `End` also sends the player back.
class Arena final : public GamePart {
public:
    explicit Arena(GameWorld& w) : GamePart(w) {
        w.Hear(MsgData_cReqMeArenaInfo::kId, [this](GamePlayer& player) {
            MsgData_sResMeArenaInfo info;
            // The first access creates the entry, so a new player starts at rank 100.
            info.Rank = fights[player.id].rank;
            info.MaxChallengeTimes = 10;
            world.Tell(player, info);
        });
        w.Hear<MsgData_cReqArenaList>([this](GamePlayer& player, const MsgData_cReqArenaList& request) {
            MsgData_sResArenaList list;
            list.Type = request.Type;
            for (const auto& rival : kRivals) {
                const int rank = fights[player.id].rank + rival.place;
                // Ranks start at 1, so the player at the top isn't offered the rival above.
                if (rank < 1) continue;
                list.List.push_back(std::make_shared<MsgData_sResArenaRoleVo>());
                list.List.back()->RoleID = rival.id;
                list.List.back()->Rank = rank;
                std::ranges::copy(rival.name, list.List.back()->Name.begin());
            }
            list.Size = u32(list.List.size());
            world.Tell(player, list);
        });
        w.Hear<MsgData_cReqArenaChallenge>([this](GamePlayer& player, const MsgData_cReqArenaChallenge& request) {
            Begin(player, request.Rank);
        });
        w.Hear(MsgData_cReqExitArena::kId, [this](GamePlayer& player) { End(player); });
    }

    // A lost connection ends the fight, but doesn't change who wins.
    void OnResume(GamePlayer& player) override {
        if (player.playsAlone) End(player);
    }
    // Settles the result and puts the body back on its old map, but sends the player nowhere.
    void OnLeave(GamePlayer& player) override {
        if (player.playsAlone) Finish(player);
    }

private:
    struct Fight {
        int rank = 100;
        int count = 0;
        int map = 0;
        engine::Vec2 at{};  // where the player was before the fight
        bool wins = false;
        int prize = 0;  // the rank after a victory
    };

    std::shared_ptr<MsgData_sResArenaMemVo> Fighter(const GamePlayer& player) const {
        const GameObject& body = world.objects.at(player.id);
        auto fighter = std::make_shared<MsgData_sResArenaMemVo>();
        fighter->RoleID = player.id;
        fighter->Name = player.name;
        fighter->Level = player.level;
        fighter->Job = player.job;
        fighter->Weapon = player.weapon;
        fighter->Dress = player.coat;
        fighter->Atk = body.attack;
        fighter->HP = body.maxHp;
        fighter->CriValue = 0.5;
        std::size_t slot = 0;
        // Takes the skills in the order of the content until the slots are full; later ones are
        // left out.
        for (const auto& [id, skill] : world.content.skills)
            if (skill.professions.contains(player.job) && skill.level <= player.level &&
                slot < fighter->SkillIDs.size())
                fighter->SkillIDs[slot++] = id;
        return fighter;
    }

    // Starts a fight. The player wins the first fight, loses the second one, and so on in turn.
    void Begin(GamePlayer& player, int rank) {
        const GameObject& body = world.objects.at(player.id);
        const int arena = world.content.FirstMap(GameMap::Arena);
        Fight& fight = fights[player.id];
        if (player.IsAway() || body.Dead() || !arena) return;
        // Turns the requested rank back into an offset: 99 requested at rank 100 gives -1, which
        // is Lan.
        const auto* rival = std::ranges::find(kRivals, rank - fight.rank, &Rival::place);
        if (rival == std::end(kRivals)) rival = kRivals;  // an older list
        // The place has to be saved before the player is sent to the arena, because `Finish`
        // restores it from here.
        fight.map = body.map;
        fight.at = body.at;
        fight.wins = fight.count++ % 2 == 0;
        // A victory never worsens the rank: from 100, beating the rival at 101 leaves 100, and
        // beating the one at 99 gives 99. The lower bound keeps rank 1 from becoming 0.
        fight.prize = std::clamp(fight.rank + rival->place, 1, fight.rank);
        player.playsAlone = true;
        world.Send(player, arena, world.content.maps.at(arena).spawn);
        MsgData_sResEnterArena enter;
        enter.Result = fight.wins ? 0 : 1;
        // Two separate copies of the player. The second becomes the rival by changing its id, name
        // and fashion, so both have the same level, attack, health and skills.
        enter.List = {Fighter(player), Fighter(player)};
        enter.List[1]->RoleID = rival->id;
        enter.List[1]->FashionDress = world.content.fashion;
        // Cleared first, or the end of a longer player name would remain behind the rival's.
        enter.List[1]->Name = {};
        std::ranges::copy(rival->name, enter.List[1]->Name.begin());
        world.Tell(player, enter);
    }
    void Finish(GamePlayer& player) {
        GameObject& body = world.objects.at(player.id);
        Fight& fight = fights[player.id];
        // Clearing the flag keeps the fight from being settled twice, as each caller tests it
        // first.
        player.playsAlone = false;
        body.hp = body.maxHp;
        body.map = fight.map;
        body.at = body.goal = fight.at;
        // A defeat costs no rank and pays nothing; the body is healed either way.
        if (fight.wins) fight.rank = fight.prize;
        MsgData_sResArenaChallenge result;
        result.Result = fight.wins ? 0 : 1;
        result.Rank = fight.rank;
        result.Exp = fight.wins ? i64(kPrize) : 0;
        world.Tell(player, result);
        world.Gain(player, double(result.Exp));
    }
    void End(GamePlayer& player) {
        // Has to come before the lines below, because it puts back the map and place to which the
        // player is sent.
        if (player.playsAlone) Finish(player);  // otherwise the fight is over, but the client still shows it
        const GameObject& body = world.objects.at(player.id);
        world.Send(player, body.map, body.at);
    }

    // Entries stay when a player leaves, so the rank and the turn of winning and losing last as
    // long as this object.
    std::map<i64, Fight> fights;  // by player id
};

}  // namespace

std::unique_ptr<GamePart> MakeArena(GameWorld& world) { return std::make_unique<Arena>(world); }

}  // namespace sample
