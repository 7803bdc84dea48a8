/*
 * Plays the server for GuildData: tests receive messages, then check the guild's state, the events
 * it raised and the requests it sent in return. GuildData and PlayerData are singletons shared
 * with the code under test, and role 7 is the player's own. Joining a guild makes GuildData send
 * three queries, which a test has to read or skip before it can look at the requests it is about.
 * Several tests also place other players in view, because guild changes alter the names shown over
 * them. The request tests near the end go through Lua and compare command ids and raw bodies.
 */
#include "features/social/guild_data.h"

#include "actor/player_data.h"
#include "actor/player_hp.h"
#include "actor/role_data.h"
#include "core/game_event.h"
#include "core/ui_util.h"
#include "features/social/numbers.h"
#include "kit/enter_scene.h"
#include "kit/front_world.h"
#include "messages/scene.h"
#include "messages/skills.h"
#include "world/actor_msg_mgr.h"

namespace {

using kit::Body;
using Events = std::vector<GameEvent>;

// The references are bound when the fixture is constructed, before SetUp runs, so the base SetUp
// must not replace these singletons.
struct Guild : FrontWorld {
    GuildData& guild = *GuildData::Instance();
    PlayerData& player = *PlayerData::Instance();
    void SetUp() override {
        FrontWorld::SetUp();
        LuaMgr::Instance();
        // The tests use 7 as the id of the player's own row in member lists and of the player's
        // own kick.
        player.RoleID = 7;
        guild.RegisterNetMsg();
    }
    // Other tests rely on these values: guild 50, contribution 10, name "G" and notice "N". An id
    // of 0 stands for a player without a guild.
    void Join(i64 id = 50) {
        MsgData_sQueryMyGuildInfo info;
        info.GuidId = id;
        info.Contribution = 10;
        info.GuildName[0] = 'G';
        info.GuildNotice[0] = 'N';
        Receive(info);
    }
    // Filled by position. An online value of 1 means online, and pos 5 is the post that MasterID
    // looks for.
    struct Who {
        i64 id;
        int online, pos, level;
    };
    void ReceiveMembers(std::vector<Who> members) {
        MsgData_sQueryMyGuildMems list;
        list.Size = i32(members.size());
        for (const Who& who : members) {
            auto member = std::make_shared<MsgData_sRespGuildMemsVo>();
            member->Gid = who.id;
            member->Online = i8(who.online);
            member->Pos = i8(who.pos);
            member->Level = who.level;
            list.GuildMemList.push_back(member);
        }
        Receive(list);
    }
    // Works for any message that has a Result. The cast follows the field's own type, so callers
    // can pass a plain int. In these tests 0 is success and other values are refusals.
    template <class Answer>
    void Answer_(int result) {
        Answer answer;
        answer.Result = decltype(answer.Result)(result);
        Receive(answer);
    }
};

TEST_F(Guild, RequestsItsMembersWhenItsDataArrives) {
    EXPECT_EQ(guild.GuildID(), 0);
    // Without a guild the data is stored, but there are no members, aid or prayers to ask for.
    Join(0);
    EXPECT_TRUE(NothingWasSent());
    EXPECT_TRUE(guild.GuildInfo);
    Join();
    EXPECT_EQ(Next().cmd, MsgData_cQueryMyGuildMems::kId);
    EXPECT_EQ(Next().cmd, MsgData_cReqAidInfo::kId);
    EXPECT_EQ(Next().cmd, MsgData_cReqGetUnionPray::kId);
    EXPECT_EQ(guild.GuildName, "G");
    // The contribution is copied to the player's currency without a currency event, as the event
    // list at the end shows.
    EXPECT_EQ(player.GetCurrency(CurrencyType::CURRENCY_TYPE_GUILD_POINT), 10);

    ReceiveMembers({{7, 1, 1, 1}});
    EXPECT_TRUE(guild.IsInGuild(7));
    // The member row is still there, so this shows that IsInGuild also needs a guild id other than
    // 0.
    guild.GuildInfo->GuidId = 0;
    EXPECT_FALSE(guild.IsInGuild(7));
    EXPECT_EQ(TakeEvents(), (Events{GE_GUILD_INFO, GE_GUILD_INFO, GE_GUILD_MEMBER_LIST}));
}

// Other officers accept players, and the master may hand over the guild while the player is online.
TEST_F(Guild, RequestsItsMembersAgainWhenTheyHaveChanged) {
    Join();
    SkipRequests();
    MsgData_sUpdateGuildInfo update;
    update.GuildId = 50;
    // Join left the count at its default, so 3 is a change and the members are requested. The same
    // count a second time is no change and must stay silent, or each update would cause another
    // query.
    update.MemCnt = 3;
    Receive(update);
    EXPECT_EQ(Next().cmd, MsgData_cQueryMyGuildMems::kId);
    Receive(update);
    EXPECT_TRUE(NothingWasSent());
    MsgData_sUpdateGuildNotice notice;
    notice.GuildNotice[0] = 'M';
    Receive(notice);
    EXPECT_EQ(guild.Notice, "M");
    MsgData_sGuildReplyCountTip applicants;
    applicants.ReplyNum = 4;
    Receive(applicants);
    EXPECT_EQ(guild.GuildInfo->ApplyNum, 4);
    MsgData_sUpdateGuildMasterName master;
    // A new master means that posts have changed, so the member list is requested again although
    // the count is the same.
    master.GuildMasterName[0] = 'M';
    Receive(master);
    EXPECT_EQ(UiUtil::GetNetString(guild.GuildInfo->GuildMasterName), "M");
    EXPECT_EQ(Next().cmd, MsgData_cQueryMyGuildMems::kId);
}

TEST_F(Guild, RequestsItsDataOnceItIsFoundedOrHasANewLevel) {
    Join();
    SkipRequests();
    // A refused request must not trigger a query. The answers with 0 further down do, and the
    // query's body is a single int of 0.
    Answer_<MsgData_sCreateGuildRet>(1);
    Answer_<MsgData_sLevelUpGuild>(1);
    EXPECT_TRUE(NothingWasSent());
    Answer_<MsgData_sCreateGuildRet>(0);
    EXPECT_EQ(Next().body, Body(0));
    Answer_<MsgData_sLevelUpGuild>(0);
    EXPECT_EQ(Next().body, Body(0));
}

TEST_F(Guild, TellsWhoInvitesThePlayer) {
    MsgData_sNotifyBeInvitedGuild invitation;
    invitation.Name[0] = 'B', invitation.GuildName[0] = 'G';
    Receive(invitation);
    // The event has one string for both names, so they are joined with a comma, the inviting
    // player first.
    EXPECT_EQ(events.back().parameter.stringParameter, "B,G");
}

TEST_F(Guild, SortsMembersEvenWithUnknownOnlineStates) {
    // Member 1 is master but offline, and member 5 has the unknown online state 2. Neither may
    // come before the members whose state is exactly 1.
    std::vector<Who> members{{1, 0, 5, 90}, {2, 1, 3, 50}, {3, 1, 3, 40},
                             {4, 1, 4, 60}, {5, 2, 1, 10}, {6, 0, 1, 5}};
    // Adds many ties and the states 0 to 3, three members each. A sort needs a comparison that
    // never contradicts itself, even for states it doesn't know.
    for (int i = 0; i < 12; ++i) members.push_back({100 + i, i % 4, 0, i % 3});
    ReceiveMembers(members);
    std::vector<i64> first;
    for (int i = 0; i < 3; ++i) first.push_back(guild.MemberList[i]->Gid);
    // Member 4 has the highest post of those online. Members 2 and 3 share post 3, where the lower
    // level goes first: 40 before 50.
    EXPECT_EQ(first, (std::vector<i64>{4, 3, 2}));
    // Members 2, 3 and 4 are online, and so are 101, 105 and 109 from the loop. States 2 and 3
    // don't count.
    EXPECT_EQ(guild.GetGuildMemberOnlines(), 6);
    EXPECT_EQ(guild.MasterID(), 1);
    // Takes ids to keep the checks short; both must be in the list, as the results are
    // dereferenced. A negative result puts a before b.
    const auto compare = [&](i64 a, i64 b) {
        return GuildData::CompareMember(*guild.GetMemberInfo(a), *guild.GetMemberInfo(b));
    };
    EXPECT_EQ(std::tuple(compare(3, 2), compare(2, 3), compare(2, 2)), std::tuple(-1, 1, 0));  // by level
    EXPECT_EQ(std::tuple(compare(4, 2), compare(2, 4)), std::tuple(-1, 1));                    // by post
    EXPECT_EQ(std::tuple(compare(2, 1), compare(1, 2)), std::tuple(-1, 1));  // players who are online come first
}

TEST_F(Guild, ListsOthersPageByPage) {
    MsgData_sGuildList list;
    list.RecomendGuid = 5, list.Page = 2;
    Receive(list);
    // Refers to an element of the recorded events, so nothing may be recorded while it is in use.
    const EventParameter& told = events.back().parameter;
    EXPECT_EQ(std::pair(told.longParameter, told.intParameter), std::pair(i64(5), 2));
    EXPECT_FALSE(told.objParameter.IsNone());
}

TEST_F(Guild, ChangesPostsWithTheLeader) {
    Join();
    // Without a member list there is no master to find, and the answer is 0.
    EXPECT_EQ(guild.MasterID(), 0);
    Step(1, 1);
    ReceiveMembers({{7, 1, 5, 50}, {8, 1, 1, 50}});
    // The clock is narrowed to float first, since the unrounded value could differ from the stored
    // one.
    EXPECT_EQ(guild.UpdateMemberTime, float(engine::Clock::RealTime()));
    MsgData_sChangeLeader change;
    change.OldId = 7;
    change.NewId = 8;
    // This is the post the old leader gets. The player is that leader, so the player's own post in
    // GuildInfo becomes 2, while role 8 takes over as master.
    change.Pos = 2;
    Receive(change);
    EXPECT_EQ(guild.GuildInfo->Pos, 2);
    EXPECT_EQ(guild.MasterID(), 8);
    MsgData_sChangeGuildPos pos;
    pos.MemGid = 7;
    pos.Pos = 4;
    // A refused change leaves the post at 2. The same message with result 0 then moves it to 4.
    pos.Result = 1;
    Receive(pos);
    EXPECT_EQ(guild.GuildInfo->Pos, 2);
    pos.Result = 0;
    Receive(pos);
    EXPECT_EQ(guild.GuildInfo->Pos, 4);
}

TEST_F(Guild, IsClearedWhenThePlayerLeaves) {
    // Four ways out of the guild: quitting, its dismissal, being kicked and the cleanup at logout.
    // All must leave the same empty state, and the last event recorded must be the one that
    // belongs to the way out.
    const struct {
        std::function<void()> out;
        GameEvent event;
    } kCases[] = {
        {[&] { Answer_<MsgData_sQuitGuild>(0); }, GE_GUILD_QUIT},
        {[&] { Answer_<MsgData_sDismissGuild>(0); }, GE_GUILD_DISMISS},
        {[&] {
             MsgData_sKickGuildMemeber kick;
             kick.MemGid = 7;
             Receive(kick);
         },
         GE_GUILD_KICK_MEMBER},
        {[&] { Fire(GE_CLEANUP_USER_DATA); }, GE_CLEANUP_USER_DATA},
    };
    for (const auto& c : kCases) {
        Join();
        ReceiveMembers({{7, 1, 5, 50}});
        events.clear();
        // A refused request to quit must keep the guild, or the checks below would pass for the
        // wrong reason.
        Answer_<MsgData_sQuitGuild>(3);
        EXPECT_EQ(guild.GuildID(), 50);
        c.out();
        EXPECT_EQ(events.back().ge, c.event);
        EXPECT_FALSE(guild.GuildInfo);
        EXPECT_EQ(guild.GuildName + guild.Notice, "");
        EXPECT_TRUE(guild.MemberList.empty());
        EXPECT_FALSE(events.back().parameter.objParameter.If<engine::SharedValue>());
    }
}

TEST_F(Guild, RemovesAllAnsweredApplications) {
    Join();
    for (int i = 0; i < 3; ++i) Next();
    MsgData_sQueryMyGuildApplys list;
    list.Size = 3;
    for (int i = 1; i <= 3; ++i) {
        list.GuildApplysList.push_back(std::make_shared<MsgData_sRespGuildApplysVo>());
        list.GuildApplysList.back()->Gid = i;
    }
    // The members are requested again just when both values are 0, because then new ones have
    // joined. In the other cases the applications still go, but the member list is unchanged.
    const struct {
        int verify, result;
        bool asks;
    } kCases[] = {{0, 0, true}, {0, 1, false}, {1, 0, false}};
    Receive(list);
    // Asking for the list empties the old one at once, before the answer arrives.
    guild.SendQueryApplyListRequest();
    EXPECT_TRUE(guild.ApplysList.empty());
    SkipRequests();
    for (const auto& c : kCases) {
        // Brings back three applications, as the round before left one.
        Receive(list);
        EXPECT_EQ(guild.GuildInfo->ApplyNum, 3);
        MsgData_sVerifyGuildApply answer;
        answer.Verify = c.verify;
        answer.Size = 2;
        // Answers the first and the last of three, so one removal must not make the next miss its
        // row. Applicant 2 stays, hence the count of 1.
        for (const int id : {1, 3}) {
            answer.GuildApplyList.push_back(std::make_shared<MsgData_sRespGuildApplyVo>());
            answer.GuildApplyList.back()->MemGid = id;
            answer.GuildApplyList.back()->Result = i8(c.result);
        }
        Receive(answer);
        const EventParameter& told = events.back().parameter;
        EXPECT_EQ(told.intParameter, c.verify);
        EXPECT_EQ(told.objParameter.As<decltype(answer.GuildApplyList)>().size(), 2u);
        EXPECT_EQ(guild.GuildInfo->ApplyNum, 1);
        if (c.asks) {
            EXPECT_EQ(Next().cmd, MsgData_cQueryMyGuildMems::kId);
        }
        // Covers both outcomes: nothing besides the member query, or nothing at all.
        EXPECT_TRUE(NothingWasSent());
    }
}

TEST_F(Guild, AnswersAnyNumberOfApplicationsAtOnce) {
    guild.SendVerifyApplyRequest(1, std::vector<i64>(700, 5));
    const auto first = Next().body, second = Next().body;
    // The ids take 700 * 8 = 5600 bytes. Each of the two requests adds a header of 8 bytes, an int
    // for the decision and an int for the count, which makes 5616.
    EXPECT_EQ(first.size() + second.size(), 2 * 8 + 700 * 8);
    // The first byte is the low byte of the decision, so it equals 1.
    EXPECT_EQ(second[0], 1) << "the second request repeats the decision";
}

// The server reports only the members, not the guilds of the players in view.
TEST_F(Guild, ShowsItsNameOverItsMembers) {
    CPlayerObject* own = AddPlayer({});
    // The head bar must exist before the guild data arrives, since the update event is meant for
    // it.
    own->mHealth = std::make_shared<VRN_PlayerHP>(own);
    Join(50);
    EXPECT_EQ(std::ranges::count(events, GE_CC_UpdateGuild, &Heard::ge), 1);
    EXPECT_EQ(guild.Notice, "N");
    events.clear();
    Answer_<MsgData_sQuitGuild>(0);
    EXPECT_EQ(std::ranges::count(events, GE_CC_UpdateGuild, &Heard::ge), 1);
    Join(50);
    // Ordered by id, so bars() lists players 8, 9, 10 and 11 in that order, with a comma after
    // each name.
    std::map<i64, CPlayerObject*> others;
    const auto bars = [&] {
        std::string names;
        for (const auto& [id, other] : others) names += other->m_BaseAttr->GuildName + ",";
        return names;
    };
    // Player 8 already shows the guild, 9 has joined unnoticed, 10 still shows a guild it is no
    // longer in, and 11 belongs to another one. The first tuple fixes the element type, so the
    // others can be plain braces.
    for (const auto& [id, of, name] : {std::tuple(8, 50, "G"), {9, 0, ""}, {10, 50, "G"}, {11, 60, "H"}}) {
        auto* other = others[id] = engine::NewObject("other")->Add<CPlayerObject>();
        other->serverID = id;
        other->m_BaseAttr = std::make_shared<BaseAttr>();
        other->m_BaseAttr->GuildID = of, other->m_BaseAttr->GuildName = name;
        other->mHealth = std::make_shared<VRN_PlayerHP>(other);
        // GuildData finds the players in view through this list, so the actors have to be added to
        // it.
        CoreEntry::gActorMgr()->GetAllPlayerActors().push_back(other);
    }
    events.clear();
    ReceiveMembers({{7, 1, 5, 1}, {8, 1, 1, 1}, {9, 1, 1, 1}});
    // Player 9 gains the name and 10 loses it. Player 8 was right already and 11 is in guild 60,
    // so there are exactly two update events before the one for the list.
    EXPECT_EQ(bars(), "G,G,,H,");
    EXPECT_EQ(TakeEvents(), (Events{GE_CC_UpdateGuild, GE_CC_UpdateGuild, GE_GUILD_MEMBER_LIST}));
    const auto kick = [&](i64 id) {
        MsgData_sKickGuildMemeber answer;
        answer.MemGid = id;
        Receive(answer);
    };
    kick(8);
    EXPECT_EQ(others[8]->m_BaseAttr->GuildID, 0);
    EXPECT_EQ(bars(), ",G,,H,");
    // A copy, so it doesn't depend on the recorded events. The event has to carry the removed
    // member's row, as the list no longer holds it.
    const engine::Value who = events.back().parameter.objParameter;
    EXPECT_EQ(who.As<std::shared_ptr<MsgData_sRespGuildMemsVo>>()->Gid, 8);
    Answer_<MsgData_sDismissGuild>(0);
    EXPECT_EQ(bars(), ",,,H,");

    // Player 11 already has guild id 60, so its name stays "H" although Join calls the guild "G".
    // When the player is kicked, the names of the remaining members must not be cleared.
    Join(60);
    ReceiveMembers({{7, 1, 1, 1}, {11, 1, 5, 1}});
    kick(7);
    EXPECT_EQ(bars(), ",,,H,") << "the others are still members";
}

// A player who changes shape appears with a new name from this record.
TEST_F(Guild, UpdatesTheRecordsOfItsMembersInView) {
    // Called for its effect, as the result is unused: the manager has to be there before the
    // player enters the scene.
    CoreEntry::gSceneObjMgr();
    Step();
    MsgData_sSceneObjectEnterHuman human;
    // The record starts without a guild, so what is checked below can only come from the member
    // list.
    human.Guid = 8, human.ObjType = 4;
    kit::EnterScene(human);
    Join(50);
    ReceiveMembers({{7, 1, 5, 1}, {8, 1, 1, 1}});
    // The cast gives null if there is no record or it is of another type, so it is checked before
    // use.
    const auto record =
        std::dynamic_pointer_cast<MsgData_sSceneObjectEnterHuman>(CoreEntry::gSceneObjMgr()->GetEntityData(8));
    ASSERT_TRUE(record);
    EXPECT_EQ(record->GuildID, 50);
    EXPECT_EQ(UiUtil::GetNetString(record->GuildName), "G");
}

TEST_F(Guild, KeepsThePlayersOwnRecordUpToDate) {
    Join();
    ReceiveMembers({{7, 1, 1, 1}, {8, 1, 1, 1}});
    // The message has no member id: it is always about the player. It must reach both the player's
    // row in the list and GuildInfo, and leave member 8 alone.
    MsgData_sUpdateMyGuildMemInfo update;
    update.Pos = 3, update.Con = 4, update.TotalCon = 5, update.Loyalty = 6;
    Receive(update);
    const auto own = guild.GetMemberInfo(7);
    EXPECT_EQ(std::tuple(own->Pos, own->Contribute, own->AllContribute, own->Loyalty), std::tuple(3, 4, 5, 6));
    const auto& info = *guild.GuildInfo;
    EXPECT_EQ(std::tuple(info.Pos, info.Contribution, info.TotalContribution, info.Loyalty),
              std::tuple(3, 4, 5, 6));
    EXPECT_EQ(guild.GetMemberInfo(8)->Pos, 1);
}

TEST_F(Guild, CountsContributionAsACurrency) {
    Join();
    events.clear();
    MsgData_sUpdateMyGuildMemInfo update;
    // Equals the contribution from Join, so no currency event may follow, although the total
    // changes.
    update.Con = 10;
    update.TotalCon = 99;
    Receive(update);
    EXPECT_EQ(TakeEvents(), Events{GE_GUILD_UPDATE_MY_INFO});
    // A listener may clear the guild's data.
    CoreEntry::gEventMgr()->AddListener(GE_PLAYER_CURRENCY, [&](GameEvent, EventArg) { guild.ClearData(); });
    // The changed contribution raises the currency event first, and the listener clears GuildInfo
    // in the middle of the handler. The handler must still finish, set the currency to 12 and
    // raise its own event.
    update.Con = 12;
    Receive(update);
    EXPECT_EQ(TakeEvents(), (Events{GE_PLAYER_CURRENCY, GE_GUILD_UPDATE_MY_INFO}));
    EXPECT_EQ(player.GetCurrency(CurrencyType::CURRENCY_TYPE_GUILD_POINT), 12);
}

TEST_F(Guild, UpdatesResourcesAndSkills) {
    // Both lookups must return 0 while there is no GuildInfo.
    EXPECT_EQ(guild.GetGuildSkill(1), 0);
    EXPECT_EQ(guild.GetResNumber(0), 0);
    Join();
    MsgData_sUpdateGuildInfo update;
    update.GuildId = 51;
    // Needs more than 32 bits, so a narrower field anywhere on the way would lose it.
    update.Power = i64(1) << 40;
    // The resource sits in slot 2 and is found by its item id 5, not by its position.
    update.GuildResList[2] = std::make_shared<MsgData_sRespGuildResVo>();
    update.GuildResList[2]->ItemId = 5;
    update.GuildResList[2]->Count = 6;
    Receive(update);
    EXPECT_EQ(guild.GuildID(), 51);
    EXPECT_EQ(guild.GuildInfo->Power, i64(1) << 40);
    EXPECT_EQ(guild.GetResNumber(5), 6);
    MsgData_sGuildContribute contribute;
    // Carries no resources. The message replaces the list, so item 5 is gone and its number is 0.
    contribute.Captial = 2.5;
    Receive(contribute);
    EXPECT_EQ(guild.GetResNumber(5), 0);
    EXPECT_EQ(guild.GuildInfo->Captial, 2.5);

    for (int i = 0; i < 8; ++i) guild.GuildInfo->GuildSkillList[i]->SkillId = 100 * (i + 1);
    // Skills are counted from 1, so 1 and 8 are the ends of the eight slots and 0 and 9 lie
    // outside. A level adds 1 to the skill id: slot 8 goes from 800 to 801, while an id outside
    // changes nothing and reads as 0.
    for (const int id : {0, 1, 8, 9}) {
        MsgData_sLevelUpMyGuildSkill up;
        up.Id = id;
        Receive(up);
        EXPECT_EQ(guild.GetGuildSkill(id), id >= 1 && id <= 8 ? 100 * id + 1 : 0);
    }
}

TEST_F(Guild, UpdatesItsNameInTheHeadBar) {
    // The name change names its player by this id, so 71 is somebody else and 70 is the player.
    RoleData::Instance()->serverID = 70;
    CPlayerObject* actor = AddPlayer({});
    actor->mHealth = std::make_shared<VRN_PlayerHP>(actor);
    MsgData_sResPlayerNameChange change;
    change.Name[0] = 'X';
    change.Type = 2;
    change.ServerID = 71;
    // Each event gets its own copy, so later edits of the message can't reach one already fired.
    Fire(GE_PLAYER_NAME_CHANGE, EventParameter::Get(std::make_shared<MsgData_sResPlayerNameChange>(change)));
    EXPECT_EQ(guild.GuildName, "");
    change.ServerID = 70;
    events.clear();
    Fire(GE_PLAYER_NAME_CHANGE, EventParameter::Get(std::make_shared<MsgData_sResPlayerNameChange>(change)));
    EXPECT_EQ(guild.GuildName, "X");
    // The update raised while the name change is handled comes first in the record, so front()
    // finds it.
    EXPECT_EQ(events.front().ge, GE_CC_UpdateGuild);
    EXPECT_EQ(events.front().parameter.objParameter.As<VRN_PlayerHP*>(), actor->Health());

    CPlayerObject* others[2];
    for (int i = 0; i < 2; ++i) {
        others[i] = engine::NewObject("other")->Add<CPlayerObject>();
        others[i]->m_BaseAttr = std::make_shared<BaseAttr>();
        // The guilds are 50 and 51. The next change is for guild 51, so just the second player is
        // renamed, and the player's own guild stays "X".
        others[i]->m_BaseAttr->GuildID = 50 + i;
        others[i]->mHealth = std::make_shared<VRN_PlayerHP>(others[i]);
        CoreEntry::gActorMgr()->GetAllPlayerActors().push_back(others[i]);
    }
    change.GuildID = 51;
    change.ServerID = 71;
    change.Name[0] = 'Y';
    events.clear();
    Fire(GE_PLAYER_NAME_CHANGE, EventParameter::Get(std::make_shared<MsgData_sResPlayerNameChange>(change)));
    EXPECT_EQ(guild.GuildName, "X");
    EXPECT_EQ(others[0]->m_BaseAttr->GuildName, "");
    EXPECT_EQ(others[1]->m_BaseAttr->GuildName, "Y");
    EXPECT_EQ(events.front().parameter.objParameter.As<VRN_PlayerHP*>(), others[1]->Health());

    change.Type = 3;  // the name of the player's spouse
    // An id of 0 must still reach the head bar with the new name "Y".
    change.ServerID = 0;
    events.clear();
    Fire(GE_PLAYER_NAME_CHANGE, EventParameter::Get(std::make_shared<MsgData_sResPlayerNameChange>(change)));
    EXPECT_EQ(events.front().ge, GE_CC_UpdateMateName);
    EXPECT_EQ(events.front().parameter.stringParameter, "Y");

    change.ServerID = 12345;  // a player who has just left
    events.clear();
    Fire(GE_PLAYER_NAME_CHANGE, EventParameter::Get(std::make_shared<MsgData_sResPlayerNameChange>(change)));
    // Reading front() needs at least one recorded event, even though the change itself is ignored.
    EXPECT_NE(events.front().ge, GE_CC_UpdateMateName);
}

// ---- aid, prayers, alliance

TEST_F(Guild, ListsThePlayersOwnPrayer) {
    player.BaseAttr.Name = "Bob";
    // Prayers 1 to 3 are valid. 0 and 4 are one step outside and must not touch the states or the
    // list, though they still raise the event, hence five events for three entries.
    for (const int id : {0, 2, 4, 1, 3}) {
        MsgData_sUnionPray pray;
        pray.PrayID = id;
        Receive(pray);
    }
    EXPECT_EQ(guild.PrayState, (std::array{1, 1, 1}));
    ASSERT_EQ(guild.PrayInfos.size(), 3u);
    EXPECT_EQ(UiUtil::GetNetString(guild.PrayInfos[0]->Name), "Bob");
    EXPECT_EQ(guild.PrayInfos[0]->Time, UiUtil::GetNowTimeStamp());
    EXPECT_EQ(TakeEvents(), Events(5, GE_GUILD_PRAY));
    // Entries keep the order of arrival: 2, 1, 3.
    EXPECT_EQ(guild.PrayInfos.at(0)->PrayID, 2);
    // Clearing resets the states but keeps the list of prayers, which is replaced when the server
    // sends the next one.
    guild.ClearData();
    EXPECT_EQ(guild.PrayState, (std::array<int, 3>{}));
    EXPECT_EQ(guild.PrayInfos.size(), 3u);
    Receive(MsgData_sGetUnionPray());
    EXPECT_TRUE(guild.PrayInfos.empty());
}

TEST_F(Guild, UpdatesItsAid) {
    // No aid data has arrived yet, so there is no level to raise and the answer must not create
    // any.
    Answer_<MsgData_sBackAidUpLevelInfo>(0);
    EXPECT_FALSE(guild.AidInfo);
    Receive(MsgData_sBackAidInfo());
    // Two of the three answers succeed, so the level goes from 0 to 2.
    for (const int result : {0, 1, 0}) Answer_<MsgData_sBackAidUpLevelInfo>(result);
    EXPECT_EQ(guild.AidInfo->AidLevel, 2);
    Receive(MsgData_sBackAidBapInfo());
    EXPECT_TRUE(guild.TempAidAttr);
    // Sending the decision drops the pending attributes at once, without waiting for an answer.
    guild.SendAidOPRequest(1);
    EXPECT_FALSE(guild.TempAidAttr);
}

TEST_F(Guild, UpdatesItsAlliance) {
    // 0 stands for the player's own guild. There is none yet, so 0 is sent; with guild 50 the same
    // call sends 50.
    guild.SendGuildAllianceRequest(0);
    EXPECT_EQ(Next().body, Body(i64(0)));
    Join();
    MsgData_sCreateAlliance created;
    // A negative id must be kept as it is and not be taken for no alliance, which is 0.
    created.GuildId = -5;
    Receive(created);
    EXPECT_EQ(guild.GuildInfo->AllianceGuildId, -5);
    Receive(MsgData_sDismissGuildAlliance());
    EXPECT_EQ(guild.GuildInfo->AllianceGuildId, 0);
    EXPECT_EQ(events.back().ge, GE_GUILD_DISMISS_ALLIANCE);
    Receive(MsgData_sQueryAllianceGuildInfo());
    EXPECT_TRUE(guild.AllianceInfo);

    MsgData_sQueryGuildAllianceApplys list;
    list.Size = 1;
    list.GuildAllianceApplysList.push_back(std::make_shared<MsgData_sRespGuildAllianceApplysVo>());
    list.GuildAllianceApplysList[0]->Id = 60;
    Receive(list);
    MsgData_sGuildAllianceVerify answer;
    answer.Size = 1;
    answer.GuildAllianceApplyList.push_back(std::make_shared<MsgData_sReqGuildAllianceApplyVo>());
    answer.GuildAllianceApplyList[0]->GuildId = 60;
    // The application is removed although the result isn't 0: what counts is that it was answered.
    answer.GuildAllianceApplyList[0]->Result = 1;
    Receive(answer);
    EXPECT_TRUE(guild.AllianceApplysList.empty());

    MsgData_sGuildMilitary military;
    military.m_i8power = i64(1) << 40;
    Receive(military);
    EXPECT_EQ(guild.GuildInfo->Power, i64(1) << 40);
    // Listeners must read the value as i64; the event carries it as that type.
    EXPECT_EQ(events.back().parameter.objParameter.As<i64>(), i64(1) << 40);
}

// ---- requests, as scripts send them

template <std::size_t size>
sample::Bytes Text(std::string text) {
    // Pads with zeros up to the size of the field and cuts off anything longer.
    text.resize(size);
    return {text.begin(), text.end()};
}
// Joins the fields of one body: Text<32> + Text<128> gives 160 bytes.
sample::Bytes operator+(sample::Bytes a, const sample::Bytes& b) {
    a.insert(a.end(), b.begin(), b.end());
    return a;
}

TEST_F(Guild, SendsRequests) {
    Join();
    // Reads the three queries that Join caused; otherwise the loop would take them for the first
    // calls.
    for (int i = 0; i < 3; ++i) Next();
    // The cases share one guild. Requests to quit or dismiss it don't clear anything without an
    // answer, so the alliance request further down still fills in 50 for its 0. The argument of
    // SendQueryGuildInfoRequest picks the request: 1 goes out as an int, 2 as an i64 under another
    // id.
    const struct {
        const char* call;
        i16 id;
        sample::Bytes body;
    } kCases[] = {
        {"SendGuildListRequest(1, 2, true)", 2038, Body(1, 2, 1)},
        {"SendQueryGuildInfoRequest(1)", 2039, Body(1)},
        {"SendQueryGuildInfoRequest(2)", 2056, Body(i64(2))},
        {"SendQueryGuildMemberRequest()", 2040, {}},
        {"SendQueryGuildEventRequest()", 2041, {}},
        {"SendCreateGuildRequest('A', 'B')", 2042, Text<32>("A") + Text<128>("B")},
        {"SendQuitGuildRequest()", 2043, {}},
        {"SendDismissGuildRequest()", 2044, {}},
        {"SendLevelUpGuildRequest()", 2045, {}},
        {"SendLevelUpGuildSkillRequest(3)", 2046, Body(3)},
        {"SendChangePosRequest(5, 3)", 2047, Body(i64(5), 3)},
        {"SendChangeNoticeRequest('Hi')", 2048, Text<128>("Hi")},
        {"SendVerifyApplyRequest(1, {5, 6})", 2049, Body(1, 2, i64(5), i64(6))},
        {"SendVerifyApplyRequestForLua(1, {})", 2049, Body(1, 0)},
        {"SendVerifyOneApplyRequest(0, 5)", 2049, Body(0, 1, i64(5))},
        {"SendKickMemeberRequest(5)", 2050, Body(i64(5))},
        {"SendApplyGuildRequest(5, 1)", 2051, Body(i64(5), 1)},
        {"SendInviteRequest(5)", 2052, Body(i64(5))},
        {"SendInviteResultRequest(5, 1)", 2053, Body(i64(5), 1)},
        {"SendSetAutoVerifyRequest(1, 30)", 2055, Body(1, 30)},
        {"SendQueryApplyListRequest()", 2057, {}},
        {"SendChangeLeaderRequest(5)", 2058, Body(i64(5))},
        {"SendContributeRequest(5, 6)", 2059, Body(5, 6)},
        {"SendLevelUpMySkillRequest(3)", 2060, Body(3)},
        {"SendSearchRequest(1, 2, 'A')", 2061, Body(1, 2) + Text<32>("A")},
        {"SendAidInfoRequest()", 2071, {}},
        {"SendAidBapRequest()", 2072, {}},
        {"SendAidOPRequest(1)", 2069, Body(1)},
        {"SendAidLevelUpRequest()", 2073, {}},
        {"SendPrayInfoRequest()", 2139, {}},
        {"SendPrayOPRequest(2)", 2141, Body(2)},
        {"SendGuildAllianceRequest(0)", 2064, Body(i64(50))},
        {"SendQueryAllianceApplysRequest()", 2066, {}},
        {"SendAllianceApplysVerifyRequest(1, {5})", 2068, Body(1, 1, i64(5))},
        {"SendQueryTanhe()", 2223, {}},
        {"SendTanhe()", 2224, {}},
    };
    for (const auto& c : kCases) {
        LuaMgr::DoString(std::string("PlayerData.Instance.GuildData:") + c.call);
        const sample::GameRequest request = Next();
        EXPECT_EQ(request.cmd, c.id) << c.call;
        EXPECT_EQ(request.body, c.body) << c.call;
    }
    // SendSetAutoVerifyRequest(1, 30) stores its choice itself, as no answer has been received
    // here.
    EXPECT_EQ(guild.GuildInfo->Autoagree, 1);
}

TEST_F(Guild, KeepsItsNoticeWhenTheNewOneIsTooLong) {
    // Logging has to be on for the expected error to be counted.
    LogMgr::EnableLog = true;
    ExpectErrors(1);
    guild.SendChangeNoticeRequest(std::string(129, 'x'));
    EXPECT_TRUE(NothingWasSent());
    // 128 characters fill the field to the last byte, with no zero at the end; one more is refused
    // and not cut.
    guild.SendChangeNoticeRequest(std::string(128, 'x'));
    EXPECT_EQ(Next().body, sample::Bytes(128, 'x'));
}

}  // namespace
