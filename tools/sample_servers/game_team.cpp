// Teams. Each consists of one player and a robot, which joins after some seconds.
#include "messages/teams.h"
#include "sample_servers/game_world.h"

namespace sample {
namespace {

constexpr double kRobotComes = 3;     // seconds after the player creates the team
constexpr i64 kRobots = 900'000'000;  // a robot's id is this number plus the captain's id

class Team final : public GamePart {
public:
    explicit Team(GameWorld& w) : GamePart(w) {
        w.Hear<MsgData_cTeamInfo>(
            [this](const GamePlayer& player, const MsgData_cTeamInfo&) { TellTeam(player); });
        w.Hear<MsgData_cTeamCreate>([this](const GamePlayer& player, const MsgData_cTeamCreate&) {
            teams.try_emplace(player.id, Members{world.now + kRobotComes, false});
            TellTeam(player);
        });
        w.Hear<MsgData_cTeamQuit>([this](const GamePlayer& player, const MsgData_cTeamQuit&) {
            teams.erase(player.id);
            MsgData_sTeamRoleExit exit;
            exit.RoleID = player.id;
            world.Tell(player, exit);
        });
    }

    void OnResume(GamePlayer& player) override { TellTeam(player); }
    void OnLeave(GamePlayer& player) override { teams.erase(player.id); }

    void Advance(double) override {
        for (auto& [captain, team] : teams) {
            if (team.robot || world.now < team.robotComes) continue;
            team.robot = true;
            TellRobot(world.players.at(captain));
        }
    }

private:
    struct Members {
        double robotComes;
        bool robot;
    };

    void TellTeam(const GamePlayer& player) {
        MsgData_sTeamInfo info;
        const auto team = teams.find(player.id);
        if (team != teams.end()) {
            info.TeamID = player.id;
            info.RoleListCount = 1;
            info.RoleList.push_back(std::make_shared<MsgData_sTeamRole>());
            MsgData_sTeamRole& captain = *info.RoleList.back();
            captain.RoleID = player.id;
            captain.RoleName = player.name;
            captain.Prof = player.job;
            captain.Level = player.level;
            captain.TeamPos = captain.Online = 1;
        }
        world.Tell(player, info);
        if (team != teams.end() && team->second.robot) TellRobot(player);
    }
    void TellRobot(const GamePlayer& player) {
        MsgData_sTeamRobotMemberJoin join;
        join.TeamId = player.id;
        join.Size = 1;
        join.RoleList.push_back(std::make_shared<MsgData_sTeamRobotMember>());
        MsgData_sTeamRobotMember& robot = *join.RoleList.back();
        robot.RoleID = kRobots + player.id;
        robot.RoleName = {'Y', 'u', 'n'};
        robot.Prof = 2;
        robot.Level = player.level;
        world.Tell(player, join);
    }

    std::map<i64, Members> teams;  // by the captain's id, which is also the team's id
};

}  // namespace

std::unique_ptr<GamePart> MakeTeam(GameWorld& world) { return std::make_unique<Team>(world); }

}  // namespace sample
