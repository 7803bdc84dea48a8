// Teams of up to three. Players invite each other. A robot joins each team that has a free seat, and leaves it
// when a player needs the seat. Players who leave the game keep their seats for a minute.
#include <algorithm>

#include "messages/chat.h"
#include "messages/teams.h"
#include "sample_servers/game_world.h"

namespace sample {
namespace {

constexpr std::size_t kMost = 3;      // members of a team
constexpr double kRobotComes = 3;     // seconds after a player creates or leaves the team
constexpr i64 kRobots = 900'000'000;  // a robot's id is this number plus its team's id
constexpr double kSeatStays = 60;     // seconds
constexpr int kNoSeat = 2;            // row of t_notice
constexpr int kDeclines = 3;          // row of t_notice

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
                if (answer.Operate == 1) return Join(player, answer.TeamID);
                if (teams.contains(answer.TeamID)) TellMembers(answer.TeamID, NoticeAbout(player, kDeclines));
            });
    }

    void OnEnter(GamePlayer& player) override { ComeBack(player); }
    void OnResume(GamePlayer& player) override {
        ComeBack(player);
        TellTeam(player);
    }
    void OnLevel(GamePlayer& player) override {
        if (const i64 team = TeamOf(player.id)) TellMembers(team, Role<MsgData_sTeamRoleUpdate>(player.id));
    }
    void OnLeave(GamePlayer& player) override {
        const i64 id = TeamOf(player.id);
        if (!id) return;
        teams.at(id).away[player.id] = world.now + kSeatStays;
        TellMembers(id, Role<MsgData_sTeamRoleUpdate>(player.id));
    }

    void Advance(double) override {
        std::vector<i64> gone;
        for (auto& [id, team] : teams) {
            if (!team.robot && world.now >= team.robotComes && team.players.size() < kMost &&
                !team.away.contains(team.players.front())) {
                team.robot = Robot(id);
                for (const i64 member : team.players) TellRobot(world.players.at(member), id);
            }
            for (const i64 member : team.players)
                if (!team.away.contains(member)) TellHealth(team, member);
            for (const auto& [member, until] : team.away)
                if (world.now >= until) gone.push_back(member);
        }
        for (const i64 member : gone) Quit(world.players.at(member));
    }

private:
    struct Members {
        std::vector<i64> players;  // the captain first
        double robotComes = 0;
        std::shared_ptr<MsgData_sTeamRobotMember> robot{};  // null until it joins
        std::map<i64, double> health{};                     // of each player, as the members know it
        std::map<i64, double> away{};  // players who have left the game, and until when their seats stay free
    };

    i64 TeamOf(i64 player) const {  // 0: none
        for (const auto& [id, team] : teams)
            if (std::ranges::count(team.players, player)) return id;
        return 0;
    }
    // Robots and players who have left the game don't count: a player who is alone with them can join another
    // team.
    bool HasCompany(i64 player) const {
        const auto team = teams.find(TeamOf(player));
        return team != teams.end() && team->second.players.size() - team->second.away.size() > 1;
    }
    void Create(const GamePlayer& captain) {
        if (!TeamOf(captain.id))
            teams[++lastId] = {.players = {captain.id}, .robotComes = world.now + kRobotComes};
        TellTeam(captain);
    }
    void Invite(const GamePlayer& player, const MsgData_cTeamInvite& request) {
        const auto guest = world.players.find(request.TargetRoleID);
        if (guest == world.players.end()) return;
        if (HasCompany(guest->first)) return world.Tell(player, NoticeAbout(guest->second, kDeclines));
        if (!TeamOf(player.id)) Create(player);
        MsgData_sTeamInviteRequest invitation;
        invitation.TeamID = TeamOf(player.id);
        if (teams.at(invitation.TeamID).players.size() >= kMost) return TellNoSeat(player);
        invitation.LeaderName = player.name;
        invitation.Type = request.Type;
        world.Tell(guest->second, invitation);
    }
    void Join(const GamePlayer& player, i64 id) {
        const auto team = teams.find(id);
        if (HasCompany(player.id) || TeamOf(player.id) == id) return;
        if (team == teams.end() || team->second.players.size() >= kMost) return TellNoSeat(player);
        Quit(player);
        team->second.players.push_back(player.id);
        if (team->second.robot && team->second.players.size() == kMost) {
            team->second.robot = nullptr;
            MsgData_sTeamRobotMemberJoin none;  // an empty list removes the robots
            none.TeamId = id;
            TellMembers(id, none);
        }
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
        Members& team = teams.at(id);
        std::erase(team.players, player.id);
        team.away.erase(player.id);
        team.robotComes = world.now + kRobotComes;
        if (team.players.empty()) {
            teams.erase(id);
            return;
        }
        TellMembers(id, exit);
        TellMembers(id, Role<MsgData_sTeamRoleUpdate>(team.players.front()));  // may be the new captain
    }
    // For a player who has left the game or lost the connection.
    void ComeBack(const GamePlayer& player) {
        const i64 id = TeamOf(player.id);
        if (id && teams.at(id).away.erase(player.id)) TellMembers(id, Role<MsgData_sTeamRoleUpdate>(player.id));
    }
    void TellNoSeat(const GamePlayer& player) const {
        MsgData_sNotice notice;
        notice.ID = kNoSeat;
        world.Tell(player, notice);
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
        const Members& team = teams.at(TeamOf(id));
        role.TeamPos = team.players.front() == id;
        role.Online = !team.away.contains(id);
        if constexpr (requires { role.HP; }) {
            if (const GameObject* body = world.Find(id)) {
                role.HP = int(body->hp);
                role.MaxHP = int(body->maxHp);
            }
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
        std::ranges::copy(std::string_view("Yun (robot)"), robot->RoleName.begin());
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
