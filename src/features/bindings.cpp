#include "features/items/bag_type.h"

#include "engine/objects/class.h"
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
#include "features/items/bag_data.h"
#include "features/items/equip_data_mgr.h"
#include "features/items/equip_pos_info.h"
#include "features/items/fashion_data.h"
#include "features/items/stone_data.h"
#include "features/social/chat_data.h"
#include "features/social/friend_data.h"
#include "features/social/guild_data.h"
#include "features/social/mail_data_mgr.h"
#include "features/social/team_data.h"

void RegisterFeatures(engine::Registry& registry) {
    registry.Begin<BagType>("BagType")
        .Constant("ITEM_BAG_TYPE_COMMON", int(BagType::ITEM_BAG_TYPE_COMMON))
        .Constant("ITEM_BAG_TYPE_EQUIP", int(BagType::ITEM_BAG_TYPE_EQUIP))
        .Constant("ITEM_BAG_TYPE_STORAGE", int(BagType::ITEM_BAG_TYPE_STORAGE))
        .Constant("ITEM_BAG_TYPE_RIDE", int(BagType::ITEM_BAG_TYPE_RIDE))
        .Constant("ITEM_BAG_TYPE_ROLEITEM", int(BagType::ITEM_BAG_TYPE_ROLEITEM))
        .Constant("ITEM_BAG_TYPE_LINGSHOU", int(BagType::ITEM_BAG_TYPE_LINGSHOU))
        .Constant("ITEM_BAG_TYPE_LSHORSE", int(BagType::ITEM_BAG_TYPE_LSHORSE))
        .Constant("ITEM_BAG_TYPE_GEM", int(BagType::ITEM_BAG_TYPE_GEM))
        .Constant("TIEM_BAG_TYPE_MAGICKEY", int(BagType::TIEM_BAG_TYPE_MAGICKEY))
        .Constant("ITEM_BAG_TYPE_PIFENG", int(BagType::ITEM_BAG_TYPE_PIFENG))
        .Constant("ITEM_BAG_TYPE_LUCKY", int(BagType::ITEM_BAG_TYPE_LUCKY))
        .Constant("ITEM_BAG_TYPE_RIDEWAR", int(BagType::ITEM_BAG_TYPE_RIDEWAR))
        .Constant("ITEM_BAG_TYPE_BAOJIA", int(BagType::ITEM_BAG_TYPE_BAOJIA))
        .Constant("ITEM_BAG_TYPE_TIANGANG", int(BagType::ITEM_BAG_TYPE_TIANGANG))
        .Constant("ITEM_BAG_TYPE_ZHANNU", int(BagType::ITEM_BAG_TYPE_ZHANNU))
        .Constant("ITEM_BAG_TYPE_MINGLUN", int(BagType::ITEM_BAG_TYPE_MINGLUN))
        .Constant("ITEM_BAG_TYPE_HUNQI", int(BagType::ITEM_BAG_TYPE_HUNQI))
        .Constant("ITEM_BAG_TYPE_SHENGQI", int(BagType::ITEM_BAG_TYPE_SHENGQI))
        .Constant("ITEM_BAG_TYPE_STORAGE_2", int(BagType::ITEM_BAG_TYPE_STORAGE_2))
        .Constant("ITEM_BAG_TYPE_STORAGE_3", int(BagType::ITEM_BAG_TYPE_STORAGE_3))
        .Constant("ITEM_BAG_TYPE_STORAGE_4", int(BagType::ITEM_BAG_TYPE_STORAGE_4))
        .Constant("ITEM_BAG_TYPE_QILINBI", int(BagType::ITEM_BAG_TYPE_QILINBI))
        .Constant("ITEM_BAG_TYPE_JIANYU", int(BagType::ITEM_BAG_TYPE_JIANYU))
        .Constant("ITEM_BAG_TYPE_HERO", int(BagType::ITEM_BAG_TYPE_HERO))
        .Constant("ITEM_BAG_TYPE_SEHNQIFIGHT", int(BagType::ITEM_BAG_TYPE_SEHNQIFIGHT))
        .Constant("ITEM_BAG_TYPE_NUM", int(BagType::ITEM_BAG_TYPE_NUM));
    auto equipDataMgr = registry.Begin<EquipDataMgr>("EquipDataMgr");
    MEMBERS(equipDataMgr, StaticProperty, Instance);
    MEMBERS(equipDataMgr, Method, GetFashionStar);
    registry.Begin<TranformMgr>("TranformMgr").Base<engine::Component>().Method("PreLoad", &TranformMgr::PreLoad);
    auto place = registry.Begin<EquipPosInfo>("EquipPosInfo").Constructor<>();
    MEMBERS(place, Field, level, exp, starLevel, vip1, vip2, vip3, madness, red, group, bless, lordLv, lordName);
    registry.Begin<BagData>("BagData");
    registry.Begin<ChatData>("ChatData");
    registry.Begin<FashionData>("FashionData");
    registry.Begin<FriendData>("FriendData");
    registry.Begin<FunctionData>("FunctionData");
    registry.Begin<GuildData>("GuildData");
    registry.Begin<MagicKeyDataMgr>("MagicKeyDataMgr");
    registry.Begin<MailDataMgr>("MailDataMgr");
    registry.Begin<NeiGonginDataMgr>("NeiGonginDataMgr");
    registry.Begin<RideData>("RideData");
    registry.Begin<StoneData>("StoneData");
    registry.Begin<TeamData>("TeamData");
    registry.Begin<PerfusionMgr>("PerfusionMgr").StaticProperty("Instance", &PerfusionMgr::Instance);
    registry.Begin<ShenBingMgr>("ShenBingMgr").StaticProperty("Instance", &ShenBingMgr::Instance);
    registry.Begin<ShieldMgr>("ShieldMgr").StaticProperty("Instance", &ShieldMgr::Instance);
    registry.Begin<TitleMgr>("TitleMgr").StaticProperty("Instance", &TitleMgr::Instance);
    registry.Begin<TreasureMgr>("TreasureMgr").StaticProperty("Instance", &TreasureMgr::Instance);
}
