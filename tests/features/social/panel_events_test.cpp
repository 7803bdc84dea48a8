// Panels of friends, teams and guilds show a message only after its event.
#include "actor/player_data.h"
#include "core/game_event.h"
#include "features/social/friend_data.h"
#include "features/social/guild_data.h"
#include "features/social/team_data.h"
#include "kit/front_world.h"
#include "messages/skills.h"

namespace {

struct SocialPanels : FrontWorld {
    void SetUp() override {
        FrontWorld::SetUp();
        LuaMgr::Instance();
        PlayerData::Instance()->RoleID = 7;
        PlayerData::Instance()->FriendData().RegisterNetMsg();
        TeamData::Instance()->RegisterNetMsg();
        GuildData::Instance()->RegisterNetMsg();
    }
    template <class Record>
    void Expect(GameEvent event) {
        events.clear();
        Receive(Record());
        EXPECT_EQ(std::ranges::count(events, event, &Heard::ge), 1) << Record::kId;
    }
};

TEST_F(SocialPanels, AreToldOfEachMessage) {
    Expect<MsgData_sRelationList>(GE_FRIEND_INFO);
    Expect<MsgData_sFriendRecommendList>(GE_FRIEND_RECOMMEND_LIST);
    Expect<MsgData_sFindFriendTarget>(GE_FRIEND_FIND);
    Expect<MsgData_sRemoveRelation>(GE_FRIEND_REMOVE_RELATION);
    Expect<MsgData_sAddFriendApply>(GE_FRIEND_ADD_APPLY);
    Expect<MsgData_sFriendReward>(GE_FRIEND_HAVE_REWARD);
    Expect<MsgData_sFriendRewardGet>(GE_FRIEND_GET_REWARD);

    Expect<MsgData_sTeamInfo>(GE_TEAM_INFO);
    Expect<MsgData_sTeamRoleJoin>(GE_TEAM_JOIN);
    Expect<MsgData_sTeamRoleUpdate>(GE_TEAM_ROLE_UPDATE);
    Expect<MsgData_sTeamRoleUpdateInfo>(GE_TEAM_ROLE_UPDATE_HPMP);
    Expect<MsgData_sTeamRoleExit>(GE_TEAM_EXIT);
    Expect<MsgData_sTeamJoinRequest>(GE_TEAM_JOIN_REQUEST);
    Expect<MsgData_sTeamInviteRequest>(GE_TEAM_INVITE_REQUEST);
    Expect<MsgData_sTeamNearbyTeam>(GE_TEAM_NEARBY_TEAM);
    Expect<MsgData_sTeamNearbyRole>(GE_TEAM_NEARBY_ROLE);
    Expect<MsgData_sTargetTeamList>(GE_TEAM_TARGET_LIST);
    Expect<MsgData_sTeamDungeonUpdate>(GE_TEAM_DUNGEON_UPDATE);
    Expect<MsgData_sAutoTeamResult>(GE_TEAM_AUTO_SETTING);

    Expect<MsgData_sGuildList>(GE_GUILD_LIST);
    Expect<MsgData_sQueryMyGuildInfo>(GE_GUILD_INFO);
    Expect<MsgData_sQueryMyGuildMems>(GE_GUILD_MEMBER_LIST);
    Expect<MsgData_sQueryMyGuildEvent>(GE_GUILD_EVENT_LIST);
    Expect<MsgData_sQueryOtherGuildInfo>(GE_GUILD_OTHER_INFO);
    Expect<MsgData_sUpdateGuildInfo>(GE_GUILD_UPDATE);
    Expect<MsgData_sUpdateGuildMasterName>(GE_GUILD_UPDATE_MASTER);
    Expect<MsgData_sUpdateGuildNotice>(GE_GUILD_UPDATE_NOTICE);
    Expect<MsgData_sUpdateMyGuildMemInfo>(GE_GUILD_UPDATE_MY_INFO);
    Expect<MsgData_sQueryMyGuildApplys>(GE_GUILD_APPLY_LIST);
    Expect<MsgData_sApplyGuild>(GE_GUILD_APPLY);
    Expect<MsgData_sGuildReplyCountTip>(GE_GUILD_APPLY_NUMBER);
    Expect<MsgData_sVerifyGuildApply>(GE_GUILD_VERIFY_APPLY);
    Expect<MsgData_sNotifyBeInvitedGuild>(GE_GUILD_BE_INVITED);
    Expect<MsgData_sChangeGuildPos>(GE_GUILD_CHANGE_POS);
    Expect<MsgData_sChangeLeader>(GE_GUILD_CHANGE_LEADER);
    Expect<MsgData_sKickGuildMemeber>(GE_GUILD_KICK_MEMBER);
    Expect<MsgData_sGuildContribute>(GE_GUILD_CONTRIBUTE);
    Expect<MsgData_sLevelUpGuild>(GE_GUILD_LEVEL_UP);
    Expect<MsgData_sLvUpGuildSkill>(GE_GUILD_LEVEL_UP_SKILL);
    Expect<MsgData_sLevelUpMyGuildSkill>(GE_GUILD_LEVEL_UP_MY_SKIL);
    Expect<MsgData_sBackAidInfo>(GE_GUILD_AID_INFO);
    Expect<MsgData_sBackAidBapInfo>(GE_GUILD_AID_BAP);
    Expect<MsgData_sBackAidUpLevelInfo>(GE_GUILD_AID_LEVEL_UP);
    Expect<MsgData_sGetUnionPray>(GE_GUILD_PRAY_INFO);
    Expect<MsgData_sUnionPray>(GE_GUILD_PRAY);
    Expect<MsgData_sCreateAlliance>(GE_GUILD_CREATE_ALLIANCE);
    Expect<MsgData_sQueryAllianceGuildInfo>(GE_GUILD_ALLIANCE_INFO);
    Expect<MsgData_sQueryGuildAllianceApplys>(GE_GUILD_ALLIANCE_APPLY_LIST);
    Expect<MsgData_sGuildAllianceVerify>(GE_GUILD_ALLIANCE_VERIFY_APPLY);
    Expect<MsgData_sDismissGuildAlliance>(GE_GUILD_DISMISS_ALLIANCE);
    Expect<MsgData_sGuildMilitary>(GE_GUILD_Military);
    Expect<MsgData_sGuildQueryTanhe>(GE_GUILD_TANHE_QUERY);
    Expect<MsgData_sGuildTanhe>(GE_GUILD_TANHE);
    Expect<MsgData_sQuitGuild>(GE_GUILD_QUIT);
    Expect<MsgData_sDismissGuild>(GE_GUILD_DISMISS);
}

}  // namespace
