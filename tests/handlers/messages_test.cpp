// The events and changes that the server's messages cause.
#include <random>

#include "activities/dungeons/exp_fuben_data_mgr.h"
#include "actor/player_data.h"
#include "core/game_event.h"
#include "features/social/team_data.h"
#include "kit/front_world.h"
#include "messages/account.h"
#include "messages/appearance.h"
#include "messages/dungeons.h"
#include "messages/equipment.h"
#include "messages/friends.h"
#include "messages/growth.h"
#include "messages/magic_keys.h"
#include "messages/message_registry.h"
#include "messages/quests.h"
#include "messages/scene.h"
#include "messages/secret_dungeons.h"
#include "messages/skills.h"
#include "messages/teams.h"
#include "platform/event_logger_mgr.h"

namespace {

using Lines = std::vector<std::string>;
using Events = std::vector<GameEvent>;

// GoogleTest names a suite after its fixture, so this empty type gives the message tests a suite
// of their own while everything they need comes with FrontWorld.
struct FrontMessages : FrontWorld {};

// Messages that reach models and scripts as an event with the record.
TEST_F(FrontMessages, PlainMessagesFireTheirEvent) {
    // Maps a message id to the function that makes its record. An id missing from the registry
    // makes at() throw below, so a row with an unregistered id fails instead of being skipped.
    std::map<i16, MsgFactory> records;
    for (const MsgType& type : GameMsgTypes()) records[type.cmd] = type.make;
    // Each row names the event that has to come first for a message, whatever else the models fire
    // after it.
    const std::pair<i16, GameEvent> kEvents[] = {
        {6003, GE_SC_ROLE_INFO},
        {8003, GE_SC_MAINPLAYER_ENTER_SCENE},
        {8007, GE_OTHER_MOVE_TO},
        {8099, GE_SC_CASTSKILL},
        {8083, GE_SC_UPDATEBUFF},
        {8060, GE_SC_QuestAdd},
        {8704, GE_SC_AgainstQuestResult},
        {8707, GE_SC_AgainstQuestSkipResult},
        {8137, GE_CS_Fuben_Group_Update},
        {8425, GE_SC_SCanLingShouMuDiResult},
        {8747, GE_SC_SCanHunlingXianYuResult},
        {8390, GE_SC_DominateRouteData},
        {8646, GE_SC_JINGJIE_INFO},
        {8723, GE_SC_PiFengUpdateInfo},
        {8076, GE_ITEM_PICKUP},
        {9947, GS_SC_TRIGGERTRAP},
        {MsgData_sRoleAttrInfoNotify::kId, GE_SC_ATTRINFO},
        {MsgData_sQueryMonsterByPosition::kId, GE_QueryMonsterByPosition},
        {7901, GE_Qvil_RECHARGE_MSG},
        {7036, GE_NotifyMail},
        {MsgData_sVerifyAccount::kId, GE_Qvu_VerifyAccount},
        {MsgData_sOpenMailResult::kId, GE_OpenMailResult},
        {MsgData_sSkillCDList::kId, GE_SKILL_CDLIST},
        {MsgData_sSecretDungeonSweep::kId, GE_SecretDungeonSweep},
        {MsgData_sEquipPosInfo::kId, GE_EQUIP_POSINFO},
        {MsgData_sEquipAdd::kId, GE_EQUIP_EQUIPADD},
        {MsgData_sEquipInfo::kId, GE_EQUIP_EQUIPINFO},
        {MsgData_sEquipSuper::kId, GE_EQUIP_EQUIPSUPER},
        {MsgData_sEquipExtra::kId, GE_EQUIP_EQUIPEXTRA},
        {MsgData_sEquipNewSuper::kId, GE_EQUIP_EQUIPNEWSUPER},
        {MsgData_sEquipDecompose::kId, GE_EQUIP_EQUIPDECOMPOSE},
        {MsgData_sUpdateMagicKeyInfo::kId, GE_SC_UPDATEMAGICKEYINFO},
        {MsgData_sReturnMagicKeyGodInfos::kId, GE_SC_RETURNMAGICKEYGODINFOS},
        {MsgData_sMagicKeyWashInfo::kId, GE_SC_MagicKeyWashInfo},
        {MsgData_sMagicWeaponLevelUp::kId, GE_SC_MagicWeaponLevelUp},
        {MsgData_sPiFengLevelUp::kId, GE_SC_PiFengLevelUp},
        {MsgData_sOpenNode::kId, GE_OpenNode},
        {MsgData_sEnterDungeonResult::kId, GE_SC_EnterDungeonResult},
        {MsgData_sWaterDungeonEnterResult::kId, GE_WaterDungeonEnterResult},
        {MsgData_sWaterDungeonExitResult::kId, GE_WaterDungeonExitResult},
        {MsgData_sResEnterSimpleSecrectDupl::kId, GE_ResEnterSimpleSecrectDupl},
        {MsgData_sSimpleSecrectDuplCom::kId, GE_SimpleSecrectDuplCom},
        {MsgData_sResExitSimpleSecrectDupl::kId, GE_ResExitSimpleSecrectDupl},
    };
    for (const auto& [id, ge] : kEvents) {
        // The body is packed from a newly made record, so it has the layout that the parser
        // expects and no row needs sample data of its own.
        Receive(id, sample::Pack(*records.at(id)()));
        ASSERT_FALSE(events.empty()) << id;  // events fired by the models follow later
        EXPECT_EQ(events[0].ge, ge) << id;
        const std::shared_ptr<MsgData> sent = events[0].parameter.msgParameter;
        // Comparing the dynamic types shows that the event carries this message's own record and
        // not just some record. The test for null comes first because typeid throws on a null
        // pointer.
        EXPECT_TRUE(sent && typeid(*sent) == typeid(*records.at(id)())) << id;
        // Without this, events[0] would still be the first event of the previous row.
        events.clear();
    }
}

// Sends every message twice, before the login and without a player: with its default values, with random bytes, or
// with short lists.
TEST_F(FrontMessages, TheClientSurvivesAnyMessageAtAnyTime) {
    // The fixed seed repeats the same order and bytes on each run of a build, so a failure can be
    // reproduced.
    std::mt19937 random(7);
    // The types are copied because the shuffle reorders them in place.
    std::vector<MsgType> types(GameMsgTypes().begin(), GameMsgTypes().end());
    // Twelve rounds give each of the three kinds of body four turns: rounds 0, 3, 6 and 9 send the
    // default values, 1, 4, 7 and 10 random bytes, and the others short lists.
    for (int round = 0; round < 12; ++round) {
        std::ranges::shuffle(types, random);
        for (const MsgType& type : types) {
            sample::Bytes body = sample::Pack(*type.make());
            if (round % 3 == 1)
                for (u8& byte : body) byte = u8(random());
            if (round % 3 == 2) {  // lists of one or two elements
                // A byte stays zero in three of four cases and is otherwise 0, 1 or 2, so about
                // one in six ends up as 1 or 2. Fully random bytes would rarely give a count small
                // enough for its list to be read to the end.
                for (u8& byte : body) byte = random() % 4 ? 0 : u8(random() % 3);
                // The zeros appended here are the data for the list elements that the counts
                // announce. With the original length, the body would end before them.
                body.resize(body.size() + 600);
            }
            Receive(type.cmd, body);
            // The repeat meets the state that the first copy left behind, which is a different
            // case from the first arrival.
            Receive(type.cmd, body);
        }
        // This id is sent apart from the registered types, with a body that grows by ten bytes a
        // round: empty in round 0, and 110 bytes of value 11 in round 11.
        Receive(MsgData_sSceneObjectEnterNotify::kRawId, sample::Bytes(round * 10, u8(round)));
    }
    ClearLog();  // errors are expected here; the client only has to go on
    events.clear();
    // An ordinary message must still reach its model and fire exactly its two events after all
    // that. The events of the rounds have to be cleared first for this comparison.
    Receive(MsgData_sQuestDele());
    EXPECT_EQ(TakeEvents(), (Events{GE_SC_QuestDel, GE_CC_TaskUpdate}));
}

TEST_F(FrontMessages, EnteringASceneReportsItsMapAndTimes) {
    ExpectErrors(1);  // the map doesn't exist
    MsgData_sEnterScene scene;
    scene.MapID = 10100001;
    // 2 to the power 40 doesn't fit into 32 bits, so a server time cut down to an int on its way
    // to the event would show.
    scene.ServerTime = 1ll << 40;
    scene.MegerServerTime = 7;
    Receive(scene);
    ASSERT_FALSE(events.empty());
    const EventParameter& p = events[0].parameter;
    EXPECT_EQ(events[0].ge, GE_SC_ENTER_SCENE);
    EXPECT_EQ(p.intParameter, 10100001);
    EXPECT_EQ(p.longParameter, 1ll << 40);
    EXPECT_EQ(p.longParameter1, 7);
    EXPECT_TRUE(p.msgParameter);
}

TEST_F(FrontMessages, LogLinesAreWrittenBeforeTheEvent) {
    MsgData_sFindTreasureResult treasure;
    treasure.result = 1;
    treasure.mapid = 2;
    treasure.mapid2 = 3;
    treasure.lastNum = 4;
    Lines before;
    // The lines are taken while the event is being fired. A line written only afterwards would be
    // missing from before, whereas a check after Receive couldn't tell the two orders apart.
    CoreEntry::gEventMgr()->AddListener(GE_FindTreasureResult, [&](GameEvent, EventArg) { before = TakeLines(); });
    Receive(treasure);
    EXPECT_EQ(before, Lines{"onFindTreasureResult : mapid:2  mapid2: 3 wabaoid:0 getlvl:0 lastnum:4 result :1"});

    // Two pieces of equipment; the first has two values.
    MsgData_sEquipSuper equipment;
    // The count is a field of its own and isn't derived from the list, so both have to be set to
    // the same number.
    equipment.count = 2;
    for (i64 uid : {5, 6}) {
        equipment.items.push_back(std::make_shared<MsgData_sEquipSuperListVO>());
        equipment.items.back()->uid = uid;
    }
    // Only the first piece gets values. The second keeps a count of 0 and must produce its own
    // line with no SuperVO line after it.
    equipment.items[0]->count = 2;
    for (i32 id : {7, 8}) {
        equipment.items[0]->items.push_back(std::make_shared<MsgData_sSuperVO>());
        equipment.items[0]->items.back()->id = id;
    }
    Receive(equipment);
    // Each piece is followed directly by its values. Both SuperVO lines show i:0, the index of the
    // piece, and uid:0 instead of the piece's uid 5.
    EXPECT_EQ(TakeLines(), (Lines{"OnEquipSuper i:0 uid:5 superNum:0 count:2", "SuperVO  i:0 uid:0 id:7 val:0",
                                  "SuperVO  i:0 uid:0 id:8 val:0", "OnEquipSuper i:1 uid:6 superNum:0 count:0"}));

    MsgData_sEquipNewSuper washed;
    washed.count = 1;
    washed.items.push_back(std::make_shared<MsgData_sEquipNewSuperListVO>());
    washed.items[0]->uid = 5;
    // The record already has its places, so this one is assigned and not appended. The others stay
    // as the record made them.
    washed.items[0]->items[0] = std::make_shared<MsgData_sNewSuperVO>();
    washed.items[0]->items[0]->id = 7;
    Receive(washed);
    const Lines lines = TakeLines();
    // One line for the piece and one for each of its six places make 7, although only the first
    // place was filled.
    ASSERT_EQ(lines.size(), 7u);  // each piece has six places
    EXPECT_EQ(lines[0], "OnEquipNewSuper i:0 uid:5");
    EXPECT_EQ(lines[1], "NewSuperVO  i:0 id:7 wash:0");

    LogMgr::SetLogSwitch(false);
    Receive(treasure);
    // The switch is set through a static call and would stay off for whatever runs next, so it is
    // turned on again before the check.
    LogMgr::SetLogSwitch(true);
    EXPECT_EQ(TakeLines(), Lines{});
}

TEST_F(FrontMessages, ScriptsMustPassTheRecordThatAHandlerReads) {
    LuaMgr::Instance();
    // Builds a script such as NetLogicGame.Instance:OnCastEnd(MsgData_sLogin()), which hands the
    // handler a record of a type that isn't its own.
    const auto call = [](const std::string& handler) {
        LuaMgr::DoString("NetLogicGame.Instance:" + handler + "(MsgData_sLogin())");
    };
    for (const char* handler : {"OnCastEnd", "OnDelMail"}) EXPECT_THROW(call(handler), ScriptError) << handler;
    // The wrong record has to stop the handler before it fires, so that no listener gets an event
    // with a foreign record.
    EXPECT_EQ(TakeEvents(), Events{});
    call("onResExitSimpleSecrectDupl");  // reads no field
    EXPECT_EQ(TakeEvents(), Events{GE_ResExitSimpleSecrectDupl});
}

// ---- combat

TEST_F(FrontMessages, WithoutALocalPlayerAllCastsBelongToOthers) {
    Receive(MsgData_sCastBegan());
    Receive(MsgData_sCastEnd());
    Receive(MsgData_sCastPrepBegan());
    Receive(MsgData_sCastPrepEnd());
    Receive(MsgData_sCastChanBegan());
    Receive(MsgData_sCastChanEnd());
    // This is the seventh message, but only six events follow: without a local player, a cooldown
    // fires nothing.
    Receive(MsgData_sCooldown());
    EXPECT_EQ(TakeEvents(), (Events{GE_SC_OTHER_CASTSKILL_BEGIN, GE_SC_OTHER_CASTSKILL_END, GE_SKILL_CASTPREPBEGAN,
                                    GE_SKILL_CASTPREPENDED, GE_SKILL_CASTCHANGEBEGAN, GE_SKILL_CASTCHANGEEND}));
}

TEST_F(FrontMessages, ThePlayersOwnCastsFireNoEvent) {
    // Casts and cooldowns count as the player's own when their CasterID equals this serverID.
    AddPlayer({0, 0, 0})->serverID = 7;
    MsgData_sCastBegan own;
    own.CasterID = 7;
    Receive(own);
    MsgData_sCooldown cooldown;
    Receive(cooldown);  // cast by another actor
    EXPECT_EQ(TakeEvents(), Events{});
    // The two messages are filtered in opposite ways. A cooldown is reported only for the player
    // and the beginning of a cast only for others, so swapping the casters turns two silent
    // messages into two events.
    cooldown.CasterID = 7;
    Receive(cooldown);
    own.CasterID = 8;
    Receive(own);
    EXPECT_EQ(TakeEvents(), (Events{GE_SKILL_MAGICCOLLDOWN, GE_SC_OTHER_CASTSKILL_BEGIN}));
}

// ---- the models are up to date when the event is fired

TEST_F(FrontMessages, TheTeamsTargetIsSetBeforeItsEvent) {
    MsgData_sTeamTargetData target;
    target.teamTargetID = 4;
    target.powerLimit = 5;
    target.gloryLevelLimit = 6;
    std::tuple<int, int, int> seen;
    // The model is read while the event is being fired, because a read after Receive would also
    // succeed if the target were stored too late. If the event never came, seen would stay at
    // three zeros and fail as well.
    CoreEntry::gEventMgr()->AddListener(GE_TEAM_CHANGE_TARGET, [&](GameEvent, EventArg) {
        const TeamData& team = PlayerData::Instance()->TeamData();
        seen = {team.TargetID, team.PowerLimit, team.GloryLevelLimit};
    });
    Receive(target);
    EXPECT_EQ(seen, std::tuple(4, 5, 6));
    ASSERT_EQ(events.size(), 1u);
    // This event carries no record, so listeners have to read the team's data from the model,
    // which is why the order matters.
    EXPECT_FALSE(events[0].parameter.msgParameter);
}

TEST_F(FrontMessages, TheParameterOfThePillEventIsNotRecycled) {
    EventParameterPtr kept;
    // The shared pointer keeps the parameter beyond the call of the listener, as a listener that
    // works on it later would do.
    CoreEntry::gEventMgr()->AddListener(GE_SC_USE_ATTR_DAN,
                                        [&](GameEvent, EventArg p) { kept = p->shared_from_this(); });
    MsgData_sUseAttrDan pill;
    pill.Type = 3;
    Receive(pill);
    ASSERT_TRUE(kept);
    // Get must not hand out a parameter that somebody still holds, or the next event would
    // overwrite it. Thirty requests give a reuse plenty of chances to show, and the two checks
    // below make sure that the contents are still there.
    for (int i = 0; i < 30; ++i) EXPECT_NE(EventParameter::Get(), kept);
    EXPECT_TRUE(kept->msgParameter);
    EXPECT_FALSE(kept->objParameter.IsNone());
}

// ---- analytics

struct Reports : FrontWorld {
    // Turns each call into one line of text, so that events and the beginnings and ends of levels
    // can be compared in one list, in the order of their arrival.
    struct Sink : IEventLogger {
        Lines lines;
        void Event(const std::string& event, const std::string& label) override {
            lines.push_back(event + "|" + label);
        }
        void Level_Begin(const std::string& level) override { lines.push_back("begin " + level); }
        void Level_Over(const std::string& level) override { lines.push_back("over " + level); }
    };
    void SetUp() override {
        FrontWorld::SetUp();
        EventLoggerMgr::Instance()->loggerList.push_back(sink);
        // The labels expected below show this id as accountId:9.
        PlayerData::Instance()->RoleID = 9;
    }
    template <class Record>
    Lines Of(const Record& record) {
        Receive(record);
        // Handing out the lines also empties the sink, so each call returns only what its own
        // record caused.
        return std::exchange(sink->lines, {});
    }
    std::shared_ptr<Sink> sink = std::make_shared<Sink>();
};

TEST_F(Reports, ContainTheRoleAndTheAction) {
    MsgData_sMagicWeaponLevelUp weapon;
    weapon.proficiency = 120;
    weapon.lvlProficiency = 300;
    EXPECT_EQ(Of(weapon), Lines{"Shenbing|Shenbing_Level : accountId:9;  level:0;  progress:120;  star:300"});
    // A result other than 0 means that nothing was reached, and then nothing is reported. The same
    // holds for the cloak below.
    weapon.result = 1;
    EXPECT_EQ(Of(weapon), Lines{});

    MsgData_sPiFengLevelUp cloak;
    cloak.level = 2;
    EXPECT_EQ(Of(cloak),
              Lines{"Shengdun|Shengdun_Level : accountId:9;  level:0;  ShengdunLevel:2;  Wish:0;  Star:0"});
    cloak.result = 1;
    EXPECT_EQ(Of(cloak), Lines{});

    MsgData_sOpenNode node;
    node.id = 2;
    node.NodeId = 7;
    node.Level = 3;
    EXPECT_EQ(Of(node), Lines{"XingZuo|XingZuo_Level : accountId:9;  level:0;  Result:0;  id:2;  SuccessID:7;  "
                              "XingzuoLevel:3"});

    MsgData_sSimpleSecrectDuplCom done;
    // Unlike the two messages above, the end of this dungeon is reported with any result, here 3,
    // as part of the label.
    done.result = 3;
    EXPECT_EQ(Of(done), Lines{"SingleSecret|SingleSecret_End : accountId:9;  level:0;  result:3"});
    EXPECT_EQ(Of(MsgData_sResExitSimpleSecrectDupl()),
              Lines{"SingleSecret|SingleSecret_Exit : accountId:9;  level:0"});
    MsgData_sSecretDungeonSweep sweep;
    sweep.id = 6;
    // Labels are compared as a whole, so spaces and punctuation count too.
    EXPECT_EQ(Of(sweep),
              Lines{"SingleSecret|SingleSecret_Swap : accountId:9;  level:0;  result:0;  EnterID:6;  count0"});

    MsgData_sEquipPosLevelUp equipment;
    equipment.pos = 4;
    equipment.starLevel = 6;
    // The result selects the label: 2 reports the star level, 3 the three numbers of Dazao and 0
    // the equipment level. The same record is sent each time with only this field changed.
    equipment.result = 2;
    EXPECT_EQ(Of(equipment),
              Lines{"Zhuangbei|Zhuangbei_Shengxing : accountId:9;  level:0;  Result:2;  EquipPos:4;  EquipStar6"});
    equipment.result = 3;
    EXPECT_EQ(Of(equipment), Lines{"Zhuangbei|Zhuangbei_Dazao : accountId:9;  level:0;  Result:3;  EquipPos:4;  "
                                   "EquipZuanshi0;  EquipWangzhe0;  EquipZhizun0"});
    equipment.result = 0;
    EXPECT_EQ(Of(equipment),
              Lines{"Zhuangbei|Zhuangbei_Qianghua : accountId:9;  level:0;  Result:0;  EquipPos:4;  "
                    " EquipLevel:0"});
    equipment.result = 1;
    // With result 1 the event is still sent, but its label is empty.
    EXPECT_EQ(Of(equipment), Lines{"Zhuangbei|"});
}

TEST_F(Reports, OfAnEnteredDungeonFollowItsEvent) {
    // Starts at a number that differs from the expected 0, so the test also fails if the listener
    // is never called.
    std::size_t reported = 9;
    CoreEntry::gEventMgr()->AddListener(GE_ResEnterSimpleSecrectDupl,
                                        [&](GameEvent, EventArg) { reported = sink->lines.size(); });
    EXPECT_EQ(Of(MsgData_sResEnterSimpleSecrectDupl()),
              Lines{"SingleSecret|SingleSecret_Start : accountId:9;  level:0;  result:0;  EnterID:0;  count:0"});
    EXPECT_EQ(reported, 0u);
}

TEST_F(Reports, ContainTheVisitsToTheWaterDungeon) {
    // The function returns the global row only for this one name. The global isn't set yet, so the
    // first lookup yields nil, and setting it later changes the answer without a new definition of
    // the function.
    LuaMgr::DoString(R"(ConfigData = {ConstsConfig = {GetNameConsts = function(name)
        return name == 'jingyanfubencishu' and row or nil end}})");
    MsgData_sWaterDungeonEnterResult entered;
    EXPECT_EQ(Of(entered), Lines{"begin ExpDungeon"});  // without the row of constants nothing is reported
    LuaMgr::DoString("row = {val1 = 2}");
    // The line at index 0 is the beginning of the level, so the report is the second one. The
    // total of 2 is val1 plus no bought visits.
    EXPECT_EQ(Of(entered).at(1),
              "ExpDungeon|WaterDungeon_Challage : accountId:9;  level:0;  totalCount:2;  "
              "usedCount:0;   consumeCount:0;  sweepCount0");
    // The total is now 2 + 2147483647 = 2147483649, which an int can't hold, so the sum has to be
    // made in a wider type.
    ExpFuBenDataMgr::Instance()->Info->buyCount = std::numeric_limits<int>::max();
    EXPECT_NE(Of(entered).at(1).find("totalCount:2147483649;"), std::string::npos);
    // A refused entry must neither begin the level nor report a visit.
    entered.result = 1;
    EXPECT_EQ(Of(entered), Lines{});
    EXPECT_EQ(Of(MsgData_sWaterDungeonExitResult()), Lines{"over ExpDungeon"});
}

}  // namespace
