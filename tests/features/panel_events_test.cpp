// Panels show a message only after its event, and read its numbers there.
#include "actor/player_data.h"
#include "core/game_event.h"
#include "features/growth/ride_data.h"
#include "features/growth/title_mgr.h"
#include "features/items/fashion_data.h"
#include "features/items/stone_data.h"
#include "features/social/friend_data.h"
#include "features/social/guild_data.h"
#include "features/social/team_data.h"
#include "handlers/other_player_data.h"
#include "kit/front_world.h"
#include "kit/random_record.h"
#include "messages/appearance.h"
#include "messages/bounty_quests.h"
#include "messages/dungeons.h"
#include "messages/equipment.h"
#include "messages/growth.h"
#include "messages/other_players.h"
#include "messages/skills.h"

namespace {

// Numbers all fields, and puts two entries into each list.
struct TwoEntries : kit::Chance {
    // The counter runs on through all entries of a message, so two numbered fields don't get the
    // same value and a model that mixes up fields or entries is noticed.
    i64 last = 0;
    i64 Number(std::string_view) override { return ++last; }
    std::string Text() override { return "Bob"; }
    // Two entries instead of one, so that a model which keeps just the first or the last entry, or
    // turns their order round, fails the comparison.
    int Length() override { return 2; }
};

// Numbers the fields of a message: 1, 2, ... Messages with lists stay empty.
template <class Record>
Record Numbered() {
    Record record;
    int number = 0;
    bool hasLists = false;
    // The visitor sees the fields in the order of the message. A number is used up by arithmetic
    // fields alone: for an int, a byte array and another int, the ints become 1 and 2 and the
    // bytes stay as they are.
    Record::fields(record, [&](std::string_view, auto& field) {
        using Field = std::decay_t<decltype(field)>;
        // Fields that aren't arithmetic must have a value_type, as the next branch reads it. Those
        // made of u8 are names and texts, and anything else counts as a list.
        if constexpr (std::is_arithmetic_v<Field>)
            field = Field(++number);
        else if constexpr (!std::is_same_v<typename Field::value_type, u8>)
            hasLists = true;
    });
    // One list is enough to give up the numbers too: the message then goes out with its default
    // values, which is why the tests below expect four zeros for such messages.
    return hasLists ? Record() : record;
}

// Fixture that registers the models of the features and feeds them messages. Expect looks at the
// event and its numbers and ExpectStored at the model, so a message with a list needs both to be
// covered.
struct FeaturePanels : FrontWorld {
    void SetUp() override {
        FrontWorld::SetUp();
        LuaMgr::Instance();
        PlayerData& player = *PlayerData::Instance();
        player.RoleID = 7;
        CoreEntry::flags.cfg_bEaxToggle = false;  // no sounds
        // The models have to register before the first Receive, or nobody would handle the
        // messages and no event would follow.
        player.FriendData().RegisterNetMsg();
        player.StoneData().RegisterNetMsg();
        player.FashionData().RegisterNetMsg();
        player.RideData().RegisterNetMsg();
        TeamData::Instance()->RegisterNetMsg();
        GuildData::Instance()->RegisterNetMsg();
        OtherPlayerData::Instance()->RegisterNetMsg();
    }
    using Numbers = std::array<i64, 4>;  // longParameter, intParameter, intParameter1, intParameter2
    // Numbers left out of expected are zero, so {0, 1} means that intParameter is 1 and that the
    // other three parameters must be untouched.
    template <class Record>
    void Expect(GameEvent event, Numbers expected = {}) {
        // Forgets the events of earlier messages, since the count below must concern this message
        // alone. The models aren't reset, so what earlier messages stored in them is still there.
        events.clear();
        Receive(Numbered<Record>());
        // Other events may come along, but this one must come exactly once. The assertion also
        // guards the next line, which dereferences the result of find. A failure leaves Expect and
        // not the test, so the remaining messages are still checked.
        ASSERT_EQ(std::ranges::count(events, event, &Heard::ge), 1) << Record::kId;
        const EventParameter& p = std::ranges::find(events, event, &Heard::ge)->parameter;
        // The extra parentheses are needed because the preprocessor would take the commas within
        // the braces for separators of macro arguments.
        EXPECT_EQ((Numbers{p.longParameter, p.intParameter, p.intParameter1, p.intParameter2}), expected)
            << Record::kId;
    }
    // Receives a message with a list of two entries, and expects them in the model.
    template <class Record, class List>
    Record ExpectStored(List Record::*list, const List& stored) {
        TwoEntries entries;
        Record record;
        kit::RecordFiller{entries}.Fill(record);
        Receive(record);
        // The copy gets the model's list in place of the received one, and both messages are
        // packed. Equal bytes then mean equal entries in equal order, without a comparison
        // operator for each type of entry.
        Record read = record;
        read.*list = stored;
        EXPECT_EQ(sample::Pack(read), sample::Pack(record)) << Record::kId;
        // Hands the message back, so that a test can compare the fields beside the list as well.
        return record;
    }
};

// Each expected number tells which numbered field of the message arrives in that parameter. The
// order of the lines matters where a message needs what an earlier one left in the model, as with
// the members of the team.
TEST_F(FeaturePanels, AreToldOfEachMessage) {
    Expect<MsgData_sRelationList>(GE_FRIEND_INFO);
    Expect<MsgData_sFriendRecommendList>(GE_FRIEND_RECOMMEND_LIST);
    Expect<MsgData_sFindFriendTarget>(GE_FRIEND_FIND);
    Expect<MsgData_sRemoveRelation>(GE_FRIEND_REMOVE_RELATION);
    Expect<MsgData_sAddFriendApply>(GE_FRIEND_ADD_APPLY);
    Expect<MsgData_sFriendReward>(GE_FRIEND_HAVE_REWARD);
    Expect<MsgData_sFriendRewardGet>(GE_FRIEND_GET_REWARD, {0, 1});

    Expect<MsgData_sTeamInfo>(GE_TEAM_INFO);
    Expect<MsgData_sTeamRoleJoin>(GE_TEAM_JOIN, {2});
    // The list of sTeamInfo was empty, so back() relies on the member that the join has just
    // added. The join reported 2, but the following messages report 1, so the member gets the ID 1
    // for them to find it.
    TeamData::Instance()->Members.back()->RoleID = 1;
    Expect<MsgData_sTeamRoleUpdate>(GE_TEAM_ROLE_UPDATE, {1});
    Expect<MsgData_sTeamRoleUpdateInfo>(GE_TEAM_ROLE_UPDATE_HPMP, {1});
    Expect<MsgData_sTeamRoleExit>(GE_TEAM_EXIT, {1});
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
    Expect<MsgData_sCreateGuildRet>(GE_GUILD_CREATE, {0, 1});
    Expect<MsgData_sApplyGuild>(GE_GUILD_APPLY, {1, 2, 3});
    Expect<MsgData_sGuildReplyCountTip>(GE_GUILD_APPLY_NUMBER, {0, 1});
    Expect<MsgData_sVerifyGuildApply>(GE_GUILD_VERIFY_APPLY);
    Expect<MsgData_sNotifyBeInvitedGuild>(GE_GUILD_BE_INVITED, {1});
    // The parameters don't follow the order of the message: its third number arrives in
    // intParameter and its second in intParameter1. The two messages about guild skills below swap
    // their first two numbers in a similar way.
    Expect<MsgData_sChangeGuildPos>(GE_GUILD_CHANGE_POS, {1, 3, 2});
    Expect<MsgData_sChangeLeader>(GE_GUILD_CHANGE_LEADER, {0, 4});
    Expect<MsgData_sKickGuildMemeber>(GE_GUILD_KICK_MEMBER, {1, 2});
    Expect<MsgData_sGuildContribute>(GE_GUILD_CONTRIBUTE);
    Expect<MsgData_sLevelUpGuild>(GE_GUILD_LEVEL_UP, {0, 2});
    Expect<MsgData_sLvUpGuildSkill>(GE_GUILD_LEVEL_UP_SKILL, {0, 2, 1});
    Expect<MsgData_sLevelUpMyGuildSkill>(GE_GUILD_LEVEL_UP_MY_SKIL, {0, 2, 1});
    Expect<MsgData_sBackAidInfo>(GE_GUILD_AID_INFO);
    Expect<MsgData_sBackAidBapInfo>(GE_GUILD_AID_BAP);
    Expect<MsgData_sBackAidUpLevelInfo>(GE_GUILD_AID_LEVEL_UP, {0, 1});
    Expect<MsgData_sGetUnionPray>(GE_GUILD_PRAY_INFO);
    Expect<MsgData_sUnionPray>(GE_GUILD_PRAY, {0, 1, 2});
    Expect<MsgData_sCreateAlliance>(GE_GUILD_CREATE_ALLIANCE, {0, 2});
    Expect<MsgData_sQueryAllianceGuildInfo>(GE_GUILD_ALLIANCE_INFO);
    Expect<MsgData_sQueryGuildAllianceApplys>(GE_GUILD_ALLIANCE_APPLY_LIST);
    Expect<MsgData_sGuildAllianceVerify>(GE_GUILD_ALLIANCE_VERIFY_APPLY);
    Expect<MsgData_sDismissGuildAlliance>(GE_GUILD_DISMISS_ALLIANCE);
    Expect<MsgData_sGuildMilitary>(GE_GUILD_Military);
    Expect<MsgData_sGuildQueryTanhe>(GE_GUILD_TANHE_QUERY, {0, 1});
    Expect<MsgData_sGuildTanhe>(GE_GUILD_TANHE, {0, 1, 2});
    Expect<MsgData_sQuitGuild>(GE_GUILD_QUIT, {0, 1});
    Expect<MsgData_sDismissGuild>(GE_GUILD_DISMISS, {0, 1});

    Expect<MsgData_sGemOpenInfo>(GE_STONE_SLOTINFO);
    Expect<MsgData_sReqGemSlotOpen>(GE_STONE_OPENSLOT, {0, 1, 2});
    Expect<MsgData_sReqEquipGemInset>(GE_STONE_INSET);
    Expect<MsgData_sEquipGemUpLevel>(GE_STONE_LEVELUP, {0, 1, 2, 3});
    Expect<MsgData_sFashionsInfo>(GE_FASHION_INFO);
    Expect<MsgData_sDressFashion>(GE_FASHION_DRESS, {0, 1, 2, 3});
    Expect<MsgData_sRideInfo>(GE_RIDE_INFO);
    Expect<MsgData_sChangeRideState>(GE_RIDE_STAGE_CHANGE, {0, 1});
    Expect<MsgData_sChangeRideId>(GE_RIDE_CHANGE_RIDE, {0, 1, 2});
    // The numbers 2 and 3 of the message don't reach the panel through the event, which goes from
    // the first number straight to the fourth.
    Expect<MsgData_sRideLvlUpInfo>(GE_RIDE_LEVEL_UP, {0, 1, 4});

    Expect<MsgData_sMagicWeaponInfo>(GE_CC_MagicWeaponInfo);
    Expect<MsgData_sPiFengInfo>(GE_CC_PiFengInfo);
    Expect<MsgData_sZhenBaoGe>(GE_CC_ZhenBaoGeUpdate);

    Expect<MsgData_sOtherHumanInfoRet>(GE_OTHER_PLAYER_INFO, {0, 1});
    Expect<MsgData_sOtherHumanBSInfoRet>(GE_OTHER_PLAYER_BASIC);
    Expect<MsgData_sOtherHumanXXInfoRet>(GE_OTHER_PLAYER_DETAIL);
    Expect<MsgData_sOtherMountInfoRet>(GE_OTHER_PLAYER_MOUNT);
    Expect<MsgData_sOtherBodyTool>(GE_OTHER_PLAYER_BODY_TOOL);

    // The six title messages share one event, and intParameter tells the panel which of them
    // arrived. The numbers of the messages themselves aren't passed on.
    Expect<MsgData_sGuanZhiInfo>(GE_CC_PlayerTitleUpdate, {0, TitleEnum::info});
    Expect<MsgData_sGuanZhiLevelUp>(GE_CC_PlayerTitleUpdate, {0, TitleEnum::levelUp});
    Expect<MsgData_sInterServiceContValue>(GE_CC_PlayerTitleUpdate, {0, TitleEnum::constValue});
    Expect<MsgData_sHuoYueDu>(GE_CC_PlayerTitleUpdate, {0, TitleEnum::huoyueInfo});
    Expect<MsgData_sHuoYueDuFinish>(GE_CC_PlayerTitleUpdate, {0, TitleEnum::huoyueFinish});
    Expect<MsgData_sHuoYueReward>(GE_CC_PlayerTitleUpdate, {0, TitleEnum::huoyueReward});
}

TEST_F(FeaturePanels, ReadTheReceivedListsInTheModels) {
    const FriendData& friends = PlayerData::Instance()->FriendData();
    const TeamData& team = *TeamData::Instance();
    const GuildData& guild = *GuildData::Instance();
    // ExpectStored takes the model's list by reference and reads it after the message has been
    // received, so naming it here, before the message exists, isn't too early.
    ExpectStored(&MsgData_sFriendRecommendList::RoleList, friends.RecommendList);
    ExpectStored(&MsgData_sTeamInfo::RoleList, team.Members);
    ExpectStored(&MsgData_sTeamNearbyTeam::TeamList, team.NearbyTeam);
    ExpectStored(&MsgData_sTargetTeamList::TeamList, team.TargetTeam);
    const auto dungeon = ExpectStored(&MsgData_sTeamDungeonUpdate::RoleList, team.RoleStatusList);
    // These two fields lie outside the list, so ExpectStored doesn't cover them. The filler gave
    // them different numbers, so a mix-up of the two would show.
    EXPECT_EQ(std::pair(team.DungeonId, team.CaptionLine), std::pair(dungeon.DungeonId, dungeon.Line));
    ExpectStored(&MsgData_sQueryMyGuildEvent::GuildEventList, guild.EventList);
    ExpectStored(&MsgData_sQueryMyGuildApplys::GuildApplysList, guild.ApplysList);
    ExpectStored(&MsgData_sQueryGuildAllianceApplys::GuildAllianceApplysList, guild.AllianceApplysList);
    const auto prayers = ExpectStored(&MsgData_sGetUnionPray::PrayList, guild.PrayInfos);
    // The message has three separate fields where the model has one array, so the order within the
    // array is checked too.
    EXPECT_EQ(guild.PrayState, (std::array{prayers.Pray1, prayers.Pray2, prayers.Pray3}));
}

}  // namespace
