#include "features/social/team_data.h"

#include "actor/player_data.h"
#include "core/game_event.h"
#include "kit/front_world.h"

namespace {

using kit::Body;
using Events = std::vector<GameEvent>;

struct Team : FrontWorld {
    TeamData& team = *TeamData::Instance();
    void SetUp() override {
        FrontWorld::SetUp();
        LuaMgr::Instance();
        PlayerData::Instance()->RoleID = 7;
        team.RegisterNetMsg();
    }
    static auto Member(i64 id, bool captain = false) {
        auto member = std::make_shared<MsgData_sTeamRole>();
        member->RoleID = id;
        member->TeamPos = captain;
        return member;
    }
    void ReceiveTeam(i64 id, std::vector<std::shared_ptr<MsgData_sTeamRole>> members) {
        MsgData_sTeamInfo info;
        info.TeamID = id;
        info.RoleListCount = u32(members.size());
        info.RoleList = std::move(members);
        Receive(info);
    }
    void ReceiveExit(i64 role) {
        MsgData_sTeamRoleExit exit;
        exit.RoleID = role;
        Receive(exit);
    }
    void ReceiveRobots(i64 teamId, std::vector<i64> ids) {
        MsgData_sTeamRobotMemberJoin join;
        join.TeamId = teamId;
        join.Size = i32(ids.size());
        for (const i64 id : ids) {
            join.RoleList.push_back(std::make_shared<MsgData_sTeamRobotMember>());
            join.RoleList.back()->RoleID = id;
            join.RoleList.back()->RoleName[0] = u8('a' + id % 26);
        }
        Receive(join);
    }
};

TEST_F(Team, StopsMatchingUnlessThePlayerLeads) {
    const struct {
        std::vector<std::shared_ptr<MsgData_sTeamRole>> members;
        bool goesOn;
    } kCases[] = {
        {{Member(7, true), Member(8)}, true}, {{Member(7), Member(8, true)}, false}, {{Member(7)}, false}};
    for (const auto& c : kCases) {
        team.AutoTeam = true;
        Step(1, 1);
        ReceiveTeam(5, c.members);
        EXPECT_EQ(team.AutoTeamTimeStamp, float(engine::Clock::RealTime()));
        EXPECT_EQ(team.AutoTeam, c.goesOn);
        EXPECT_EQ(TakeEvents(), c.goesOn ? Events{GE_TEAM_INFO} : Events({GE_TEAM_INFO, GE_TEAM_AUTO_SETTING}));
    }
    EXPECT_TRUE(team.IsInTeam(7));
    EXPECT_FALSE(team.IsInTeam(8));
    ReceiveTeam(0, {Member(7)});
    EXPECT_FALSE(team.IsInTeam(7));
}

TEST_F(Team, UpdatesItsMembers) {
    ReceiveTeam(5, {Member(7, true)});
    MsgData_sTeamRoleJoin join;
    join.TeamID = 5;
    join.RoleID = 8;
    join.RoleName[0] = 'B';
    join.HP = 90;
    join.VIPLevel = 3;
    Receive(join);
    EXPECT_EQ(team.GetTeamRole(8)->VIPLevel, 3);
    EXPECT_EQ(events.back().parameter.objParameter.As<std::shared_ptr<MsgData_sTeamRole>>(), team.GetTeamRole(8));

    MsgData_sTeamRoleUpdate update;
    update.RoleID = 8;
    update.RoleName[0] = 'C';
    update.MapID = 1001;
    Receive(update);
    EXPECT_EQ(team.GetTeamRole(8)->MapID, 1001);
    EXPECT_EQ(team.GetTeamRole(8)->HP, 90);
    MsgData_sTeamRoleUpdateInfo health;
    health.RoleID = 8;
    health.HP = 40;
    Receive(health);
    EXPECT_EQ(team.GetTeamRole(8)->HP, 40);
    health.RoleID = 9;
    Receive(health);
    EXPECT_EQ(TakeEvents(), (Events{GE_TEAM_INFO, GE_TEAM_JOIN, GE_TEAM_ROLE_UPDATE, GE_TEAM_ROLE_UPDATE_HPMP}));

    for (const auto& [id, name] : {std::pair(8, "C"), {9, ""}}) {
        ReceiveExit(id);
        EXPECT_EQ(events.back().ge, GE_TEAM_EXIT);
        EXPECT_EQ(events.back().parameter.longParameter, id);
        EXPECT_EQ(events.back().parameter.stringParameter, name);
    }
    EXPECT_EQ(team.Members.size(), 1u);
}

TEST_F(Team, IsClearedOnLeavingButKeepsInvitations) {
    ReceiveTeam(5, {Member(7, true)});
    EXPECT_EQ(team.CaptainRoleID(), 7);
    team.TargetID = 3;
    team.PowerLimit = 100;
    MsgData_sTeamInviteRequest invitation;
    invitation.TeamID = 6;
    invitation.LeaderName[0] = 'L';
    Receive(invitation);
    Receive(invitation);
    MsgData_sTeamJoinRequest request;
    request.RoleID = 11;
    request.RoleName[0] = 'B';
    Receive(request);
    Receive(request);
    EXPECT_EQ(team.GetJoinRequestInfo(11)->Name, "B");
    EXPECT_EQ(TakeEvents(), (Events{GE_TEAM_INFO, GE_TEAM_INVITE_REQUEST, GE_TEAM_JOIN_REQUEST}));

    team.AutoTeam = true;
    Step(1, 1);
    ReceiveExit(7);
    EXPECT_EQ(team.AutoTeamTimeStamp, float(engine::Clock::RealTime()));
    EXPECT_EQ(TakeEvents(), (Events{GE_TEAM_INFO, GE_TEAM_AUTO_SETTING}));
    EXPECT_FALSE(team.AutoTeam);
    EXPECT_EQ(team.TeamID, 0);
    EXPECT_EQ(team.TargetID, 1000);
    EXPECT_EQ(team.PowerLimit, 0);
    EXPECT_EQ(team.CaptainRoleID(), 0);
    EXPECT_TRUE(team.Members.empty() && team.JoinRequestInfos.empty());
    EXPECT_EQ(team.GetNextInviteJoinInfo()->TeamID, 6);
    EXPECT_EQ(team.GetNextInviteJoinInfo()->LeaderName, "L");

    invitation.TeamID = 8;
    Receive(invitation);
    team.RemoveFirstInviteJoinInfo();  // the player has answered
    EXPECT_EQ(team.GetNextInviteJoinInfo()->TeamID, 8);

    team.AutoAgree = true;
    Fire(GE_CLEANUP_USER_DATA);
    EXPECT_FALSE(team.GetNextInviteJoinInfo());
    EXPECT_FALSE(team.AutoAgree);
    EXPECT_EQ(team.TargetID, 1000);
}

TEST_F(Team, ShowsMatchingAsTheServerSetsIt) {
    for (const int setting : {1, 1, 0}) {
        const bool isNew = team.AutoTeam != (setting == 1);
        const float since = team.AutoTeamTimeStamp;
        Step(1, 1);
        MsgData_sAutoTeamSetting matching;
        matching.Setting = setting;
        Receive(matching);
        EXPECT_EQ(team.AutoTeam, setting == 1);
        EXPECT_EQ(team.AutoTeamTimeStamp > since, isNew);
    }
    EXPECT_EQ(TakeEvents(), (Events{GE_TEAM_AUTO_SETTING, GE_TEAM_AUTO_SETTING}));
    team.AutoTeam = true;
    Step(1, 1);
    Receive(MsgData_sAutoTeamResult());  // found a team, or gave up
    EXPECT_FALSE(team.AutoTeam);
    EXPECT_EQ(team.AutoTeamTimeStamp, float(engine::Clock::RealTime()));
}

TEST_F(Team, CanApproveRequestsAutomatically) {
    team.AutoAgree = true;
    MsgData_sTeamJoinRequest request;
    request.RoleID = 11;
    Receive(request);
    EXPECT_EQ(TakeEvents(), Events{GE_TEAM_JOIN_REQUEST});
    EXPECT_TRUE(team.JoinRequestInfos.empty());
    const sample::GameRequest answer = Next();
    EXPECT_EQ(answer.cmd, MsgData_cTeamJoinApprove::kId);
    EXPECT_EQ(answer.body, Body(i64(11), 1));
}

TEST_F(Team, RemovesAllRobotsTogether) {
    ReceiveTeam(5, {Member(7, true)});
    ReceiveRobots(6, {100});
    EXPECT_EQ(TakeEvents(), Events{GE_TEAM_INFO});
    ReceiveRobots(5, {100, 101, 102});
    EXPECT_EQ(TakeEvents(), Events{GE_TEAM_JOIN});
    EXPECT_TRUE(team.IsRobot(100) && team.IsInTeam(101));
    ReceiveExit(102);  // removed by the player: it must not leave again with the others
    EXPECT_EQ(TakeEvents(), Events{GE_TEAM_EXIT});
    EXPECT_EQ(team.GetTeamRole(101)->Online, 1);

    // A listener that receives a new member list while the robots are removed.
    CoreEntry::gEventMgr()->AddListener(GE_TEAM_EXIT, [&](GameEvent, EventArg) { ReceiveTeam(5, {Member(7)}); });
    ReceiveRobots(5, {});
    std::string names;
    for (const Heard& heard : events) names += heard.parameter.stringParameter;
    EXPECT_EQ(names, "w");  // the new list contains no robots
    EXPECT_EQ(std::ranges::count(events, GE_TEAM_EXIT, &Heard::ge), 2);
    EXPECT_EQ(team.Members.size(), 1u);
    EXPECT_FALSE(team.IsRobot(101));
    ReceiveRobots(5, {100});
    ReceiveTeam(5, {Member(7)});
    EXPECT_FALSE(team.IsRobot(100));
}

TEST_F(Team, ListsNearbyPlayersWithoutATeam) {
    MsgData_sTeamNearbyRole nearby;
    for (const int state : {1, 0, 2}) {
        nearby.RoleList.push_back(std::make_shared<MsgData_sTeamNearbyRoleInfo>());
        nearby.RoleList.back()->TeamState = state;
        nearby.RoleList.back()->RoleID = state;
    }
    nearby.RoleListCount = 3;
    Receive(nearby);
    ASSERT_EQ(team.NearbyRoles.size(), 1u);
    EXPECT_EQ(team.NearbyRoles[0]->RoleID, 0);
    team.SendNearbyRoleRequest();
    EXPECT_TRUE(team.NearbyRoles.empty());
}

TEST_F(Team, StoresWhoIsReadyForTheDungeon) {
    MsgData_sTeamDungeonUpdate update;
    update.DungeonId = 3;
    update.RoleListCount = 1;
    update.RoleList.push_back(std::make_shared<MsgData_sDungeonTeamStatus>());
    update.RoleList[0]->RoleID = 8;
    Receive(update);
    MsgData_sUpdateTeamPreparte ready;
    ready.RoleID = 8;
    ready.RoomType = 2;
    ready.Type = 9;
    Receive(ready);
    EXPECT_EQ(team.GetTeamStatus(8)->Status, 2);
    ready.RoleID = 9;
    Receive(ready);
    EXPECT_EQ(TakeEvents(), (Events{GE_TEAM_DUNGEON_UPDATE, GE_TEAM_DUNGEON_UPDATE_PREPARE}));
}

TEST_F(Team, IsSecretWhenItsTargetHasTheSecretType) {
    LuaMgr::DoString(
        "ConfigData = {CommonConfig = {GetTeamTargetCfg = function(id)"
        " return id == 3 and {TagType = 2} or nil end}}");
    team.TargetID = 3;
    EXPECT_FALSE(team.IsSecretTeam());
    team.TeamID = 5;
    EXPECT_TRUE(team.IsSecretTeam());
    LuaMgr::DoString("TeamData.SecretTeamType = 1");
    EXPECT_FALSE(team.IsSecretTeam());
    team.SecretTeamType = 0;
    team.TargetID = 4;
    EXPECT_FALSE(team.IsSecretTeam());
}

// Sends the requests from a script.
TEST_F(Team, SendsRequests) {
    const struct {
        const char* call;
        i16 id;
        sample::Bytes body;
    } kCases[] = {
        {"SendTeamInfoRequest(1 << 40)", 2007, Body(i64(1) << 40)},
        {"SendCreateTeamRequest(5)", 2008, Body(i64(5), 0)},
        {"SendCreateTeamRequest2(5, 6)", 2008, Body(i64(5), 6)},
        {"SendApplyRequest(5, true)", 2009, Body(i64(5), 1)},
        {"SendInviteRequest(5, 6)", 2010, Body(i64(5), 6)},
        {"SendQuitRequest()", 2011, {}},
        {"SendTransferRequest(5)", 2012, Body(i64(5))},
        {"SendFireRequest(5)", 2013, Body(i64(5))},
        {"SendJoinApproveRequest(5, 2)", 2017, Body(i64(5), 2)},
        {"SendInviteApproveRequest(5, 1, 2)", 2018, Body(i64(5), 1, 2)},
        {"SendSettingRequest(1, 2)", 2019, Body(1, 2)},
        {"SendNearbyTeamRequest()", 2020, {}},
        {"SendNearbyRoleRequest()", 2021, {}},
        {"SendReplyTeamDungeonRequest(1)", 2037, Body(1)},
        {"SendEnterTeamDungeonRequest(1, 2)", 2246, Body(1, 2)},
        {"SendSecreZhaomuRequest()", 2247, {}},
        {"SendTargetTeamRequest(3)", 2911, Body(3)},
        {"SendAutoTeamRequest(3)", 2912, Body(3)},
        {"SendSetAutoTeamRequest()", 2913, Body(1)},
        {"SendAutoTeamRequest(3)", 2913, Body(2)},
        {"SendSetAutoTeamRequest()", 2913, Body(2)},
    };
    // Panels show no old list while they wait for the new one.
    team.NearbyTeam.resize(1), team.NearbyRoles.resize(1), team.TargetTeam.resize(1);
    for (const auto& c : kCases) {
        LuaMgr::DoString(std::string("PlayerData.Instance.TeamData:") + c.call);
        const sample::GameRequest request = Next();
        EXPECT_EQ(request.cmd, c.id) << c.call;
        EXPECT_EQ(request.body, c.body) << c.call;
    }
    EXPECT_GT(team.GetInviteTime(5), 0);
    EXPECT_GT(team.AutoTeamTimeStamp, 0);
    EXPECT_EQ(team.GetInviteTime(6), 0);
    EXPECT_EQ(team.NearbyTeam.size() + team.NearbyRoles.size() + team.TargetTeam.size(), 0u);
}

}  // namespace
