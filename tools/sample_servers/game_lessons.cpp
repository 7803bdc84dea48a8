// Passive skills. Players learn them by a request, and each one raises the player's attack.
#include "sample_servers/game_world.h"

namespace sample {
namespace {

class Lessons final : public GamePart {
public:
    explicit Lessons(GameWorld& w) : GamePart(w) {
        w.Hear<MsgData_cSkillLearn>([this](GamePlayer& player, const MsgData_cSkillLearn& request) {
            const auto lesson = world.content.lessons.find(request.ID);
            const bool can = lesson != world.content.lessons.end() && player.level >= lesson->second &&
                             player.lessons.insert(request.ID).second;
            MsgData_sSkillLearnResult answer;
            answer.Result = can ? 0 : -1;
            answer.ID = request.ID;
            answer.Level = 1;
            world.Tell(player, answer);
            if (!can) return;
            world.SetStrength(player, world.objects.at(player.id));
            world.TellAttributes(player);
        });
    }
};

}  // namespace

std::unique_ptr<GamePart> MakeLessons(GameWorld& world) { return std::make_unique<Lessons>(world); }

}  // namespace sample
