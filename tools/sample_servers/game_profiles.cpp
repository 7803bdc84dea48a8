// What players see when they look at another player: name, level and looks.
#include "messages/other_players.h"
#include "sample_servers/game_world.h"

namespace sample {
namespace {

class Profiles final : public GamePart {
public:
    explicit Profiles(GameWorld& w) : GamePart(w) {
        w.Hear<MsgData_cOtherHumanInfo>([&w](const GamePlayer& player, const MsgData_cOtherHumanInfo& request) {
            const auto found = w.players.find(request.RoleID);
            if (found == w.players.end()) return;
            const GamePlayer& other = found->second;
            MsgData_sOtherHumanBSInfoRet profile;
            profile.RoleID = other.id;
            profile.RoleName = other.name;
            profile.Prof = other.job;
            profile.Level = other.level;
            profile.FashionDress = other.fashion;
            profile.Weapon = other.weapon;
            profile.Dress = other.coat;
            profile.Wing = other.wing;
            w.Tell(player, profile);
        });
    }
};

}  // namespace

std::unique_ptr<GamePart> MakeProfiles(GameWorld& world) { return std::make_unique<Profiles>(world); }

}  // namespace sample
