// Teams of up to three. Players invite each other, and a robot joins each new team after some seconds.
#include <algorithm>

#include "messages/teams.h"
#include "sample_servers/game_world.h"

namespace sample {
namespace {

constexpr std::size_t kMost = 3;      // members of a team
constexpr double kRobotComes = 3;     // seconds after a player creates the team
constexpr i64 kRobots = 900'000'000;  // a robot's id is this number plus its team's id

class Team final : public GamePart {
public:
    explicit Team(GameWorld& w) : GamePart(w) {
        w.Hear<MsgData_cTeamInfo>(
            [this](const GamePlayer& player, const MsgData_cTeamInfo&) { TellTeam(player); });
        w.Hear<MsgData_cTeamCreate>(
            [this](const GamePlayer& player, const MsgData_cTeamCreate&) { Create(player); });
        w.Hear<MsgData_cTeamQuit>([this](const GamePlayer& player, const MsgData_cTeamQuit&) { Quit(player); });
        w.Hear(MsgData_cTeamNearbyRole::kId, [this](const GamePlayer& player) { TellNearby(player); });
        w.Hear<MsgData_cTeamInvite>(
            [this](const GamePlayer& player, const MsgData_cTeamInvite& request) { Invite(player, request); });
        w.Hear<MsgData_cTeamInviteApprove>(
            [this](const GamePlayer& player, const MsgData_cTeamInviteApprove& answer) {
                if (answer.Operate == 1) Join(player, answer.TeamID);
            });
    }

    void OnResume(GamePlayer& player) override { TellTeam(player); }
    void OnLevel(GamePlayer& player) override {
        if (const i64 team = TeamOf(player.id)) TellMembers(team, Role<MsgData_sTeamRoleUpdate>(player.id));
    }
    void OnLeave(GamePlayer& player) override { Quit(player); }

    void Advance(double) override {
        for (auto& [id, team] : teams) {
            if (!team.robot && world.now >= team.robotComes && team.players.size() < kMost) {
                team.robot = Robot(id);
                for (const i64 member : team.players) TellRobot(world.players.at(member), id);
            }
            for (const i64 member : team.players) TellHealth(team, member);
        }
    }

private:
    struct Members {
        std::vector<i64> players;  // the captain first
        double robotComes = 0;
        std::shared_ptr<MsgData_sTeamRobotMember> robot{};  // null until it joins
        std::map<i64, double> health{};                     // of each player, as the members know it
        std::size_t Size() const { return players.size() + (robot ? 1 : 0); }
    };

    i64 TeamOf(i64 player) const {  // 0: none
        for (const auto& [id, team] : teams)
            if (std::ranges::count(team.players, player)) return id;
        return 0;
    }
    // The robot doesn't count: a player who is alone with it can join another team.
    bool HasCompany(i64 player) const {
        const auto team = teams.find(TeamOf(player));
        return team != teams.end() && team->second.players.size() > 1;
    }
    void Create(const GamePlayer& captain) {
        if (!TeamOf(captain.id))
            teams[++lastId] = {.players = {captain.id}, .robotComes = world.now + kRobotComes};
        TellTeam(captain);
    }
    void Invite(const GamePlayer& player, const MsgData_cTeamInvite& request) {
        const auto guest = world.players.find(request.TargetRoleID);
        if (guest == world.players.end() || HasCompany(guest->first)) return;
        if (!TeamOf(player.id)) Create(player);
        MsgData_sTeamInviteRequest invitation;
        invitation.TeamID = TeamOf(player.id);
        if (teams.at(invitation.TeamID).Size() >= kMost) return;
        invitation.LeaderName = player.name;
        invitation.Type = request.Type;
        world.Tell(guest->second, invitation);
    }
    void Join(const GamePlayer& player, i64 id) {
        const auto team = teams.find(id);
        if (team == teams.end() || HasCompany(player.id) || TeamOf(player.id) == id ||
            team->second.Size() >= kMost)
            return;
        Quit(player);
        team->second.players.push_back(player.id);
        for (const i64 member : team->second.players)
            if (member != player.id) world.Tell(world.players.at(member), Role<MsgData_sTeamRoleJoin>(player.id));
        TellTeam(player);
    }
    void Quit(const GamePlayer& player) {
        const i64 id = TeamOf(player.id);
        MsgData_sTeamRoleExit exit;
        exit.RoleID = player.id;
        world.Tell(player, exit);
        if (!id) return;
        auto& players = teams[id].players;
        std::erase(players, player.id);
        if (players.empty()) {
            teams.erase(id);
            return;
        }
        TellMembers(id, exit);
        TellMembers(id, Role<MsgData_sTeamRoleUpdate>(players.front()));  // may be the new captain
    }

    template <class Record>
    void TellMembers(i64 team, const Record& record) {
        for (const i64 member : teams.at(team).players) world.Tell(world.players.at(member), record);
    }
    // Record: one of the records that describe a member.
    template <class Record>
    Record Role(i64 id) {
        const GamePlayer& player = world.players.at(id);
        Record role;
        role.RoleID = id;
        role.RoleName = player.name;
        role.Prof = player.job;
        role.Level = player.level;
        role.TeamPos = teams.at(TeamOf(id)).players.front() == id;
        role.Online = 1;
        if constexpr (requires { role.HP; }) {
            const GameObject& body = world.objects.at(id);
            role.HP = int(body.hp);
            role.MaxHP = int(body.maxHp);
        }
        return role;
    }
    void TellTeam(const GamePlayer& player) {
        MsgData_sTeamInfo info;
        info.TeamID = TeamOf(player.id);
        if (!info.TeamID) return world.Tell(player, info);
        const Members& team = teams.at(info.TeamID);
        for (const i64 id : team.players)
            info.RoleList.push_back(std::make_shared<MsgData_sTeamRole>(Role<MsgData_sTeamRole>(id)));
        info.RoleListCount = u32(info.RoleList.size());
        world.Tell(player, info);
        if (team.robot) TellRobot(player, info.TeamID);
    }
    // As strong as the captain is now. It keeps this level, so that all members see the same robot, whenever they
    // join.
    std::shared_ptr<MsgData_sTeamRobotMember> Robot(i64 team) const {
        const i64 captain = teams.at(team).players.front();
        auto robot = std::make_shared<MsgData_sTeamRobotMember>();
        robot->RoleID = kRobots + team;
        robot->RoleName = {'Y', 'u', 'n'};
        robot->Prof = 2;
        robot->Level = world.players.at(captain).level;
        robot->HP = robot->MaxHP = int(world.objects.at(captain).maxHp);
        return robot;
    }
    void TellRobot(const GamePlayer& player, i64 team) const {
        MsgData_sTeamRobotMemberJoin join;
        join.TeamId = team;
        join.Size = 1;
        join.RoleList.push_back(teams.at(team).robot);
        world.Tell(player, join);
    }
    void TellHealth(Members& team, i64 member) {
        const GameObject& body = world.objects.at(member);
        const auto [known, isNew] = team.health.try_emplace(member, body.hp);
        if (std::exchange(known->second, body.hp) == body.hp) return;
        MsgData_sTeamRoleUpdateInfo update;
        update.RoleID = member;
        update.HP = int(body.hp);
        update.MaxHP = int(body.maxHp);
        TellMembers(TeamOf(member), update);
    }
    void TellNearby(const GamePlayer& player) {
        MsgData_sTeamNearbyRole nearby;
        for (const auto& [id, other] : world.players) {
            if (!player.sees.contains(id) || other.connection == 0) continue;
            auto role = std::make_shared<MsgData_sTeamNearbyRoleInfo>();
            role->RoleID = id;
            role->RoleName = other.name;
            role->Level = other.level;
            role->Prof = other.job;
            role->TeamState = HasCompany(id);
            nearby.RoleList.push_back(std::move(role));
        }
        nearby.RoleListCount = u32(nearby.RoleList.size());
        world.Tell(player, nearby);
    }

    std::map<i64, Members> teams;  // by the team's id
    i64 lastId = 0;
};

}  // namespace

std::unique_ptr<GamePart> MakeTeam(GameWorld& world) { return std::make_unique<Team>(world); }

}  // namespace sample
