// The local player's data after messages from the server.
#include "actor/kinds/other_player.h"
#include "actor/numbers.h"
#include "actor/player_data.h"
#include "actor/role_data.h"
#include "combat/skill_data.h"
#include "core/game_event.h"
#include "engine/objects/frame.h"
#include "features/growth/magic_key_data_mgr.h"
#include "features/growth/nei_gongin_data_mgr.h"
#include "features/growth/ride_data.h"
#include "features/growth/shen_bing_mgr.h"
#include "features/growth/shield_mgr.h"
#include "features/growth/title_mgr.h"
#include "features/growth/treasure_mgr.h"
#include "features/items/equip_data_mgr.h"
#include "features/items/fashion_data.h"
#include "features/social/mail_data_mgr.h"
#include "handlers/other_player_data.h"
#include "handlers/role_mgr.h"
#include "kit/front_world.h"
#include "messages/appearance.h"
#include "messages/dungeons.h"
#include "messages/equipment.h"
#include "messages/growth.h"
#include "messages/guilds.h"
#include "messages/message_ids.h"
#include "messages/other_players.h"
#include "messages/scene.h"
#include "messages/teams.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "navigation/maps/map_mgr.h"
#include "world/look_parts.h"
#include "world/move_msg_hub.h"

namespace {

// The reference is bound when the fixture is constructed, before SetUp runs, so the tests rely on
// the same PlayerData instance staying in place throughout.
struct Player : FrontWorld {
    PlayerData& player = *PlayerData::Instance();
    void SetUp() override {
        FrontWorld::SetUp();
        // The model hears the server's messages only through the handlers registered here.
        player.RegisterNetMsg();
        // Drops whatever the set-up fired, so that tests can compare complete lists of events.
        events.clear();
    }
    // Hands the values to the model directly, without a message. The type is narrowed to i8, so
    // stat numbers must not exceed 127.
    void Update(std::vector<std::pair<int, double>> values) {
        std::vector<std::shared_ptr<MsgData_sClientAttr>> attrs;
        for (const auto& [stat, value] : values) {
            attrs.push_back(std::make_shared<MsgData_sClientAttr>());
            attrs.back()->AttrType = i8(stat);
            attrs.back()->AttrValue = value;
        }
        player.OnUpdateAttr(attrs);
    }
};

TEST_F(Player, GetsItsIdentityFromTheServer) {
    // The script's ready becomes true only if InitPlayerData is called as a method, with
    // ModelManager as self. Reset is a number here, which Lua can't call.
    LuaMgr::DoString(
        "ModelManager = {InitPlayerData = function(self) ready = self == ModelManager end, Reset = 5}");
    MsgData_sMeInfo me;
    me.RoleID = 42;
    me.RoleName.fill('x');  // no zero at the end
    me.Job = 3;
    me.Gender = 1;
    me.ZhenYing = 2;
    me.Icon = 6;
    Receive(me);
    EXPECT_EQ(player.RoleID, 42);
    EXPECT_EQ(player.Icon, 6);
    // The name fills all 32 bytes of its field, so the reader has to stop at the end of the field
    // and can't rely on a final zero.
    EXPECT_EQ(player.BaseAttr.Name, std::string(32, 'x'));
    EXPECT_EQ(player.BaseAttr.Prof(), 3);
    EXPECT_EQ(player.BaseAttr.Gender(), 1);
    EXPECT_EQ(player.BaseAttr.Faction, 2);
    // RoleData keeps its own copy of the faction and the id, and both have to follow the same
    // message.
    EXPECT_EQ(RoleData::Instance()->faction, 2);
    EXPECT_EQ(RoleData::Instance()->serverID, 42);
    EXPECT_TRUE(ScriptGlobals().GetOr<bool>("ready"));
    EXPECT_EQ(TakeEvents(), (std::vector{GE_PLAYER_INFO, GE_PLAYER_DATA_INIT}));
    // The requests reach the server with a delay, so the test waits for them. Each of the five has
    // to be there exactly once.
    EXPECT_TRUE(Until([&] {
        return server.Count(MsgData_cTeamInfo::kId) == 1 && server.Count(MsgData_cReqArenaList::kId) == 1 &&
               server.Count(MsgData_cReqMeArenaInfo::kId) == 1 &&
               server.Count(VRN_NetMsgDef::C_GetMailList) == 1 && server.Count(MsgData_cDianfengInfo::kId) == 1;
    }));

    const auto sent = server.Requests();
    EXPECT_EQ(std::ranges::find(sent, MsgData_cTeamInfo::kId, &sample::GameRequest::cmd)->body, kit::Body(i64(0)))
        << "0 stands for the player's own team";

    player.SkillData().mIsTold = true;
    Receive(MsgData_sHunmanDataLoaded());
    EXPECT_TRUE(player.DataIsInited());
    EXPECT_EQ(TakeEvents(), std::vector{GE_INIT_DATA_LOAD});
    player.SetBindGold(5);
    MsgData_sTeleportFreeTime free;
    free.Time = 3;
    Receive(free);
    EXPECT_EQ(player.TeleportFreeTime, 3);
    EXPECT_EQ(TakeEvents(), std::vector{GE_TELEPORT_FREE_TIME});
    MsgData_sWorldLevel world;
    world.level = 40;
    Receive(world);
    EXPECT_EQ(player.BaseAttr.WorldLevel, 40);
    // Bit 33 lies above the low 32 bits, so a cleanup that reset only an int would leave it set.
    player.BaseAttr.SetUnitBit(33, true);
    MsgData_sSetPKRule rule;
    rule.ID = PKModeType::PK_MODE_ALL;
    rule.SelfPK = rule.State = 2;
    Receive(rule);
    // Auto-fight, the flying flag and the mail live outside the player's own fields. They are
    // filled here to show that the single cleanup event reaches them as well.
    CoreEntry::gAutoAIMgr()->SetAutoFight(true);
    VRN_MoveMsgHub::bFly = true;
    player.MailDataMgr().Mail[1] = std::make_shared<MailVo>();
    Fire(GE_CLEANUP_USER_DATA);
    EXPECT_TRUE(player.MailDataMgr().Mail.empty());
    EXPECT_FALSE(CoreEntry::gAutoAIMgr()->AutoFight());
    EXPECT_FALSE(VRN_MoveMsgHub::bFly);
    EXPECT_FALSE(player.DataIsInited());
    EXPECT_EQ(player.BaseAttr.Prof(), 0);
    EXPECT_FALSE(player.BaseAttr.GetUnitBit(33));
    // The id outlasts the cleanup. This allows the next login to be compared with the role before
    // it, which decides what carries over.
    EXPECT_EQ(player.RoleID, 42);
    // The four values were 5, 3, 2 and 2 before the cleanup, and a sum of 0 shows that they were
    // reset.
    EXPECT_EQ(player.BindGold() + player.TeleportFreeTime + player.SelfPK + player.CurPKState, 0);
    // The same mode was in force before the cleanup. If it were still remembered, this request
    // could pass for a choice that changes nothing, and the server would never hear of it.
    player.SendSetPKRuleRequest(PKModeType::PK_MODE_ALL);  // the next role chooses the same mode
    EXPECT_TRUE(Until([&] { return server.Count(MsgData_cSetPKRule::kId) == 1; }));
}

// After a lost connection the client may have to log in again. The player shouldn't have to switch auto-fight on
// again, but another role, or a player who has left the game, begins without it.
TEST_F(Player, AutoFightGoesOnAfterANewLogin) {
    // Only the first row goes on fighting: auto-fight was on, the player didn't leave, and role 42
    // came back. Each other row changes one of these three conditions.
    const struct {
        bool fights, isLogout;
        i64 next;
        bool goesOn;
    } kCases[] = {
        {true, false, 42, true}, {true, false, 43, false}, {true, true, 42, false}, {false, false, 42, false}};
    for (const auto& c : kCases) {
        MsgData_sMeInfo me;
        me.RoleID = 42;
        Receive(me);
        // The setting has to survive for role 42 in each row, even after a logout, while role 43
        // must not inherit it. Settings and the running auto-fight therefore follow different
        // rules.
        CoreEntry::gAutoAIMgr()->Config()->SetBuyPotion(true);
        CoreEntry::gAutoAIMgr()->SetAutoFight(c.fights);
        // This flag is what tells a player who left the game from a lost connection. It must be
        // set before the cleanup, where the third row loses its auto-fight although role 42
        // returns.
        RoleMgr::Instance()->IsLogin = c.isLogout;
        Fire(GE_CLEANUP_USER_DATA);
        me.RoleID = c.next;
        Receive(me);
        EXPECT_EQ(CoreEntry::gAutoAIMgr()->AutoFight(), c.goesOn) << c.fights << c.isLogout << c.next;
        EXPECT_EQ(CoreEntry::gAutoAIMgr()->Config()->BuyPotion(), c.next == 42)
            << "each role has its own settings";
        // The next row must start with auto-fight off, whatever this one ended with.
        CoreEntry::gAutoAIMgr()->SetAutoFight(false);
    }
}

// The server introduces the player again when the login is resumed. The values of another role don't count.
TEST_F(Player, KeepsItsAttributesWhenTheLoginIsResumed) {
    // The first 42 is new and starts at level 0, the second finds the level 10 that the first
    // round set, and 43 starts at 0 again.
    for (const i64 role : {42, 42, 43}) {
        MsgData_sMeInfo me;
        me.RoleID = role;
        // This has to be worked out before Receive, which overwrites the player's id with the new
        // one.
        const bool isSame = player.RoleID == role;
        Receive(me);
        EXPECT_EQ(player.BaseAttr.Level(), isSame ? 10 : 0);
        // Stat 6 is the level. It is set after the check, so the next round finds a value that was
        // either kept or dropped.
        Update({{6, 10}});
    }
}

TEST_F(Player, HasTheSameLookInEachMessage) {
    MsgData_sMeInfo own;
    MsgData_sSceneObjectEnterHuman seen;  // what the server sends to other players
    int value = 100;
    // Gives a part the same new number in both records, from 101 for Dress to 116 for WeddingId.
    // As no number is used twice, a handler that mixes up two parts is noticed.
    const auto wear = [&](i32& part, i32& seenPart) { part = seenPart = ++value; };
    wear(own.Dress, seen.Dress);
    wear(own.Weapon, seen.Weapon);
    wear(own.FashionWing, seen.FashionWing);
    wear(own.FashionDress, seen.FashionDress);
    wear(own.FashionWeapon, seen.FashionWeapon);
    wear(own.FashionState, seen.FashionState);
    wear(own.ShenBing, seen.ShenBin);
    wear(own.Wing, seen.Wing);
    wear(own.Footprints, seen.Footprints);
    // The two messages use different names for some parts, so this list is also the record of
    // which fields belong together.
    wear(own.FaBao, seen.MagicKey);
    wear(own.GuanZhi, seen.GuanZhi);
    wear(own.MingLunLevel, seen.MingLun);
    wear(own.ZhenFaID, seen.ZhenfaId);
    wear(own.EquipStarMin, seen.EquipStarMin);
    wear(own.LordSuitId, seen.LordSuitId);
    wear(own.WeddingId, seen.WeddingId);
    own.TransferID = 300;
    LuaMgr::DoString("ModelManager = {TransformModel = {GetLevel = function(id) return id // 100 end}}");
    Receive(own);
    EXPECT_EQ(player.BaseAttr.TransferLevel, 3);
    BaseAttr others;
    // This is how the look of other players is filled, so the comparison at the end covers both
    // ways into a BaseAttr.
    CopyLook(others, seen);
    EXPECT_EQ(player.BaseAttr.FashionState, seen.FashionState);
    events.clear();
    player.OnShowChanged(ShowChange::Transfer, 200);
    player.OnShowChanged(ShowChange::Faction, 3);
    player.OnShowChanged(ShowChange::PKState, 4);
    EXPECT_EQ(std::pair(player.BaseAttr.Faction, player.CurPKState), std::pair(3, 4));
    EXPECT_EQ(player.BaseAttr.TransferLevel, 2);
    // These three changes are stored without an event.
    EXPECT_TRUE(TakeEvents().empty());
    // The value is the one that the player already has, and the event is fired all the same.
    player.OnShowChanged(ShowChange::FashionState, seen.FashionState);
    EXPECT_EQ(TakeEvents(), std::vector{GE_FASHION_STATE});
    // Most numbers needn't stand for a part, and FindLookPart returns null for those. Going
    // through the range means that a part added to the table is checked without a change here,
    // provided its number is below 100.
    for (int type = 0; type < 100; ++type)
        if (const LookPart* part = FindLookPart(type)) {
            // The numbers begin at 101, so anything lower means that CopyLook left this part out.
            EXPECT_GT(others.*part->attr, 100) << type;
            EXPECT_EQ(player.BaseAttr.*part->attr, others.*part->attr) << type;
        }
}

TEST_F(Player, AttributeChangesFireMatchingEvents) {
    Update({{6, 10}, {19, 100}, {10, 12.9}, {5, 1}});  // level, health, gold, and an unknown attribute
    // The events come in the model's own order and not in that of the list: health is sent second
    // but told first. A level that rises from 0 fires no GE_PLAYER_LV, and the unknown attribute
    // fires nothing.
    EXPECT_EQ(TakeEvents(), (std::vector{GE_PLAYER_HP, GE_PLAYER_INFO, GE_PLAYER_CURRENCY, GE_PLAYER_EXP}));
    // Amounts arrive as doubles and lose their fraction, so 12.9 becomes 12.
    EXPECT_EQ(player.BindGold(), 12);
    // 1e30 is far beyond an i64, where a plain conversion would be undefined. The amount has to
    // stop at the largest value instead.
    Update({{6, 11}, {46, 500}, {11, 1e30}});
    ASSERT_EQ(events.size(), 5u);
    EXPECT_EQ(events[0].ge, GE_PLAYER_POWER);
    EXPECT_EQ(events[0].parameter.longParameter1, 500);
    EXPECT_EQ(events[2].ge, GE_PLAYER_LV);
    // The event carries the level before the change, 10, while the new level 11 is read from the
    // player.
    EXPECT_EQ(events[2].parameter.intParameter, 10);
    EXPECT_EQ(player.UnbindGold(), std::numeric_limits<i64>::max());
    events.clear();
    // A value that stays the same must not fire anything.
    Update({{6, 11}});
    EXPECT_TRUE(TakeEvents().empty());

    Update({{81, 5}});
    EXPECT_EQ(TakeEvents(), std::vector{GE_PALYER_JINGJIE_EXP});
    // The notice about the other player must leave the level at 11. Only the second one, with the
    // player's own id, raises it to 12.
    for (const i64 role : {player.RoleID + 1, player.RoleID}) {  // of another player, then of this one
        MsgData_sRoleAttrInfoNotify told;
        told.RoleID = role;
        told.AttrList = {std::make_shared<MsgData_sClientAttr>()};
        told.AttrCount = 1;
        told.AttrList[0]->AttrType = 6;
        told.AttrList[0]->AttrValue = 12;
        Receive(told);
        EXPECT_EQ(player.BaseAttr.Level(), role == player.RoleID ? 12 : 11);
    }

    EXPECT_EQ(player.GetCurrencyByStatType(10), 12);
    // The two lookups below fail, and each reports an error and returns 0. GetCurrency numbers the
    // currencies differently from the stats, so the 10 that worked above is unknown to it.
    ExpectErrors(2);
    EXPECT_EQ(player.GetCurrency(10), 0);
    EXPECT_EQ(player.GetCurrencyByStatType(5), 0);
}

TEST_F(Player, HasOnlyItsOwnStates) {
    player.RoleID = 7;
    // The other role comes first, so a bit that was wrongly taken over would be seen while the
    // player's own is still clear.
    for (const i64 role : {8, 7})
        for (const bool isSet : {true, false}) {
            MsgData_sStateChanged change;
            change.RoleID = role, change.State = 3, change.IsSet = isSet;
            Receive(change);
            EXPECT_EQ(player.BaseAttr.GetUnitBit(3), role == 7 && isSet);
        }
    // Two roles with two changes each give four events, so listeners also hear of the states of
    // others and have to look at the id themselves.
    EXPECT_EQ(TakeEvents(), std::vector(4, GE_STATE_CHANGED));
}

TEST_F(Player, EachChangeTellsWhatItReplaces) {
    // Sets the values that the cases below replace. This happens before the scene is entered, so
    // none of it floats over the player.
    Update({{4, 1}, {6, 10}, {7, 100}, {28, 8}, {46, 500}, {80, 2}, {81, 30}});
    Fire(GE_SC_MAINPLAYER_ENTER_SCENE);  // from now on, gains float over the player
    using Told = std::tuple<GameEvent, int, i64, i64>;
    // Each row lists the events with their intParameter, longParameter and longParameter1. The
    // rows build on each other: after the level has risen to 11, the experience event shows 11
    // together with the old experience of 100, and after stat 80 has become 3, the last row shows
    // 3 with the old 30.
    const struct {
        int stat;
        double value;
        std::vector<Told> told;
    } kCases[] = {
        {4, 2, {{GE_PLAYER_VIP, 0, 0, 0}}},
        {6, 11, {{GE_PLAYER_INFO, 0, 0, 0}, {GE_PLAYER_LV, 10, 0, 0}, {GE_PLAYER_EXP, 10, 100, 0}}},
        {7, 130, {{GE_PLAYER_EXP, 11, 100, 0}}},
        {28, 9, {}},
        {46, 520, {{GE_PLAYER_POWER, 0, 500, 520}}},
        {80, 3, {{GE_PLAYER_JINGJIE_LV, 2, 0, 0}, {GE_PALYER_JINGJIE_EXP, 2, 30, 0}}},
        {81, 31, {{GE_PALYER_JINGJIE_EXP, 3, 30, 0}}},
    };
    for (const auto& c : kCases) {
        events.clear();
        Update({{c.stat, c.value}});
        // The extra event is GE_FLY_ATTR, which comes last for each change, even for stat 28,
        // which has no event of its own.
        ASSERT_EQ(events.size(), c.told.size() + 1) << c.stat;
        const EventParameter gains = events.back().parameter;
        EXPECT_EQ(events.back().ge, GE_FLY_ATTR);
        // The event carries two lists of numbers. Among these stats, only a gain in 28 or 46 makes
        // them differ.
        EXPECT_EQ(gains.objParameter.As<std::vector<double>>() != gains.objParameter1.As<std::vector<double>>(),
                  c.stat == 28 || c.stat == 46)
            << c.stat;
        for (std::size_t i = 0; i < c.told.size(); ++i) {
            const EventParameter& p = events[i].parameter;
            EXPECT_EQ(Told(events[i].ge, p.intParameter, p.longParameter, p.longParameter1), c.told[i]) << c.stat;
        }
    }
}

TEST_F(Player, EachFeatureShowsThePowerThatTheServerNamesForIt) {
    // Functions and not values, because the powers have to be read after the messages have
    // arrived.
    const std::map<int, std::function<i64()>> kPowers = {
        {1, [&] { return player.RideData().Power; }},        {2, [&] { return player.MagicKeyDataMgr().Power; }},
        {5, [] { return ShenBingMgr::Instance()->Power; }},  {6, [] { return ShieldMgr::Instance()->Power; }},
        {7, [] { return TitleMgr::Instance()->Power; }},     {8, [&] { return player.NeiGonginDataMgr().Power; }},
        {9, [&] { return player.SkillData().Power; }},       {10, [&] { return player.FashionData().Power; }},
        {11, [] { return TreasureMgr::Instance()->Power; }},
    };
    for (const int type : {1, 2, 5, 6, 7, 8, 9, 10, 11, 0, 3, 99}) {  // the last three have no feature
        MsgData_sModleFightChange change;
        change.ModleType = type;
        change.Value = 1000 + type;
        Receive(change);
        // The event is fired for types without a feature too, with the type and the value as they
        // were sent.
        ASSERT_EQ(events.size(), 1u);
        EXPECT_EQ(events[0].parameter.intParameter, type);
        EXPECT_EQ(events[0].parameter.longParameter, change.Value);
        events.clear();
    }
    // Checked only after all the messages, so a power that was written to the wrong feature, or
    // overwritten by a later type, shows up. Type 11, for example, has to end with 1011.
    for (const auto& [type, power] : kPowers) EXPECT_EQ(power(), 1000 + type);
    MsgData_sModleFightChange huge;
    huge.ModleType = 2;
    // This is 2 to the power 41, more than an int can hold. The message must still lead to its
    // single event.
    huge.Value = i64(2) << 40;
    Receive(huge);
    EXPECT_EQ(events.size(), 1u);
}

TEST_F(Player, MayAttackOthersDependingOnThePKMode) {
    using Mode = PKModeType;
    using State = PKStateType;
    // In camp mode both sides need a faction and the two must differ, so 0 on either side prevents
    // the attack. The mode for all ignores factions but spares players who are new or protected,
    // the evil mode allows only red ones, and peace allows nobody.
    const struct {
        int mode, ownFaction, faction, state;
        bool canAttack;
    } kCases[] = {
        {Mode::PK_MODE_CAMP, 1, 2, State::PK_STATE_NONE, true},
        {Mode::PK_MODE_CAMP, 2, 1, State::PK_STATE_NONE, true},
        {Mode::PK_MODE_CAMP, 1, 1, State::PK_STATE_NONE, false},
        {Mode::PK_MODE_CAMP, 1, 0, State::PK_STATE_NONE, false},
        {Mode::PK_MODE_CAMP, 0, 2, State::PK_STATE_NONE, false},
        {Mode::PK_MODE_ALL, 1, 1, State::PK_STATE_NONE, true},
        {Mode::PK_MODE_ALL, 1, 2, State::PK_STATE_NEW, false},
        {Mode::PK_MODE_ALL, 1, 2, State::PK_STATE_PROTECTED, false},
        {Mode::PK_MODE_EVIL, 1, 2, State::PK_STATE_RED, true},
        {Mode::PK_MODE_EVIL, 1, 2, State::PK_STATE_NONE, false},
        {Mode::PK_MODE_PEACE, 1, 2, State::PK_STATE_NONE, false},
    };
    auto* other = engine::NewObject("other")->Add<VRN_COtherPlayer>();
    for (const auto& c : kCases) {
        MsgData_sSetPKRule rule;
        rule.ID = c.mode;
        Receive(rule);
        // Set after the message and directly on the player, so that each row decides on the mode,
        // the factions and the state alone.
        player.BaseAttr.Faction = c.ownFaction;
        other->mFaction = c.faction;
        other->ChangePKStatus(c.state);
        EXPECT_EQ(player.IsCanAttack(*other), c.canAttack) << c.mode << " " << c.faction << " " << c.state;
    }
    events.clear();
    MsgData_sSetPKRule rule;
    // Three different numbers show which field ends up in which parameter: the mode, then SelfPK,
    // then the state.
    rule.ID = 1, rule.SelfPK = 2, rule.State = 3;
    Receive(rule);
    // Searched by its kind, so other events caused by the same message don't matter.
    const EventParameter& told = std::ranges::find(events, GE_PLAYER_PK_MODE, &Heard::ge)->parameter;
    EXPECT_EQ(std::tuple(told.intParameter, told.intParameter1, told.intParameter2), std::tuple(1, 2, 3));
    EXPECT_EQ(std::tuple(player.CurPKMode, player.SelfPK, player.CurPKState), std::tuple(1, 2, 3));
}

TEST_F(Player, SparesTheTeamAndTheGuildInTheirPKModes) {
    // The mate is only in the team, the member only in the guild and the stranger in neither, so
    // each mode has to spare a different set.
    constexpr i64 kMate = 8, kMember = 9, kStranger = 10;
    MsgData_sTeamInfo team;
    team.TeamID = 1;
    MsgData_sQueryMyGuildInfo guild;
    guild.GuidId = 50;
    // The guild itself is made known before its members.
    Receive(guild);
    MsgData_sQueryMyGuildMems members;
    for (const i64 id : {player.RoleID, kMate}) {
        team.RoleList.push_back(std::make_shared<MsgData_sTeamRole>());
        team.RoleList.back()->RoleID = id;
    }
    for (const i64 id : {player.RoleID, kMember}) {
        members.GuildMemList.push_back(std::make_shared<MsgData_sRespGuildMemsVo>());
        members.GuildMemList.back()->Gid = id;
    }
    // The sizes are sent apart from the lists and have to match them. Each list holds the player
    // and one other.
    team.RoleListCount = 2;
    members.Size = 2;
    Receive(team);
    Receive(members);
    auto* other = engine::NewObject("other")->Add<VRN_COtherPlayer>();
    // Returns the ids that may be attacked in a mode. One actor plays all three by changing its
    // serverID, so the answer has to depend on the id alone.
    const auto attacked = [&](int mode) {
        player.CurPKMode = mode;
        std::vector<i64> ids;
        for (const i64 id : {kMate, kMember, kStranger}) {
            other->serverID = id;
            if (player.IsCanAttack(*other)) ids.push_back(id);
        }
        return ids;
    };
    EXPECT_EQ(attacked(PKModeType::PK_MODE_TEAM), (std::vector{kMember, kStranger}));
    EXPECT_EQ(attacked(PKModeType::PK_MODE_GUILD), (std::vector{kMate, kStranger}));
    // The ally mode combines the two above and spares both the team and the guild.
    EXPECT_EQ(attacked(PKModeType::PK_MODE_ALLY), std::vector{kStranger});
}

TEST_F(Player, APortalBlocksTeleportsForFiveSeconds) {
    engine::Clock::SetScale(1);
    // The second pass shows that the block can begin again after it has run out and again lasts
    // its full time.
    for (int portal = 0; portal < 2; ++portal) {
        player.SetIsInPortal(true);
        Step(4.9, 0.7);
        EXPECT_TRUE(player.IsInPortal());
        // 4.9 and 0.2 seconds make 5.1, just past the limit, while the check before it is just
        // short of five.
        Step(0.2, 0.2);
        EXPECT_FALSE(player.IsInPortal());
        // The end of the block doesn't end the wait for the portal, which is kept as a separate
        // state.
        EXPECT_TRUE(player.AwaitsPortal());
    }
}

TEST_F(Player, CanBeSentToAnotherMap) {
    EXPECT_FALSE(player.MoveToPos({1, 0, 1}, 0, 0));  // nobody is there to walk
    // Succeeds without anybody to walk, unlike the move to a position above, because the target is
    // the map that MapMgr already names.
    EXPECT_TRUE(player.MovoToMap(MapMgr::Instance()->EnterMapId));
    player.StopMove();
}

// ---- other players

TEST_F(Player, KeepsTheAnswersAboutAnotherPlayer) {
    OtherPlayerData& other = *OtherPlayerData::Instance();
    const auto values = [&] {
        return std::vector{other.Prof(),
                           other.RideID(),
                           other.GetEquipID(0),
                           other.GetDressModelID(),
                           other.GetWeaponModelID(),
                           other.GetWingModelID()};
    };
    // The round brackets make a list of six zeros, one for each getter. None of them may depend on
    // an answer having arrived.
    EXPECT_EQ(values(), std::vector(6, 0)) << "before the answers";
    // The request also notes whose answers are wanted, and answers with another id are dropped
    // from then on.
    other.SendInfoQueryRequest(7, 1);
    MsgData_sOtherHumanBSInfoRet basic;
    basic.RoleID = 7;
    // The VIP states travel in the top bits of the level. 0xA is 1010 in binary, so bits 31 and 29
    // are set and bit 30 is clear, which gives true, false, true, and the low part leaves the
    // level 12.
    basic.VIPLevel = i32(0xA0000000u | 12);
    basic.Prof = 2;
    Receive(basic);
    basic.Prof = 2;
    for (const int id : {31, 32, 33}) {
        basic.ItemEquipList.push_back(std::make_shared<MsgData_sOtherHumanItemEquipVO>());
        basic.ItemEquipList.back()->TID = id;
    }
    basic.ItemEquipCount = 3;
    basic.FashionDress = 61;
    Receive(basic);
    // Id 31 has no entry among the places, so an unknown piece has to be passed over. Id 33
    // belongs to place 5. The tables are defined after the answer has arrived, so the getters have
    // to look the places up when they are asked.
    LuaMgr::DoString(R"(
        local places = {[32] = {pos = 4}, [33] = {pos = 5}}
        ConfigData = {EquipConfig = {GetEquipGroupCfg = function(id) return places[id] end,
                                     GetEquipstarupCfg = function(star) return {fashions_effectlv = star} end},
                      RoleConfig = {GetFashionsCfg = function(id) return {vmesh2 = id, vmesh2_light1 = 1} end},
                      ItemConfig = {BagInitSize = 10, StorageInitSize = 10}})");
    EXPECT_EQ(other.GetEquipID(5), 33);
    EXPECT_EQ(other.GetEquipID(6), 0);
    EXPECT_EQ(other.GetDressModelID(), 61);
    EXPECT_EQ(other.VIPState, (std::array{true, false, true}));
    EXPECT_EQ(other.BasicInfo()->VIPLevel, 12);
    // Asking again about the same player keeps the earlier answer, so there is something to show
    // until the new one comes.
    other.SendInfoQueryRequest(7, 1);
    EXPECT_EQ(other.Prof(), 2);
    // Asking about another player drops the basic answer at once, so the profession is 0 until
    // player 8 is answered.
    other.SendInfoQueryRequest(8, 1);
    Receive(basic);  // a late answer about the first player
    EXPECT_EQ(other.Prof(), 0);
    // The VIP states aren't dropped with the rest. They last until the cleanup at the end.
    EXPECT_TRUE(other.VIPState[0]);
    for (const int id : {7, 8}) {
        MsgData_sOtherHumanXXInfoRet detail;
        MsgData_sOtherMountInfoRet mount;
        MsgData_sOtherBodyTool tool;
        detail.RoleID = mount.RoleID = tool.RoleID = id;
        Receive(detail), Receive(mount), Receive(tool);
        // The two lines belong together: with && and || both equal to the same value, either all
        // three answers are there, for 8, or none of them, for 7.
        EXPECT_EQ(other.DetailInfo() && other.MountInfo() && other.BodyToolInfo(), id == 8);
        EXPECT_EQ(other.DetailInfo() || other.MountInfo() || other.BodyToolInfo(), id == 8);
    }

    MsgData_sOtherEquipPos places;
    places.roleID = 8;
    places.count = 2;
    for (const int level : {5, 6}) {
        places.items.push_back(std::make_shared<MsgData_sOtherEquipPosItem>());
        // Both entries name place 1, and the later one wins with level 6.
        places.items.back()->pos = 1;
        places.items.back()->level = level;
    }
    Receive(places);
    EXPECT_EQ(other.GetOtherEquipPosInfo(1)->level, 6);
    // A place that wasn't named still yields an object, with level 0, so callers can read it
    // without a test for null.
    EXPECT_EQ(other.GetOtherEquipPosInfo(2)->level, 0);
    // Shortens the list and its count in one step. The entry that is left has level 5 and moves to
    // place 2, and as each answer replaces the whole set, place 1 falls back to 0.
    places.items.resize(places.count = 1);
    places.items[0]->pos = 2;
    Receive(places);
    EXPECT_EQ(other.GetOtherEquipPosInfo(1)->level, 0);
    EXPECT_EQ(other.GetOtherEquipPosInfo(2)->level, 5);

    Fire(GE_CLEANUP_USER_DATA);
    EXPECT_FALSE(other.DetailInfo() || other.MountInfo() || other.BodyToolInfo() || other.VIPState[0]);
}

TEST_F(Player, EquipmentSlotsLevelUpOnlyOnSuccess) {
    // The fixture registers only the handlers of PlayerData, so those of RoleData are added here.
    RoleData::Instance()->RegisterNetMsg();
    // Slot 4 is put into the data by hand, with level 0, so that there is a level to raise.
    EquipDataMgr::Instance()->mEquipPosInfoData[4] = std::make_shared<EquipPosInfo>();
    events.clear();
    MsgData_sEquipPosLevelUp up;
    up.pos = 4;
    up.level = 9;
    // A result of 1 stands for a failed attempt. The message names level 9 all the same, so the
    // model must look at the result before it stores the level.
    up.result = 1;
    Receive(up);
    EXPECT_EQ(EquipDataMgr::Instance()->GetEquipPosInfo(4)->level, 0);
    up.result = 0;
    Receive(up);
    EXPECT_EQ(EquipDataMgr::Instance()->GetEquipPosInfo(4)->level, 9);
    EXPECT_EQ(TakeEvents(), (std::vector{GE_EQUIP_POSLEVELUP, GE_EQUIP_POSLEVELUPUI, GE_EQUIP_POSLEVELUP}));
}

}  // namespace
