// Offers the models of the dungeons to scripts: there is one for each kind of dungeon.
#include "activities/dungeons/boss_fuben_data_mgr.h"
#include "activities/dungeons/exp_fuben_data_mgr.h"
#include "activities/dungeons/level_fuben_data_mgr.h"
#include "activities/dungeons/secret_dupl_data_mgr.h"
#include "activities/dungeons/treasure_fuben_data_mgr.h"
#include "features/described.h"
#include "messages/resource_dungeons.h"
#include "messages/secret_dungeons.h"

namespace {

void DescribeDominateRoute(engine::Registry& registry) {
    // Stagevo gets no list of members: Record() is its whole description.
    registry.Begin<Stagevo>("Stagevo").Record();
    auto c = registry.Begin<LevelFuBenDataMgr>("LevelFuBenDataMgr");
    MEMBERS(c, StaticProperty, Instance);
    // Scripts know mStage as Stage and can only read it, while EnterId and enterNum below can be
    // written.
    c.Field("Stage", &LevelFuBenDataMgr::mStage, engine::kRead);
    MEMBERS(c, Field, EnterId, enterNum);
    MEMBERS(c, Method, ResisterMsg, GetStagevo, UpdateStagevo);
    LISTENERS(c, OnDominateRouteData, OnDominateRouteUpDate, OnBackDominateRouteChallenge, OnBackDominateRouteEnd);
    IGNORED(c, OnBackDominateRouteQuit, OnBackDominateRouteInfo, OnBackDominateRouteWipe, OnBackDominateRouteVigor,
            OnBackDominateRouteBoxReward, OnBackDominateRouteMopupEnd);
}

void DescribePersonalBosses(engine::Registry& registry) {
    // The date and the method are added to what Record() describes. BossDropItem below needs no
    // such additions.
    auto boss = registry.Begin<PersonalBossVO>("PersonalBossVO").Record();
    MEMBERS(boss, Field, date);
    MEMBERS(boss, Method, GetRemainTime);
    registry.Begin<BossDropItem>("BossDropItem").Record();
    auto c = registry.Begin<BossFuBenDataMgr>("BossFuBenDataMgr");
    MEMBERS(c, StaticProperty, Instance);
    // Without kRead, so scripts can replace this Stage, in contrast to the one of
    // LevelFuBenDataMgr.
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
    // Info here and BossInfo of the treasure dungeon go through NeverNull instead of being plain
    // fields.
    NeverNull<&ExpFuBenDataMgr::Info>(c, "Info");
    MEMBERS(c, Field, wave, monster, exp, lastExp, enterID, grade);
    MEMBERS(c, Method, ResisterMsg);
    LISTENERS(c, OnWaterDungeonEnterResult, OnWaterDungeonInfo, OnWaterDungeonProgress);
}

// Takes the class already begun, because there is just one type to describe. The other functions
// take the registry, as they begin several types.
void DescribeSecretDungeon(engine::Class<SecretDuplDataMgr> c) {
    MEMBERS(c, StaticProperty, Instance);
    // None of these fields is marked kRead, so scripts can change the whole state of this model.
    MEMBERS(c, Field, tili, counts, vlaTag, vlaTagTeam, simpleMaxLayerCount, list, second, date, EnterLayer,
            EnterID, EnterTime, num, value, id, wave, preWave, rates, preRates, EnterTeamID, bSend);
    MEMBERS(c, Method, ResisterMsg, GetRemainTime, SendInitDataInfo, Release, InitData);
    LISTENERS(c, onClearData);
}

void DescribeTreasure(engine::Registry& registry) {
    // With a constructor, scripts can create this type themselves, which the record types above
    // don't offer.
    auto boss = registry.Begin<TreasurebossInfo>("TreasurebossInfo").Constructor<>();
    MEMBERS(boss, Field, bossState, id, date);
    // A property rather than a field: a value written by a script passes through SetRemainTimer.
    boss.Property("remainTimer", &TreasurebossInfo::remainTimer, &TreasurebossInfo::SetRemainTimer);
    MEMBERS(boss, Method, GetRemainTime);
    auto c = registry.Begin<TreasureFuBenDataMgr>("TreasureFuBenDataMgr");
    MEMBERS(c, StaticProperty, Instance);
    NeverNull<&TreasureFuBenDataMgr::BossInfo>(c, "BossInfo");
    MEMBERS(c, Field, EnterId, addedTimer, remainTime, date, monsterPostion);
    MEMBERS(c, Method, ResisterMsg, GetRemainTime, MoveToMonster);
}

}  // namespace

// Where a model has types of its own, its function begins them before the manager that works with
// them. The model of another kind of dungeon needs a function like these and a call here, or
// scripts won't know it.
void RegisterDungeonModels(engine::Registry& registry) {
    DescribeDominateRoute(registry);
    DescribePersonalBosses(registry);
    DescribeWaterDungeon(registry);
    DescribeSecretDungeon(registry.Begin<SecretDuplDataMgr>("SecretDuplDataMgr"));
    DescribeTreasure(registry);
}
