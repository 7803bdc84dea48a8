#pragma once
#include <cstdint>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "core/event_mgr.h"
#include "messages/teams.h"

// Who wants to join the player's team.
struct RequestJoinInfo : engine::Shared {
    std::int64_t RoleID = 0;
    int Server = 0;
    std::string Name;
    int Prof = 0;
    int Level = 0;
    int Power = 0;
};

// A team that the player is invited into.
struct InviteJoinInfo : engine::Shared {
    std::int64_t TeamID = 0;
    int Type = 0;
    std::string LeaderName;
};

// What ends when the player leaves the team.
struct TeamMembership {
    std::int64_t TeamID = 0;  // 0: in none
    int TargetID = 1000;      // what the team is for, and whom it admits
    int PowerLimit = 0;
    int GloryLevelLimit = 0;
    std::vector<std::shared_ptr<MsgData_sTeamRole>> Members;  // robots, too
    std::set<std::int64_t> robots;
    std::vector<std::shared_ptr<RequestJoinInfo>> JoinRequestInfos;  // the oldest first, as all lists here
};

struct TeamState : TeamMembership {
    std::vector<std::shared_ptr<MsgData_sTeamCase>> NearbyTeam;
    std::vector<std::shared_ptr<MsgData_sTeamNearbyRoleInfo>> NearbyRoles;  // those without a team
    std::vector<std::shared_ptr<MsgData_sTargetTeamInfo>> TargetTeam;
    int DungeonId = 0;  // the dungeon that the team prepares for
    int CaptionLine = 0;
    std::vector<std::shared_ptr<MsgData_sDungeonTeamStatus>> RoleStatusList;  // who is ready for it
    std::vector<std::shared_ptr<InviteJoinInfo>> invitations;
    std::map<std::int64_t, float> inviteTimes;
    bool AutoAgree = false;       // who asks may join
    bool AutoTeam = false;        // the server looks for members
    float AutoTeamTimeStamp = 0;  // when the team or that switch changed, in real time
};

// The local player's team, and the way into one.
class TeamData : public engine::Object, public TeamState {
public:
    static TeamData* Instance();  // the one of PlayerData

    static constexpr int TEAM_MEMBER_MAX = 3;
    int SecretTeamType = 2;  // the kind of targets that are secret dungeons

    void RegisterNetMsg();

    bool IsInTeam(std::int64_t id) const;
    std::shared_ptr<MsgData_sTeamRole> GetTeamRole(std::int64_t id) const;
    std::int64_t CaptainRoleID() const;
    bool IsSecretTeam() const;
    bool IsRobot(std::int64_t id) const { return robots.contains(id); }
    std::shared_ptr<MsgData_sDungeonTeamStatus> GetTeamStatus(std::int64_t id) const;

    std::shared_ptr<RequestJoinInfo> GetJoinRequestInfo(std::int64_t id) const;
    void RemoveJoinRequestInfo(std::int64_t id);
    std::shared_ptr<InviteJoinInfo> GetInviteJoinInfo(std::int64_t team) const;
    std::shared_ptr<InviteJoinInfo> GetNextInviteJoinInfo() const;
    void RemoveFirstInviteJoinInfo();
    void ClearInviteJoinInfo() { invitations.clear(); }
    float GetInviteTime(std::int64_t id) const;  // 0: never invited

    // Requests that do more than ask.
    void SendInviteRequest(std::int64_t role, int type);
    void SendJoinApproveRequest(std::int64_t role, int op);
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
    void Forget() { static_cast<TeamState&>(*this) = {}; }

    template <class Update>
    void UpdateMember(const Update& update, GameEvent event);
    void RemoveMember(std::int64_t id);
    void SetAutoTeam(bool on);

    Listeners events_;
};
