// The arena. The server decides in advance who wins, and the client plays the fight.
#include <algorithm>

#include "messages/dungeons.h"
#include "sample_servers/game_world.h"

namespace sample {
namespace {

constexpr i64 kRival = 900001;
constexpr double kPrize = 100;

class Arena final : public GamePart {
public:
    explicit Arena(GameWorld& w) : GamePart(w) {
        w.Hear(MsgData_cReqMeArenaInfo::kId, [this](GamePlayer& player) {
            MsgData_sResMeArenaInfo info;
            info.Rank = fights[player.id].rank;
            info.MaxChallengeTimes = 10;
            world.Tell(player, info);
        });
        w.Hear<MsgData_cReqArenaList>([this](GamePlayer& player, const MsgData_cReqArenaList& request) {
            MsgData_sResArenaList list;
            list.Type = request.Type;
            list.Size = 1;
            list.List.push_back(std::make_shared<MsgData_sResArenaRoleVo>());
            list.List[0]->RoleID = kRival;
            list.List[0]->Rank = fights[player.id].rank - 1;
            list.List[0]->Name = NameOfRival();
            world.Tell(player, list);
        });
        w.Hear<MsgData_cReqArenaChallenge>(
            [this](GamePlayer& player, const MsgData_cReqArenaChallenge&) { Begin(player); });
        w.Hear(MsgData_cReqExitArena::kId, [this](GamePlayer& player) { End(player); });
    }

    // A lost connection ends the fight, but doesn't change who wins.
    void OnResume(GamePlayer& player) override {
        if (player.playsAlone) End(player);
    }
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
    };

    static std::array<u8, 32> NameOfRival() {
        std::array<u8, 32> name{};
        std::ranges::copy(std::string_view("Lan"), name.begin());
        return name;
    }
    std::shared_ptr<MsgData_sResArenaMemVo> Fighter(const GamePlayer& player) const {
        const GameObject& body = world.objects.at(player.id);
        auto fighter = std::make_shared<MsgData_sResArenaMemVo>();
        fighter->RoleID = player.id;
        fighter->Name = player.name;
        fighter->Level = player.level;
        fighter->Job = player.job;
        fighter->Weapon = player.weapon;
        fighter->Atk = body.attack;
        fighter->HP = body.maxHp;
        fighter->CriValue = 0.5;
        std::size_t slot = 0;
        for (const auto& [id, skill] : world.content.skills)
            if (skill.professions.contains(player.job) && skill.level <= player.level &&
                slot < fighter->SkillIDs.size())
                fighter->SkillIDs[slot++] = id;
        return fighter;
    }

    // Starts a fight. The player wins the first fight, loses the second one, and so on in turn.
    void Begin(GamePlayer& player) {
        const GameObject& body = world.objects.at(player.id);
        const int arena = world.content.FirstMap(GameMap::Arena);
        if (player.IsAway() || body.Dead() || !arena) return;
        Fight& fight = fights[player.id];
        fight.map = body.map;
        fight.at = body.at;
        fight.wins = fight.count++ % 2 == 0;
        player.playsAlone = true;
        world.Send(player, arena, world.content.maps.at(arena).spawn);
        MsgData_sResEnterArena enter;
        enter.Result = fight.wins ? 0 : 1;
        enter.List = {Fighter(player), Fighter(player)};
        enter.List[1]->RoleID = kRival;
        enter.List[1]->Name = NameOfRival();
        world.Tell(player, enter);
    }
    void Finish(GamePlayer& player) {
        GameObject& body = world.objects.at(player.id);
        Fight& fight = fights[player.id];
        player.playsAlone = false;
        body.hp = body.maxHp;
        body.map = fight.map;
        body.at = body.goal = fight.at;
        if (fight.wins && fight.rank > 1) --fight.rank;
        MsgData_sResArenaChallenge result;
        result.Result = fight.wins ? 0 : 1;
        result.Rank = fight.rank;
        result.Exp = fight.wins ? i64(kPrize) : 0;
        world.Tell(player, result);
        world.Gain(player, double(result.Exp));
    }
    void End(GamePlayer& player) {
        if (player.playsAlone) Finish(player);  // otherwise the fight is over, but the client still shows it
        const GameObject& body = world.objects.at(player.id);
        world.Send(player, body.map, body.at);
    }

    std::map<i64, Fight> fights;  // by player id
};

}  // namespace

std::unique_ptr<GamePart> MakeArena(GameWorld& world) { return std::make_unique<Arena>(world); }

}  // namespace sample
