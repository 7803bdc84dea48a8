#include "activities/dungeons/boss_fuben_data_mgr.h"
#include "activities/dungeons/exp_fuben_data_mgr.h"
#include "activities/dungeons/fuben_msg_mgr.h"
#include "activities/dungeons/fuben_time_down.h"
#include "activities/dungeons/level_fuben_data_mgr.h"
#include "activities/dungeons/res_level_data.h"
#include "activities/dungeons/secret_dupl_data_mgr.h"
#include "activities/dungeons/treasure_fuben_data_mgr.h"
#include "features/described.h"
#include "messages/dungeons.h"
#include "messages/quests.h"
#include "messages/resource_dungeons.h"
#include "messages/scene.h"
#include "messages/secret_dungeons.h"

void FubenTimeDown::Describe(engine::Class<FubenTimeDown>& c) {
    c.Name("FubenTimeDown").Base<engine::Component>();
    c.StaticField("instance", &FubenTimeDown::instance);
    MEMBERS(c, Field, delTime, bStart, list);
    MEMBERS(c, Method, LoadModel);
}

void ResLevelData::Describe(engine::Class<ResLevelData>& c) {
    using R = ResLevelData;
    c.Name("ResLevelData");
    MEMBERS(c, Field, FirstTime);
    c.Field("InitShowUI", &R::mInitShowUI);
    c.Field("IsInit", &R::mIsInit, engine::kRead);
    c.Field("VeilList", &R::mVeilList, engine::kRead);
    c.Field("StageInfo", &R::mStageInfo, engine::kRead);
    c.Field("CurID", &R::mCurID, engine::kRead);
    c.Field("EnterTime", &R::m_EnterTime, engine::kRead);
    MEMBERS(c, Method, RegisterNetMsg, InitConfig, GetChapterNumber, GetChapterBuyNumber, GetStageInfo,
            GetMainConfig, GetChapterConfig, GetOpenCond, GetCurStageLv, RefreshCurStageLv, GetCfgAllNum,
            GetAllNum, MainRedMark, SendInitRequest, SendFightRequest, SendQuitRequest, SendSweepRequest,
            SendBuyNumberRequest);
}

namespace {

void DescribeFlows(engine::Class<FubenMsgMgr> c) {
    MEMBERS(c, StaticProperty, Instance);
    MEMBERS(c, StaticField, bLoadFirstUI);
    MEMBERS(c, Field, FbType, FirstEnter, curFbId, curTime, fabaoInfo, rideInfo, monsterList, questRsp,
            resultDateTime);
    MEMBERS(c, Property, EnterTime);
    MEMBERS(c, Method, GetGroupInfo, GetFabaoTopInfo, AddMonster);
    MEMBERS(c, Method, Send_CS_DungeonGroup, Send_CS_LingShouMuDiInfo, Send_CS_ResetLingShouMuDi,
            Send_CS_ChallLingShouMuDi, Send_CS_ScanLingShouMuDi, Send_CS_LingShouMuDiQuit,
            Send_CS_HunLingXianYuInfo, Send_CS_ResetHunLingXianYu, Send_CS_ChallHunLingXianYu,
            Send_CS_ScanHunLingXianYu, Send_CS_HunLingXianYuQuit, Send_CS_HunLingXianYuGetAward,
            Send_CS_EnterDungeonQuest, Send_CS_QuitDungeonQuest);
    LISTENERS(c, OnGroupUpdate, OnLingShouMuDiInfo, OnChallLingShouMuDi, OnChallLingShouMuDiResult,
              OnLingShouMuDiReset, OnLingShouMuDiSwap, OnHunlingXianYuInfo, OnChallHunLingXianYu,
              OnEnterDungeonResult, OnDungeonQuestUpdate, OnResetLingShouMuDi, OnResetHunLingXianYu);
    IGNORED(c, OnLingShouMuDiQuit, OnLingShouMuDiGetAward, OnChallHunLingXianYuResult, OnHunLingXianYuQuit,
            OnHunLingXianYuGetAward, OnHunLingXianYuMonsterInfo, OnScanLingShouMuDiResult,
            OnScanHunLingXianYuResult);
}

void DescribeDominateRoute(engine::Registry& registry) {
    registry.Begin<Stagevo>("Stagevo").Record();
    auto c = registry.Begin<LevelFuBenDataMgr>("LevelFuBenDataMgr");
    MEMBERS(c, StaticProperty, Instance);
    c.Field("Stage", &LevelFuBenDataMgr::mStage, engine::kRead);
    MEMBERS(c, Field, EnterId, enterNum);
    MEMBERS(c, Method, ResisterMsg, GetStagevo, UpdateStagevo);
    LISTENERS(c, OnDominateRouteData, OnDominateRouteUpDate, OnBackDominateRouteChallenge, OnBackDominateRouteEnd);
    IGNORED(c, OnBackDominateRouteQuit, OnBackDominateRouteInfo, OnBackDominateRouteWipe, OnBackDominateRouteVigor,
            OnBackDominateRouteBoxReward, OnBackDominateRouteMopupEnd);
}

void DescribePersonalBosses(engine::Registry& registry) {
    auto boss = registry.Begin<PersonalBossVO>("PersonalBossVO").Record();
    MEMBERS(boss, Field, date);
    MEMBERS(boss, Method, GetRemainTime);
    registry.Begin<BossDropItem>("BossDropItem").Record();
    auto c = registry.Begin<BossFuBenDataMgr>("BossFuBenDataMgr");
    MEMBERS(c, StaticProperty, Instance);
    c.Field("Stage", &BossFuBenDataMgr::mStage);
    MEMBERS(c, Field, EnterId, DropItem);
    MEMBERS(c, Method, ResisterMsg, GetStagevo, UpdateStagevo, DropItemToString);
    LISTENERS(c, OnDropItem, OnPersonalBossList, OnBackEnterResultPersonalBoss, OnBackQuitPersonalBoss);
}

void DescribeWaterDungeon(engine::Registry& registry) {
    auto info = registry.Begin<WaterDungeonInfo>("WaterDungeonInfo").Record();
    MEMBERS(info, Field, rightTime);
    auto c = registry.Begin<ExpFuBenDataMgr>("ExpFuBenDataMgr");
    MEMBERS(c, StaticProperty, Instance);
    NeverNull<&ExpFuBenDataMgr::Info>(c, "Info");
    MEMBERS(c, Field, wave, monster, exp, lastExp, enterID, grade);
    MEMBERS(c, Method, ResisterMsg);
    LISTENERS(c, OnWaterDungeonEnterResult, OnWaterDungeonInfo, OnWaterDungeonProgress);
}

void DescribeSecretDungeon(engine::Class<SecretDuplDataMgr> c) {
    MEMBERS(c, StaticProperty, Instance);
    MEMBERS(c, Field, tili, counts, vlaTag, vlaTagTeam, simpleMaxLayerCount, list, second, date, EnterLayer,
            EnterID, EnterTime, num, value, id, wave, preWave, rates, preRates, EnterTeamID, bSend);
    MEMBERS(c, Method, ResisterMsg, GetRemainTime, SendInitDataInfo, Release, InitData);
    LISTENERS(c, onClearData);
}

void DescribeTreasure(engine::Registry& registry) {
    auto boss = registry.Begin<TreasurebossInfo>("TreasurebossInfo").Constructor<>();
    MEMBERS(boss, Field, bossState, id, date);
    boss.Property("remainTimer", &TreasurebossInfo::remainTimer, &TreasurebossInfo::SetRemainTimer);
    MEMBERS(boss, Method, GetRemainTime);
    auto c = registry.Begin<TreasureFuBenDataMgr>("TreasureFuBenDataMgr");
    MEMBERS(c, StaticProperty, Instance);
    NeverNull<&TreasureFuBenDataMgr::BossInfo>(c, "BossInfo");
    MEMBERS(c, Field, EnterId, addedTimer, remainTime, date, monsterPostion);
    MEMBERS(c, Method, ResisterMsg, GetRemainTime, MoveToMonster);
}

}  // namespace

void RegisterDungeons(engine::Registry& registry) {
    DescribeFlows(registry.Begin<FubenMsgMgr>("FubenMsgMgr"));
    registry.Add<FubenTimeDown>();
    registry.Add<ResLevelData>();
    DescribeDominateRoute(registry);
    DescribePersonalBosses(registry);
    DescribeWaterDungeon(registry);
    DescribeSecretDungeon(registry.Begin<SecretDuplDataMgr>("SecretDuplDataMgr"));
    DescribeTreasure(registry);
}
