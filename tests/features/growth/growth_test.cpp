#include "messages/growth.h"
#include "actor/player_data.h"
#include "combat/skill_cast_mgr.h"
#include "core/game_event.h"
#include "core/module_mgr.h"
#include "features/growth/function_data.h"
#include "features/growth/magic_key_data_mgr.h"
#include "features/growth/nei_gongin_data_mgr.h"
#include "features/growth/perfusion_mgr.h"
#include "features/growth/ride_data.h"
#include "features/growth/shen_bing_mgr.h"
#include "features/growth/shield_mgr.h"
#include "features/growth/title_mgr.h"
#include "features/growth/tranform_mgr.h"
#include "features/growth/treasure_mgr.h"
#include "kit/front_world.h"
#include "messages/appearance.h"
#include "messages/bounty_quests.h"
#include "messages/dungeons.h"
#include "messages/magic_keys.h"
#include "messages/scene.h"
#include "navigation/maps/map_mgr.h"

namespace {

using kit::Body;
using Events = std::vector<GameEvent>;

struct Growth : FrontWorld {
    PlayerData& player = *PlayerData::Instance();
    RideData& rides = player.RideData();
    void SetUp() override {
        FrontWorld::SetUp();
        LuaMgr::DoString(R"(
            inBag = {}  -- item to number
            function rowsOf(rows) return function(id) return rows[id] end end
            ModelManager = {BagDataModel = {
                GetItemNumber = function(self, bag, id) return bag == 0 and inBag[id] or 0 end,
                GetItemInfo = function(self, bag, pos) return keys and keys[100 + pos] end,
                GetItemInfoByUID = function(self, uid) return keys and keys[uid] end}}
            ConfigData = {
                ItemConfig = {BagInitSize = 10, StorageInitSize = 10},
                HorseConfig = {GetHorseCfg = rowsOf{{consume_item = {7, 3}}, {}}},
                ConstsConfig = {NameToValue = {mountDistance = {val1 = 10}}},
                CommonConfig = {FuncOpen = {[5] = {defaultOpen = true}, [6] = {}}, FuncOrder = {5, 6, 7}},
                TitleConfig = {GetGuanZhiCfg = rowsOf{{title_name = 'Lord', quality = 1, next_id = 4}}},
                TreasureConfig = {GetZhenBaoCfg = rowsOf{[11] = {imgUrl = 7, maxSubmit = 2}, [12] = {imgUrl = 8, maxSubmit = 2}}},
                SkillConfig = {GetSkillTable = rowsOf{[501] = {priority = 1}, [502] = {priority = 3}, [503] = {priority = 3}}},
                MagicKeyConfig = {GetMagicKeyDataNewCfg = rowsOf{{baseSkillID = 501, model1 = 61, model2 = 62}, {baseSkillID = 502}, {baseSkillID = 503}}}}
            t_zhenbaoMap = {{id = 1, zhenbaoID = '11#x#12#11', unlockLvl = 5}})");
        rides.RegisterNetMsg();
        CoreEntry::flags.cfg_bEaxToggle = false;  // no sounds
        events.clear();
    }
    template <class Record, class F>
    void Tell(F&& fill) {
        Record record;
        fill(record);
        Receive(record);
    }
};

// ---- mounts

TEST_F(Growth, ANewStageBringsItsMount) {
    Tell<MsgData_sRideInfo>([](auto& info) {
        info.Stage = 2, info.StarProgress = 8, info.RideID = 30;
        info.FeatureRideCount = 1;
        info.FeatureRideList = {std::make_shared<MsgData_sFeatureRide>()};
        info.FeatureRideList[0]->RideID = 40;
    });
    EXPECT_EQ(rides.GetFeatureRideInfo(40)->RideID, 40);
    Tell<MsgData_sRideSpecial>([](auto& ride) { ride.RideID = 40, ride.Level = 6; });
    EXPECT_EQ(rides.GetFeatureRideInfo(40)->Level, 6);
    EXPECT_EQ(events.back().ge, GE_RIDE_INFO);
    const struct {
        int result, stage, stars, rideID;
        const char* old;
    } kCases[] = {{1, 9, 9, 30, "2#8"}, {0, 2, 9, 30, "2#8"}, {0, 3, 0, 3, "2#9"}};
    for (const auto& c : kCases) {
        Tell<MsgData_sRideLvlUpInfo>([&](auto& up) {
            up.Result = c.result, up.RideLevel = c.stage, up.StarProgress = c.stars, up.UpLevelNum = 12;
        });
        EXPECT_EQ(rides.RideID, c.rideID);
        EXPECT_EQ(events.back().parameter.stringParameter, c.old);
    }
    EXPECT_EQ(std::pair(rides.Stage, rides.UpLevelNum), std::pair(3, 12));
    Tell<MsgData_sRideInfo>([](auto& info) { info.Stage = 3; });
    EXPECT_TRUE(rides.FeatureRides.empty()) << "the special mount has expired";
    Tell<MsgData_sChangeRideId>([](auto& change) { change.ID = 40, change.State = 1; });
    EXPECT_EQ(std::pair(rides.RideID, rides.RideState), std::pair(40, 1));
    Fire(GE_CLEANUP_USER_DATA);
    EXPECT_EQ(rides.Stage, 0);
    EXPECT_TRUE(rides.FeatureRides.empty());
}

TEST_F(Growth, TheFirstMountIsPreloadedForPanels) {
    player.BaseAttr.SetProf(1);
    LuaMgr::DoString("ConfigData.HorseConfig.GetHorseCfg = rowsOf{{model1 = 5}, {model1 = 6}}");
    LogMgr::EnableLog = true;
    const auto asked = [](const engine::LogEntry& line) { return line.text == "The model config is null. id:5"; };
    for (const int stage : {2, 0}) {
        Tell<MsgData_sRideInfo>([&](auto& info) { info.Stage = stage; });
        EXPECT_EQ(std::ranges::count_if(log, asked), stage == 0) << "only the first mount is loaded ahead";
    }
    ExpectErrors(1);
}

TEST_F(Growth, TheNextStageCostsItems) {
    EXPECT_FALSE(rides.IsCanAdvance());
    rides.Stage = 1;
    LuaMgr::DoString("inBag[7] = 2");
    EXPECT_FALSE(rides.IsCanAdvance());
    LuaMgr::DoString("inBag[7] = 3");
    EXPECT_TRUE(rides.IsCanAdvance());
    rides.Stage = 2;  // the last stage
    EXPECT_FALSE(rides.IsCanAdvance());
}

TEST_F(Growth, OnlyThePlayersOwnCastsDismount) {
    const auto cast = [](engine::SceneObject* who) {
        Fire(GE_NOTIFY_CAST_SKILL, [&](EventParameter& p) { p.goParameter = who; });
    };
    CPlayerObject* own = AddPlayer({0, 0, 0});
    cast(own->object());
    rides.RideState = 1;
    cast(engine::NewObject("pet"));
    EXPECT_TRUE(NothingWasSent());
    cast(own->object());
    EXPECT_EQ(Next().body, Body(0));
    MapMgr::Instance()->IsSwtichMap = true;
    own->mOnHorse = true;
    cast(own->object());
    MapMgr::Instance()->IsSwtichMap = false;
    EXPECT_TRUE(NothingWasSent());
    EXPECT_FALSE(own->mOnHorse);

    events.clear();
    Tell<MsgData_sChangeRideState>([](auto& state) { state.RideState = 1; });
    EXPECT_TRUE(TakeEvents().empty());
    CoreEntry::flags.cfg_bEaxToggle = true;
    for (const auto& [state, sound] : {std::pair(0, "900010"), {1, "900009"}}) {
        Tell<MsgData_sChangeRideState>([state = state](auto& change) { change.RideState = state; });
        EXPECT_EQ(TakeEvents(), (Events{GE_RIDE_STAGE_CHANGE}));
        EXPECT_TRUE(log.back().text.ends_with(sound)) << "the test has no such sound";
    }
    ExpectErrors(2);
}

TEST_F(Growth, PlayersDismountBeforeAMorph) {
    LuaMgr::DoString("ConfigData.AngelConfig = {GetChangeCfg = rowsOf{{model_id = 5}}}");
    CoreEntry::CoreInit();
    Step();  // the managers begin to listen in their first frame
    AddPlayer({0, 0, 0});
    rides.RideState = 1;
    ExpectErrors(2);  // the test has no model for the morph
    Tell<MsgData_sChangeBegin>([](auto& begin) { begin.ChangeID = 1; });
    EXPECT_TRUE(CoreEntry::gMorphMgr()->IsMorphing());
    const auto request = Next();
    EXPECT_EQ(request.cmd, MsgData_cChangeRideState::kId);
    EXPECT_EQ(request.body, Body(0));
    rides.SendChangeRideStateRequest(0);
    EXPECT_TRUE(NothingWasSent());
    Fire(GE_AFTER_LOADSCENE);  // also after a load during which the morph began
    EXPECT_EQ(Next().cmd, MsgData_cChangeRideState::kId);
}

TEST_F(Growth, PlayersMountForLongDistances) {
    EXPECT_FALSE(RideData::CheckMountDistance(0, {100, 0, 0}));  // there is no player yet
    EXPECT_TRUE(RideData::CheckMountDistance(5, {0, 0, 0}));
    CoreEntry::gActorMgr()->AddActorObj(AddPlayer({0, 50, 0}));
    EXPECT_FALSE(RideData::CheckMountDistance(0, {5.9f, 0, 7.9f}));
    EXPECT_TRUE(RideData::CheckMountDistance(0, {6, 0, 8}));
    MapMgr::Instance()->EnterMapId = 5;
    EXPECT_FALSE(RideData::CheckMountDistance(5, {0, 0, 0}));
}

// ---- functions

TEST_F(Growth, FunctionsOpenOneByOne) {
    FunctionData& functions = player.FuncData();
    functions.RegisterNetMsg();
    EXPECT_TRUE(functions.IsFunctionOpen(FunctionType::None));
    EXPECT_TRUE(functions.IsFunctionOpen(5));
    EXPECT_EQ(functions.NextOpenFunc(), 6);
    Tell<MsgData_sFunctionList>([](auto& list) { list.count = 2, list.functionList = {6, 9}; });
    Tell<MsgData_sFunctionList>([](auto& list) { list.count = 1, list.functionList = {6}; });
    EXPECT_FALSE(functions.IsFunctionOpen(9));
    EXPECT_EQ(functions.NextOpenFunc(), 7);
    for (int twice : {1, 2}) {
        Tell<MsgData_sFunctionOpen>([](auto& open) { open.functionID = 7; });
        EXPECT_EQ(events.back().parameter.intParameter, 7) << twice;
    }
    EXPECT_EQ(functions.NextOpenFunc(), 0);
    EXPECT_EQ(TakeEvents(), (Events{GE_FunctionList, GE_FunctionList, GE_FunctionOpen, GE_FunctionOpen}));
    ShieldMgr::Instance()->curId = 3;
    Fire(GE_CLEANUP_USER_DATA);
    EXPECT_FALSE(functions.IsFunctionOpen(7));
    EXPECT_EQ(ShieldMgr::Instance()->curId, 0);
}

// ---- magic keys

struct MagicKeys : Growth {
    MagicKeyDataMgr& keys = player.MagicKeyDataMgr();
    void SetUp() override {
        Growth::SetUp();
        VRN_ModuleMgr::MM()->Initialize();
        keys.ResisterMsg();
        AddPlayer({0, 0, 0});
    }
    void TellKeys(std::vector<std::pair<i64, int>> list) {
        Tell<MsgData_sUpdateMagicKeyInfo>([&](auto& update) {
            update.count = u32(list.size());
            for (const auto& [guid, id] : list) {
                update.items.push_back(std::make_shared<MsgData_sMagickeyinfo>());
                update.items.back()->guid = guid;
                update.items.back()->magickeyID = id;
                update.items.back()->starCount = 4;
                update.items.back()->AttrValue = {1, 2, 3};
            }
        });
    }
};

TEST_F(MagicKeys, CastTheReadySkillWithTheHighestPriority) {
    TellKeys({{100, 1}, {101, 2}, {102, 3}, {103, 2}});
    EXPECT_EQ(keys.GetMagicKeyInfo(101)->activeSkillID, 502);
    EXPECT_EQ(keys.GetMagicKeyInfo(101)->AttrValue[2], 3);
    EXPECT_EQ(keys.GetUseMagicKeySkillID(), 0);
    EXPECT_EQ(keys.GetMasterMagicKey(), 0);
    LuaMgr::DoString(
        "keys = {[100] = {Bag = 8, UID = 100}, [102] = {Bag = 8, UID = 102}, [103] = {Bag = 0, UID = 103}}");
    EXPECT_EQ(keys.GetMasterMagicKey(), 1);
    EXPECT_EQ(keys.GetMasterMagicKeyStar(), 4);
    EXPECT_EQ(keys.GetUseMagicKeySkillID(), 503);
    LuaMgr::DoString("keys[101] = {Bag = 8, UID = 101}");
    EXPECT_EQ(keys.GetUseMagicKeySkillID(), 502);  // the first of two skills with equal priority
    Fire(GE_AutoUseMagicKeySkill);                 // a blow of the player has hit
    EXPECT_EQ(events.back().ge, GE_NOTIFY_CAST_SKILL);
    EXPECT_EQ(events.back().parameter.intParameter, 502);
    rides.RideState = 1;
    events.clear();
    Fire(GE_AutoUseMagicKeySkill);
    EXPECT_EQ(std::ranges::count(events, GE_NOTIFY_CAST_SKILL, &Heard::ge), 0) << "the cast would end the ride";
}

TEST_F(MagicKeys, ShowTheirNamesWhenTheyCast) {
    CoreEntry::CoreInit();
    LuaMgr::DoString(
        "ConfigData.SkillConfig.GetSkillTable = rowsOf{[501] = {showtype = 63, name = 'Lamp'}, [502] = {name = "
        "'Blow'}}");
    CPlayerObject* player = CoreEntry::gActorMgr()->MainPlayer.Get();
    player->m_ActorType = AT_LOCAL_PLAYER;
    events.clear();
    for (const int skill : {501, 502})
        Fire(GE_UseMagicKeySkill,
             [&](EventParameter& p) { p.objParameter = engine::Value(player), p.intParameter = skill; });
    ASSERT_EQ(std::ranges::count(events, GE_FLY_SKILL, &Heard::ge), 1);
    EXPECT_EQ(std::ranges::find(events, GE_FLY_SKILL, &Heard::ge)->parameter.stringParameter, "Lamp");
}

TEST_F(MagicKeys, HaveSoulsOfTheirOwn) {
    Tell<MsgData_sReturnMagicKeyGodInfos>([](auto& souls) {
        for (const auto& [guid, id, key] : {std::array{1, 30, 0}, {2, 31, 100}, {3, 30, 101}}) {
            auto& soul = *souls.items.emplace_back(std::make_shared<MsgData_sGodInfosList>());
            soul.guid = guid, soul.id = id, soul.magicGuid = key;
            ++souls.count;
        }
    });
    EXPECT_EQ(keys.GetGodInfoListByMagicKey(101)->guid, 3);
    EXPECT_FALSE(keys.GetGodInfoListByMagicKey(102));
    EXPECT_EQ(keys.GetGodInfoListById(31)->guid, 2);
    EXPECT_EQ(keys.GetGodInfoListNumById(30), 2);
}

TEST_F(MagicKeys, AreClearedByTheFirstMessageForTheNextRole) {
    TellKeys({{100, 1}});
    TellKeys({{101, 2}});
    const auto wash = [&](int order, int value) {
        Tell<MsgData_sMagicKeyWashInfo>([&](auto& info) {
            info.count = 1;
            info.items = {std::make_shared<MsgData_sWashMakeresult>()};
            info.items[0]->MagicKeyMakeOrder = order;
            info.items[0]->MagicKeyWashValue = value;
        });
    };
    wash(1, 10), wash(2, 20), wash(1, 11);
    EXPECT_EQ(keys.GetWashMaker()->MagicKeyWashValue, 11);
    EXPECT_EQ(keys.WashMaker.size(), 2u);
    Fire(GE_CLEANUP_USER_DATA);
    EXPECT_EQ(keys.MagicKeyInfo.size(), 2u);
    TellKeys({{102, 1}});
    TellKeys({{103, 1}});
    EXPECT_EQ(keys.MagicKeyInfo.size(), 2u);
    EXPECT_FALSE(keys.GetMagicKeyInfo(100));
    wash(5, 1);
    EXPECT_EQ(keys.WashMaker.size(), 1u);
}

TEST_F(MagicKeys, AcceptEventsThatScriptsPassOn) {
    LuaMgr::DoString(R"(
        local keys, event = MagicKeyDataMgr.Instance, EventParameter.Get()
        event.msgParameter = MsgData_sUpdateMagicKeyInfo()
        event.msgParameter.items:Add(MsgData_sMagickeyinfo())
        keys:OnUpdateMagicKeyInfo(GameEvent.GE_SC_UPDATEMAGICKEYINFO, event)
        keys:OnMagicKeyInsetSkill(GameEvent.GE_SC_MAGICKEYINSETSKILL, event))");
    EXPECT_TRUE(keys.GetMagicKeyInfo(0));
}

TEST_F(MagicKeys, ChangeTheirModelWithTheirStars) {
    for (const auto& [star, model] : {std::pair{0, 61}, {10, 61}, {11, 62}, {20, 62}, {21, 0}})
        EXPECT_EQ(keys.GetMagickeyModelByStar(1, star), model) << star;
    EXPECT_EQ(keys.GetMagickeyModelScale(9), 1);
    EXPECT_EQ(keys.GetMagickeyName(1, 2), "");
}

// ---- rank and vitality

TEST_F(Growth, TheRankIsRaisedWithPoints) {
    TitleMgr& titles = *TitleMgr::Instance();
    const auto levelUp = [&](int type, int val, int result = 0) {
        titles.Send_CS_GuanZhiLevelUp(type);
        Tell<MsgData_sGuanZhiLevelUp>([&](auto& up) { up.result = i8(result), up.id = 77, up.val = val; });
    };
    levelUp(2, 5);  // before any rank is known
    EXPECT_FALSE(titles.info);
    Tell<MsgData_sGuanZhiInfo>([](auto& rank) { rank.id = 1, rank.val = 10; });
    titles.curContValue = 100;
    levelUp(1, 30);
    levelUp(1, 45);
    levelUp(1, 99, 1);
    EXPECT_EQ(titles.curContValue, 65);
    EXPECT_EQ(titles.SendStartVital, 30);
    EXPECT_EQ(titles.SendEndVital, 45);
    levelUp(2, 15);
    EXPECT_EQ(titles.curContValue, 50);
    EXPECT_EQ(titles.info->id, 4);
    EXPECT_EQ(titles.info->val, 0);
    EXPECT_EQ(std::pair(titles.SendStartVital, titles.SendEndVital), std::pair(0, 0));
    EXPECT_TRUE(events.back().parameter.msgParameter);
    EXPECT_EQ(std::ranges::count(TakeEvents(), GE_CC_PlayerTitleUpdate), 6);
    EXPECT_EQ(titles.GetCurLordText(1, true), "<color=#1fd7ff>[Lord]</color>");
    EXPECT_EQ(titles.GetCurLordText(1, false), "Lord");
    EXPECT_EQ(titles.GetCurLordText(2, true), "");
}

TEST_F(Growth, VitalityIsCountedByTasks) {
    TitleMgr& titles = *TitleMgr::Instance();
    const auto list = [&] {
        Tell<MsgData_sHuoYueDu>([](auto& info) {
            info.vitality = 20;
            info.rewardList[0] = std::make_shared<MsgData_sHuoYueDuRewardVo>();
            info.rewardList[0]->id = 3;
            info.count = 1;
            info.list = {std::make_shared<MsgData_sHuoYueDuTaskVo>()};
            info.list[0]->id = 8;
            info.list[0]->num = 2;
        });
    };
    list();
    Tell<MsgData_sHuoYueDuFinish>([](auto& task) { task.id = 9, task.num = 1, task.vitality = 5; });
    EXPECT_EQ(titles.curContValue, 25);
    EXPECT_EQ(titles.GetCurVitalityCount(9), 1);
    Tell<MsgData_sHuoYueDuFinish>([](auto& task) { task.vitality = std::numeric_limits<int>::max(); });
    EXPECT_EQ(titles.curContValue, std::numeric_limits<int>::max());
    Tell<MsgData_sHuoYueReward>([](auto& reward) { reward.id = 4; });
    EXPECT_TRUE(titles.IsRewardGet(3) && titles.IsRewardGet(4));
    list();
    EXPECT_FALSE(titles.IsRewardGet(4));
    EXPECT_EQ(titles.GetCurVitalityCount(9), 0);
    EXPECT_EQ(titles.GetCurVitalityCount(8), 2);
    titles.RegisterNetMsg();
    Fire(GE_CLEANUP_USER_DATA);
    EXPECT_EQ(titles.GetCurVitalityCount(8), 0);
    EXPECT_TRUE(titles.IsRewardGet(3));
}

// ---- treasures

TEST_F(Growth, TreasuresAreFilledWithItems) {
    TreasureMgr& treasures = *TreasureMgr::Instance();
    const auto tell = [&](int id, int submitted) {
        Tell<MsgData_sZhenBaoGe>([&](auto& update) {
            update.count = 1;
            update.list = {std::make_shared<MsgData_sZhenBaoGeList>()};
            update.list[0]->id = id;
            update.list[0]->submitNum = submitted;
        });
    };
    EXPECT_EQ(*treasures.GetCurMapInfo(1), (std::vector{11, 12}));
    EXPECT_FALSE(treasures.GetCurMapInfo(2));
    player.BaseAttr.SetLevel(5);
    LuaMgr::DoString("inBag = {[7] = 1, [8] = 1}");
    EXPECT_FALSE(treasures.IsHaveSubmitItem(1));  // the server hasn't sent any treasures
    tell(11, 2);
    EXPECT_FALSE(treasures.IsHaveSubmitItem(1));
    tell(12, 1);
    EXPECT_TRUE(treasures.IsHaveSubmitItem(1));
    player.BaseAttr.SetLevel(4);
    EXPECT_FALSE(treasures.IsHaveSubmitItem(1));

    Fire(GE_CLEANUP_USER_DATA);
    EXPECT_TRUE(treasures.GetCurMsg(11));
    tell(12, 0);
    EXPECT_FALSE(treasures.GetCurMsg(11));
    LuaMgr::DoString("t_zhenbaoMap = {{id = 2, zhenbaoID = '13'}}");  // an update of the content
    EXPECT_EQ(treasures.GetCurMapInfo(2), std::vector{13});
    EXPECT_FALSE(treasures.GetCurMapInfo(1));
}

// ---- magic weapon, cloak, pills, inner power

TEST_F(Growth, TheDivineWeaponsModelIsShown) {
    Tell<MsgData_sMagicWeaponInfo>([](auto& info) { info.level = 6; });
    EXPECT_EQ(ShenBingMgr::Instance()->info->level, 6);
    for (const auto& [level, shown] : {std::pair{4, 4}, {1, 1}, {0, 1}}) {
        Tell<MsgData_sMagicWeaponChangeModel>([&](auto& change) { change.level = level; });
        EXPECT_EQ(player.ShenBingId, shown);
    }
    Tell<MsgData_sPiFengInfo>([](auto& info) { info.level = 7; });
    EXPECT_EQ(ShieldMgr::Instance()->curId, 7);
    EXPECT_EQ(ShieldMgr::Instance()->info->level, 7);
    LogMgr::EnableLog = true;
    ExpectErrors(1);
    Tell<MsgData_sPiFengChangeModel>([](auto& change) { change.level = 9; });
    LogMgr::EnableLog = false;
    EXPECT_TRUE(log.back().text.starts_with("更换成功 0"));
    EXPECT_EQ(ShieldMgr::Instance()->curId, 7);
}

TEST_F(Growth, BytesAreWrittenWithAUnit) {
    for (const auto& [size, text] : std::initializer_list<std::pair<i64, const char*>>{
             {600, "600 Byte"}, {615, "0.6 KB"}, {1536, "1.5 KB"}, {629146, "0.6 MB"}, {i64(2) << 30, "2 GB"}})
        EXPECT_EQ(ShenBingMgr::ParseUnitOfByte(size), text);
    LuaMgr::DoString("next = ShenBingMgr.SerialMaker('No', 9) serials = next() .. next()");
    EXPECT_EQ(ScriptGlobals().Get<std::string>("serials"), "No9No10");
    const auto last = ShenBingMgr::SerialMaker("", std::numeric_limits<int>::max());
    EXPECT_EQ(last(), "2147483647");
    EXPECT_EQ(last(), "2147483648");
}

TEST_F(Growth, PillsAreCountedByKind) {
    PerfusionMgr& pills = *PerfusionMgr::Instance();
    const auto take = [&](int type, int number, int result = 0) {
        Tell<MsgData_sUseAttrDan>(
            [&](auto& pill) { pill.Type = type, pill.PillNumber = number, pill.Result = result; });
    };
    int told = 0;
    CoreEntry::gEventMgr()->AddListener(
        GE_CC_USE_ATTR_DAN, EventMgr::EventFunction([&](GameEvent, EventArg event) {
            told = event->objParameter.As<std::shared_ptr<MsgData_sUseAttrDan>>()->PillNumber;
            EXPECT_TRUE(event->msgParameter);
        }));
    take(AttrDanType::Ride, 3);
    take(AttrDanType::PiFeng, 4);
    EXPECT_EQ(told, 4);
    take(AttrDanType::Ride, 9, 1);
    EXPECT_EQ(pills.GetEnumTypeValue(AttrDanEnumType::Ride), 3);
    EXPECT_EQ(TakeEvents(), (Events{GE_RIDE_USE_ATTR_DAN, GE_CC_USE_ATTR_DAN, GE_SC_USE_ATTR_DAN,
                                    GE_CC_USE_ATTR_DAN, GE_SC_USE_ATTR_DAN, GE_SC_USE_ATTR_DAN}));
    EXPECT_EQ(rides.PillNum, 3);
    EXPECT_EQ(rides.PillNumPercent, 0);
    Fire(GE_CLEANUP_USER_DATA);
    take(AttrDanType::RidePer, 1);
    EXPECT_EQ(rides.PillNumPercent, 1);
    EXPECT_EQ(pills.GetEnumTypeValue(AttrDanType::PiFeng), 4) << "the server names one kind only";
}

TEST_F(Growth, InnerPowerIsStoredByLine) {
    NeiGonginDataMgr& power = player.NeiGonginDataMgr();
    power.ResisterMsg();
    Tell<MsgData_sNeiGongInfo>([](auto& info) {
        info.count = 3;
        for (int id : {3, 10, 7}) {
            info.Items.push_back(std::make_shared<MsgData_sNeiGonginset>());
            info.Items.back()->id = id;
        }
    });
    EXPECT_EQ(power.GetID(), 10);
    Tell<MsgData_sOpenNode>([](auto& node) { node.id = 12, node.result = 1; });
    Tell<MsgData_sOpenNode>([](auto& node) { node.id = 7, node.NodeId = 5; });
    EXPECT_EQ(power.GetID(), 10);
    EXPECT_EQ(power.GetInfo(7)->NodeId, 5);
    Fire(GE_CLEANUP_USER_DATA);
    EXPECT_EQ(power.GetID(), 0);
}

// ---- requests, as scripts send them

TEST_F(Growth, RequestsContainTheirArguments) {
    player.RoleID = 42;
    const struct {
        const char* call;
        i16 id;
        sample::Bytes body;
    } kCases[] = {
        {"BagData:SendQueryItemRequest(3)", 3019, Body(i64(42), 3)},
        {"BagData:SendDiscardItemRequest(1, 2)", 3020, Body(1, 2)},
        {"BagData:SendSwapItemRequest(1, 2, 3, 4)", 3021, Body(1, 3, 2, 4)},
        {"BagData:SendUseItemRequest(1, 2, 3, 4)", 3022, Body(1, 2, 3, 4)},
        {"BagData:SendSellItemRequest(1, 2)", 3023, Body(1, 2)},
        {"BagData:SendPackItemRequest(1)", 3024, Body(1)},
        {"BagData:SendExpandBagRequest(1, 5, 2)", 3025, Body(1, 5, 2)},
        {"BagData:SendSplitItemRequest(1, 2, 3)", 3026, Body(1, 2, 3)},
        {"BagData:SendFastSellRequestForLua(1, {5, 6})", 4931, Body(1, 2, 5, 6)},
        {"BagData:SendUseOptionalBox(1, 2, 3)", 13342, Body(1, 2, 3)},
        {"EquipMgr:Send_CS_EquipGroup(1, 2)", 3465, Body(i64(1), i64(2))},
        {"EquipMgr:Send_CS_EquipGroupTwo(1, 2, 3)", 3564, Body(i64(1), 2, 3)},
        {"EquipMgr:Send_CS_EquipSmelt(1, 5000000000, 3)", 3514, Body(1, 1, i64(5'000'000'000))},
        {"EquipMgr:Send_CS_EquipGroupLvlUp(1, 2)", 3685, Body(i64(1), 0)},
        {"EquipMgr:Send_CS_EquipGroupPeel(1)", 3558, Body(i64(1))},
        {"StoneData:ReqInfo()", 3738, {}},
        {"StoneData:ReqSlotOpen(1)", 3739, Body(1)},
        {"StoneData:ReqInset(1, 2, 3)", 3610, Body(1, i64(2), 3)},
        {"StoneData:ReqStoneLvup(1)", 3157, Body(1, 0)},
        {"FashionData:SendDressRequest(1, 2)", 3226, Body(1, 2)},
        {"FashionData:SendSetStateRequest(1)", 4938, Body(1)},
        {"SkillData:SendLearnRequest(7)", 3029, Body(7)},
        {"SkillData:SendLevelUpRequest(7)", 3030, Body(7)},
        {"SkillData:SendFastLevelUpRequest(7)", 4960, Body(7)},
        {"RideData:SendLevelUpRequest(1, 2)", 3118, Body(1, 2)},
        {"RideData:SendChangeRideRequest(1)", 3121, Body(1)},
        {"RideData:SendChangeRideStateRequest(1)", 3122, Body(1)},
        {"mTitleMgr:Send_CS_ContValue()", 3810, {}},
        {"mTitleMgr:Send_CS_GuanZhiInfo()", 3689, {}},
        {"mTitleMgr:Send_CS_GuanZhiLevelUp(2)", 3688, Body(2)},
        {"mTitleMgr:Send_CS_HuoYueReward(1)", 3262, Body(1)},
        {"mTreasureMgr:Send_CS_ZhenBaoGeSubmit(1)", 3114, Body(2, 11, 12)},
        {"mTreasureMgr:Send_CS_ZhenBaoGeSubmit(9)", 3114, Body(0)},
        {"mTreasureMgr:Send_CS_ZhenBaoGeSpeItem(1, 2)", 3115, Body(1, 2)},
        {"mShenBingMgr:Send_CS_MagicWeaponLevelUp(1)", 3250, Body(1)},
        {"mShenBingMgr:Send_CS_MagicWeaponChangeModel(1)", 3456, Body(1)},
        {"mShieldMgr:Send_CS_PiFengLevelUp(1, 2)", 3724, Body(1, 2)},
        {"mShieldMgr:Send_CS_PiFengChangeModel(1)", 3725, Body(1)},
        {"mPerfusionMgr:SendUseAttrDanRequest(1)", 3120, Body(1)},
    };
    for (const auto& c : kCases) {
        LuaMgr::DoString(std::string("PlayerData.Instance.") + c.call);
        const sample::GameRequest request = Next();
        EXPECT_EQ(request.cmd, c.id) << c.call;
        EXPECT_EQ(request.body, c.body) << c.call;
    }
}

}  // namespace
