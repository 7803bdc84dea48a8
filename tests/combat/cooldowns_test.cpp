// The skills that the local player has learnt, and their cooldowns.
#include "actor/actor_object_mgr.h"
#include "actor/player_data.h"
#include "combat/skill_cast_mgr.h"
#include "combat/skill_data.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "features/growth/magic_key_data_mgr.h"
#include "handlers/net_logic_game.h"
#include "kit/actors.h"
#include "kit/net_world.h"
#include "messages/skills.h"
#include "net/client.h"
#include "net/manager.h"
#include "net/reconnect.h"
#include "script/lua_mgr.h"

namespace {

// Checks when a skill may be cast again and which skills the player has. The server's answers are
// fired as events, Step() lets the cooldowns run, and VRN_SkillCastMgr is then asked for its
// state, while the fixture counts the events that reach the interface. LearntSkills instead sends
// packed messages through a connected client and follows how SkillData picks one skill for each
// group. Cooldowns are given in milliseconds, but Step() takes seconds.
class Cooldowns : public Actors {
protected:
    void SetUp() override {
        Actors::SetUp();
        player = NewMainPlayer();
        // One listener for all these events: it counts each kind in told and keeps the text and
        // number of the latest. An event without a parameter resets both, so a test has to read
        // them before it causes the next event.
        for (GameEvent ge :
             {GE_NOTIFY_CAST_SKILL, GE_EU_ONSKILLCOOLDOWN, GE_RESPOND_CAST_SKILL_SUCCESS, GE_FLY_SKILL,
              GE_SKILL_LIST, GE_SKILL_LEVEL_UP, GE_NOTIFY_SHOW_SKILL_SCOPE, GE_NOTIFY_HIDE_SKILL_SCOPE})
            CoreEntry::gEventMgr()->AddListener(ge, [this](GameEvent heard, EventArg event) {
                ++told[heard];
                text = event ? event->stringParameter : "";
                number = event ? event->intParameter : 0;
            });
        // Skills 1 and 2 share group 7, and skill 2 has no cooldown of its own, so only the group
        // can block it. Skill 3 belongs to no group.
        Row("GetSkillTable", 1, "cd = 1000, group_cd_id = 7");
        Row("GetSkillTable", 2, "cd = 0, group_cd_id = 7");
        Row("GetSkillTable", 3, "cd = 1000");
    }
    VRN_SkillCastMgr& Mgr() { return *VRN_ModuleMgr::MM()->GSkillCastMgr; }
    // Plays the server's confirmation of a cast by the local player. The group is passed apart
    // from the skill, so that a test can make it differ from the group in the skill's table row.
    void Confirm(int skill, int cd, int group, int groupCD) {
        auto cooldown = std::make_shared<MsgData_sCooldown>();
        cooldown->CasterID = player->serverID;
        cooldown->SkillID = skill, cooldown->CD = cd, cooldown->GroupID = group, cooldown->GroupCD = groupCD;
        Fire(GE_SKILL_MAGICCOLLDOWN, EventParameter::Get(cooldown));
    }
    CPlayerObject* player = nullptr;
    std::map<GameEvent, int> told;
    std::string text;  // of the latest event
    int number = 0;
};

TEST_F(Cooldowns, FollowTheServersAnswers) {
    Step();
    EXPECT_FALSE(Mgr().InCDCoolState(1));  // also in the first second after the start
    // The client's own waiting time is kept apart from the cooldown: it holds from the request on,
    // and the refusal below ends it without a cooldown ever having begun.
    Mgr().UpdateClientCDTime(1);
    EXPECT_TRUE(Mgr().InCDClientCoolState(1));
    EXPECT_FALSE(Mgr().InCDCoolState(1));
    auto refused = std::make_shared<MsgData_sCastMagic>();
    refused->SkillID = 1;
    Fire(GE_SC_CASTSKILL, EventParameter::Get(refused));
    EXPECT_FALSE(Mgr().InCDClientCoolState(1));

    Step();
    // The skill gets 1000 and its group 400. After 0.2 seconds 800 and 200 are left; after 0.5 the
    // group is free but skill 1 isn't; after 1.1 skill 1 is free too.
    Confirm(1, 1000, 7, 400);
    EXPECT_EQ(told[GE_EU_ONSKILLCOOLDOWN], 1);
    EXPECT_EQ(told[GE_RESPOND_CAST_SKILL_SUCCESS], 1);
    EXPECT_EQ(player->m_castSkillCDMap, (std::map<int, float>{{1, float(engine::Clock::Now())}}));
    Step(0.2);
    EXPECT_TRUE(Mgr().InCDCoolState(1) && Mgr().InCDCoolState(2));  // the second skill shares the group's cooldown
    EXPECT_FALSE(Mgr().InCDCoolState(3));
    EXPECT_NEAR(Mgr().QuerySkillCDOverTime(1), 800, 1);
    EXPECT_NEAR(Mgr().QueryShareCDOverTime(2), 200, 1);
    Step(0.3);
    EXPECT_TRUE(Mgr().InCDCoolState(1));
    EXPECT_FALSE(Mgr().InCDCoolState(2));
    Step(0.6);
    EXPECT_FALSE(Mgr().InCDCoolState(1));
    EXPECT_EQ(Mgr().QuerySkillCDOverTime(1), 0);
}

TEST_F(Cooldowns, GoOnDuringAPhoneCall) {
    Step(5);
    // The time of the pause counts in full: 1 + 21 = 22 seconds have gone, so 8000 of 30000 are
    // left and the group's 20000 are over. Nine more seconds end the rest.
    Confirm(1, 30000, 7, 20000);
    Step(1);
    engine::SetPaused(true);
    Step(21, 1);
    engine::SetPaused(false);
    EXPECT_NEAR(Mgr().QuerySkillCDOverTime(1), 8000, 50);
    EXPECT_FALSE(Mgr().InCDCoolState(2));  // shares the group's cooldown
    EXPECT_FALSE(player->IsInShareCDTime(2));
    Step(9);
    EXPECT_FALSE(Mgr().InCDCoolState(1));
}

TEST_F(Cooldowns, ARefusedCastDoesntBlockTheSkill) {
    Row("GetSkillTable", 4, "cd = 10000");
    // Only 300 of the skill's 10000 are left at the login, so it is free after 0.4 seconds. The
    // full cooldown from the table must not be used in its place.
    const auto list = std::make_shared<MsgData_sSkillCDList>();  // after the login: the rest of a cooldown
    list->items.push_back(std::make_shared<MsgData_sSkillCDListVO>());
    list->items[0]->skillID = 4, list->items[0]->cdTime = 300;
    Step();
    PlayerData::Instance();  // listens to the server
    Fire(GE_SKILL_CDLIST, EventParameter::Get(list));
    EXPECT_TRUE(Mgr().InCDCoolState(4));
    Step(0.4);
    EXPECT_TRUE(Mgr().MayRequest(4));
    // A request blocks further ones until the server answers, but starts no cooldown. The refusal
    // must lift the block and leave nothing to count down.
    NetLogicGame::Instance()->SendReqCastSkill(4, 0, 0, 0, 0, 0, 0, {});
    EXPECT_FALSE(Mgr().MayRequest(4));
    EXPECT_FALSE(Mgr().InCDCoolState(4));
    auto refused = std::make_shared<MsgData_sCastMagic>();
    refused->SkillID = 4;
    Fire(GE_SC_CASTSKILL, EventParameter::Get(refused));
    EXPECT_TRUE(Mgr().MayRequest(4));
    EXPECT_EQ(Mgr().QuerySkillCDOverTime(4), 0);  // what the button shows
}

// The player has another body while transformed.
TEST_F(Cooldowns, NameThePresentBodyOfThePlayer) {
    Step();
    Confirm(1, 1000, 7, 400);
    const std::int64_t id = player->serverID;
    // The new body has the same server id but another entity. Events must carry the present
    // entity, although the cooldown began with the earlier body.
    player = NewMainPlayer();
    player->serverID = id;
    int named = 0;
    for (GameEvent ge : {GE_EU_ONSKILLCOOLDOWN, GE_RESPOND_CAST_SKILL_SUCCESS})
        CoreEntry::gEventMgr()->AddListener(ge, [&](GameEvent heard, EventArg event) {
            named += event->intParameter2 == player->m_nEntity;
            EXPECT_NE(event->intParameter1, 2) << "a skill without a cooldown";
            EXPECT_EQ(event->goParameter, heard == GE_RESPOND_CAST_SKILL_SUCCESS ? player->object() : nullptr);
        });
    Confirm(1, 1000, 7, 400);
    EXPECT_EQ(named, 2);
    // Skill 2 has a cooldown of 0, so the update must report skill 1 alone. That adds one event to
    // the two before and makes 3.
    Mgr().UpdateClientCDTime(2);
    Mgr().UpdateSkillCD();
    EXPECT_EQ(named, 3);
}

TEST_F(Cooldowns, ApplyToTheGroupThatTheTablesName) {
    Step();
    // The server names group 5, while the table puts skill 1 in group 7. The table decides: skill
    // 2 gets blocked through group 7. A confirmation with a cooldown of 0 raises no cooldown
    // event.
    Confirm(1, 0, 5, 400);
    EXPECT_EQ(told[GE_EU_ONSKILLCOOLDOWN], 0);  // no cooldown has begun
    Confirm(1, 100, 5, 400);
    EXPECT_TRUE(Mgr().IsInShareCDTime(2));
    Confirm(3, 100, 0, 400);  // a skill without a group blocks no other skill
    EXPECT_FALSE(Mgr().IsInShareCDTime(3));
    // The log names the skill whose group differs from the server's.
    const auto differs = [](const auto& line) { return line.text.find("cd组不一致skillid:1 ") != line.text.npos; };
    // Two confirmations came with the wrong group, but the log is to hold a single line about
    // skill 1.
    EXPECT_EQ(std::ranges::count_if(log, differs), 1);
}

TEST_F(Cooldowns, CastsDuringACooldownDontStartTheGame) {
    Step();
    CoreEntry::flags.GameStart = false;
    // Three casts go through without starting the game, and the one during the cooldown is neither
    // announced nor counted. The next cast that goes through is the fourth, and it sets GameStart.
    for (int k = 0; k < 3; ++k) Mgr().CastSkill(3);
    Confirm(1, 1000, 7, 0);
    Mgr().CastSkill(1);
    EXPECT_EQ(told[GE_NOTIFY_CAST_SKILL], 3);
    EXPECT_FALSE(CoreEntry::flags.GameStart);
    Mgr().CastSkill(3);
    EXPECT_TRUE(CoreEntry::flags.GameStart);
    // Without a player, casting and aiming must do nothing, so the count stays at 4.
    engine::Destroy(player->object());
    Step();
    Mgr().CastSkill(3);
    Mgr().ShowSkillScope(3);
    EXPECT_EQ(told[GE_NOTIFY_CAST_SKILL], 4);
}

// On a slow network, the player may aim again before the server has confirmed the last cast.
TEST_F(Cooldowns, LetTheAimingMarkBeHidden) {
    Mgr().ShowSkillScope(1);
    // The confirmation puts the skill on cooldown while its mark is still shown. Hiding must work
    // regardless of that, or the mark would stay on the ground.
    Confirm(1, 1000, 7, 0);
    Mgr().HideSkillScope(1);
    EXPECT_EQ(told[GE_NOTIFY_SHOW_SKILL_SCOPE], 1);
    EXPECT_EQ(told[GE_NOTIFY_HIDE_SKILL_SCOPE], 1);
}

// Works for any message with an ID and a Level, which the learnt, added and removed skills and the
// entries of the list have in common.
template <class Item>
std::shared_ptr<Item> Learnt(int id, int level) {
    auto item = std::make_shared<Item>();
    item->ID = id, item->Level = level;
    return item;
}

class LearntSkills : public NetWorld {};

TEST_F(LearntSkills, AreUpdatedByTheServersMessages) {
    ScriptGlobals();
    // Stands in for the game's scripts: groups maps a skill to its group, a group's button is its
    // number divided by 10, plus 2, and SkillList gives the order of the groups for profession 1.
    LuaMgr::DoString(R"(
        local groups = {[1001] = 10, [1002] = 10, [2001] = 20, [2002] = 20, [3001] = 30, [4001] = 40}
        ConfigData = {SkillConfig = {
            GetSkillTable = function(id) return groups[id] and {group_id = groups[id]} end,
            GetSkillGroupIndexTable = function(group) return {bindSkillButtonID = group // 10 + 2} end,
            NormalAttack = {}, SkillList = {{{group_id = 20}, {group_id = 40}, {group_id = 10}}}}})");
    std::map<GameEvent, int> told;
    std::vector<int> changed;  // the parameters of the latest event
    for (GameEvent ge : {GE_SKILL_LIST, GE_SKILL_LEVEL_UP, GE_SKILL_LEARN, GE_SKILL_ADD, GE_SKILL_REMOVE})
        CoreEntry::gEventMgr()->AddListener(ge, [&](GameEvent heard, EventArg event) {
            ++told[heard];
            changed = {event->intParameter, event->intParameter1, event->intParameter2};
        });
    CoreEntry::CoreInit();
    Connect();
    ::SkillData& skills = PlayerData::Instance()->SkillData();
    skills.RegisterNetMsg();
    // Packs the record and hands it to the client's handler directly, so its effects can be
    // checked on the next line without waiting for the network.
    const auto receive = [&](const auto& record) {
        Net().Reconnect()->netClientThread->Handle(record.kId, sample::Pack(record));
    };

    MsgData_sSkillListResult list;
    for (const auto& [id, level] : {std::pair(1001, 1), {1002, 5}, {2001, 2}})
        list.Skills.push_back(Learnt<MsgData_sSkillInfo>(id, level));
    list.Count = 3;
    receive(list);
    EXPECT_EQ(skills.Skills,
              (engine::OrderedMap<int, int>{{10, 1001}, {20, 2001}}));  // the first skill of a group stays
    EXPECT_EQ(skills.GetSkillLv(1002), 5);
    PlayerData::Instance()->BaseAttr.SetProf(1);
    // The list follows the script's order of groups, 20, 40 and 10. Nothing of group 40 has been
    // learnt, so its place holds 0 instead of being left out.
    EXPECT_EQ(skills.GetSkillList(), (std::vector{2001, 0, 1001}));
    EXPECT_EQ(told[GE_SKILL_LIST], 1);

    skills.SendLearnRequest(4001);
    skills.SendLevelUpRequest(1001);
    skills.SendFastLevelUpRequest(2001);
    const auto asked = [&] {
        std::map<int, int> ids;
        // Takes only requests with a body of 4 bytes, the size of a single skill id, and maps each
        // command to its id. The requests travel to the server on their own time, hence the
        // waiting below.
        for (const auto& request : server.Requests())
            if (request.body.size() == 4) std::memcpy(&ids[request.cmd], request.body.data(), 4);
        return ids;
    };
    const std::map<int, int> expected{{MsgData_cSkillLearn::kId, 4001},
                                      {MsgData_cSkillLevelUp::kId, 1001},
                                      {MsgData_cSkillFastLevelUp::kId, 2001}};
    EXPECT_TRUE(Until([&] { return asked() == expected; }));

    MsgData_sSkillLevelUp up;
    up.OldID = 1001, up.NewID = 1002, up.Level = 6;
    // A result other than 0 is a refusal and leaves the skill as it was. The event is raised all
    // the same, which is why two are counted after the successful one.
    up.Result = 1;
    receive(up);
    EXPECT_EQ(skills.GetSkill(10), 1001);
    up.Result = 0;
    CoreEntry::gActorMgr()->MainPlayer = engine::NewObject("player")->Add<CPlayerObject>();
    VRN_ModuleMgr::MM()->Initialize();
    std::map<int, int> buttons;
    CoreEntry::gEventMgr()->AddListener(GE_EU_ONSETSKILLID, [&](GameEvent, EventArg event) {
        buttons[event->intParameter] = event->intParameter1;
    });
    receive(up);
    // A level-up reports the buttons of both learnt groups, not just the changed one: group 10
    // gives 10 / 10 + 2 = 3 and group 20 gives 4.
    EXPECT_EQ(buttons, (std::map{std::pair(3, 1002), {4, 2001}}));
    EXPECT_EQ(skills.GetSkill(10), 1002);
    EXPECT_EQ(told[GE_SKILL_LEVEL_UP], 2);
    EXPECT_EQ(changed, (std::vector{0, 1001, 1002}));

    auto learnt = *Learnt<MsgData_sSkillLearnResult>(4001, 1);
    for (const int refused : {1, 0}) {
        learnt.Result = refused;
        receive(learnt);
        EXPECT_EQ(skills.GetSkill(40), refused ? 0 : 4001);
        EXPECT_EQ(changed, (std::vector{refused, 4001, 0}));
    }
    // Skill 4001 was the only one of group 40. Its successor is in group 30, so group 40 has to
    // vanish rather than keep the old skill.
    up.OldID = 4001, up.NewID = 3001, up.Level = 2;  // the new skill belongs to another group
    receive(up);
    EXPECT_EQ(skills.Skills, (engine::OrderedMap<int, int>{{10, 1002}, {20, 2001}, {30, 3001}}));
    EXPECT_EQ(skills.GetSkillLv(3001), 2);
    receive(*Learnt<MsgData_sSkillRemove>(3001, 0));

    receive(*Learnt<MsgData_sSkillAdd>(3001, 1));
    EXPECT_EQ(told[GE_SKILL_ADD], 1);
    EXPECT_EQ(changed[0], 3001);
    receive(*Learnt<MsgData_sSkillRemove>(2001, 0));
    EXPECT_EQ(changed[0], 2001);
    EXPECT_EQ(skills.Skills, (engine::OrderedMap<int, int>{{10, 1002}, {30, 3001}}));
    receive(list);  // after a new login
    EXPECT_EQ(skills.Skills, (engine::OrderedMap<int, int>{{10, 1001}, {20, 2001}}));
    // When the skill in use is removed, another known skill of its group takes over. Both orders
    // are tried, with the removed skill added again in between, so the result can't depend on
    // which of the two came first.
    for (const auto& [worn, own] : {std::pair(1002, 1001), {1001, 1002}}) {
        receive(*Learnt<MsgData_sSkillRemove>(worn, 0));  // of the equipment that the player takes off
        EXPECT_EQ(skills.GetSkill(10), own);
        receive(*Learnt<MsgData_sSkillAdd>(worn, 1));
    }
    skills.Power = 50;
    // The cleanup resets Power, while the level of 2001 can still be read. After 2001 is removed
    // too, no skill of another group may come back.
    Fire(GE_CLEANUP_USER_DATA);
    EXPECT_EQ(skills.Power, 0);
    EXPECT_EQ(skills.GetSkillLv(2001), 2);
    receive(*Learnt<MsgData_sSkillRemove>(2001, 0));
    EXPECT_EQ(skills.Skills, (engine::OrderedMap<int, int>())) << "nothing is left of the last role's skills";
}

TEST_F(Cooldowns, AMagicKeyShowsItsSkillForAWhile) {
    ShipFile("Effect/sword.sceneobject", R"({"tag": "sword"})");
    // The effect is tied to the player's node and lasts 0.3 seconds, so it is gone after 0.4.
    // Skill 6 names an effect that doesn't exist; its name must be shown nevertheless.
    Row("GetSkillActionTable", 5, "skilleffect = 'Effect/sword', skillEfxLength = 0.3");
    Row("GetSkillActionTable", 6, "skilleffect = 'Effect/missing'");
    Row("GetSkillTable", 5, "skill_action = '5', showtype = 63, name = 'storm', cd = 2000");
    Row("GetSkillTable", 6, "skill_action = '6', showtype = 63, name = 'calm'");
    PlayerData::Instance()->MagicKeyDataMgr().ResisterMsg();
    Step();
    player->OnCastSkill(5);
    EXPECT_EQ(text, "storm");
    EXPECT_EQ(number, 63);                // the kind of the text that flies up
    EXPECT_TRUE(Mgr().InCDCoolState(5));  // at once, without an answer by the server
    ASSERT_TRUE(engine::FindTagged("sword"));
    EXPECT_EQ(engine::FindTagged("sword")->node()->Parent(), player->node());
    EXPECT_EQ(engine::FindTagged("sword")->node()->localPosition(), engine::Vec3(0));
    Step(0.4);
    EXPECT_FALSE(engine::FindTagged("sword"));
    player->OnCastSkill(6);
    EXPECT_EQ(text, "calm");
}

}  // namespace
