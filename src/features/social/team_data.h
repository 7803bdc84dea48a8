#pragma once
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "core/role_model.h"
#include "features/fields.h"
#include "messages/teams.h"

// A player who asks to join the local player's team.
struct RequestJoinInfo : engine::Shared {
    FIELDS((RoleID, i64), (Server, i32), (Name, std::string), (Prof, i32), (Level, i32), (Power, i32))
};

// A team that the player is invited into.
struct InviteJoinInfo : engine::Shared {
    FIELDS((TeamID, i64), (Type, i32), (LeaderName, std::string))
};

// Data that is cleared when the player leaves the team.
struct TeamMembership {
    i64 TeamID = 0;       // 0 without a team
    int TargetID = 1000;  // the team's purpose; the limits say who may join
    int PowerLimit = 0;
    int GloryLevelLimit = 0;
    std::vector<std::shared_ptr<MsgData_sTeamRole>> Members;  // includes robots
    std::set<i64> robots;
    std::vector<std::shared_ptr<RequestJoinInfo>> JoinRequestInfos;  // the oldest first
};

// The local player's team, and the requests and invitations to join a team.
class TeamData : public RoleModel, public TeamMembership {
public:
    static TeamData* Instance();  // the instance of PlayerData

    static constexpr int TEAM_MEMBER_MAX = 3;
    static inline int SecretTeamType = 2;  // "TagType" of the targets that are secret dungeons

    std::vector<std::shared_ptr<MsgData_sTeamCase>> NearbyTeam;
    std::vector<std::shared_ptr<MsgData_sTeamNearbyRoleInfo>> NearbyRoles;  // players without a team
    std::vector<std::shared_ptr<MsgData_sTargetTeamInfo>> TargetTeam;
    int DungeonId = 0;  // the dungeon that the team prepares for
    int CaptionLine = 0;
    std::vector<std::shared_ptr<MsgData_sDungeonTeamStatus>> RoleStatusList;  // each member's readiness
    std::vector<std::shared_ptr<InviteJoinInfo>> invitations;
    std::map<i64, float> inviteTimes;
    bool AutoAgree = false;       // accept each request to join
    bool AutoTeam = false;        // automatic matching is on
    float AutoTeamTimeStamp = 0;  // real time when the player last joined or left a team, or `AutoTeam` changed

    void RegisterNetMsg();

    bool IsInTeam(i64 id) const;
    std::shared_ptr<MsgData_sTeamRole> GetTeamRole(i64 id) const;
    i64 CaptainRoleID() const;
    bool IsSecretTeam() const;
    bool IsRobot(i64 id) const { return robots.contains(id); }
    std::shared_ptr<MsgData_sDungeonTeamStatus> GetTeamStatus(i64 id) const;

    std::shared_ptr<RequestJoinInfo> GetJoinRequestInfo(i64 id) const;
    void RemoveJoinRequestInfo(i64 id);
    std::shared_ptr<InviteJoinInfo> GetInviteJoinInfo(i64 team) const;
    std::shared_ptr<InviteJoinInfo> GetNextInviteJoinInfo() const;
    void RemoveFirstInviteJoinInfo();
    void ClearInviteJoinInfo() { invitations.clear(); }
    float GetInviteTime(i64 id) const;  // when the player last invited this role; 0: never

    // Requests that need code of their own. `Describe` lists the other requests.
    void SendInviteRequest(i64 role, int type);
    void SendJoinApproveRequest(i64 role, int op);
    void SendNearbyTeamRequest();
    void SendNearbyRoleRequest();
    void SendTargetTeamRequest(int target);
    void SendSetAutoTeamRequest();
    void SendAutoTeamRequest(int target);

    static void Describe(engine::Class<TeamData>& c);

private:
    void OnTeamInfo(const MsgData_sTeamInfo& info);
    void OnMemberExit(const MsgData_sTeamRoleExit& exit);
    void OnJoinRequest(const MsgData_sTeamJoinRequest& request);
    void OnInviteRequest(const MsgData_sTeamInviteRequest& request);
    void OnNearbyTeam(const MsgData_sTeamNearbyTeam& nearby);
    void OnNearbyRole(const MsgData_sTeamNearbyRole& nearby);
    void OnMemberJoin(const MsgData_sTeamRoleJoin& join);
    void OnMemberUpdate(const MsgData_sTeamRoleUpdate& update);
    void OnMemberUpdateHPMP(const MsgData_sTeamRoleUpdateInfo& update);
    void OnDungeonUpdate(const MsgData_sTeamDungeonUpdate& update);
    void OnDungeonUpdatePrepare(const MsgData_sUpdateTeamPreparte& update);
    void OnTargetList(const MsgData_sTargetTeamList& list);
    void OnAutoSetting(const MsgData_sAutoTeamSetting& setting);
    void OnAutoResult(const MsgData_sAutoTeamResult& result);
    void OnRobotJoin(const MsgData_sTeamRobotMemberJoin& join);
    void Forget() { *this = TeamData(); }

    template <class Update>
    void UpdateMember(const Update& update, GameEvent event);
    void RemoveMember(i64 id);
    void SetAutoTeam(bool on);
};
