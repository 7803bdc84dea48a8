#include "engine/objects/class.h"
#include "features/items/bag_data.h"
#include "features/items/equip_data_mgr.h"
#include "features/items/equip_pos_info.h"
#include "features/items/fashion_data.h"
#include "features/items/numbers.h"
#include "features/items/stone_data.h"

void RegisterItems(engine::Registry& registry) {
#define NUMBERS "features/items/numbers.def"
#include "core/describe_numbers.inc"
    auto equipDataMgr = registry.Begin<EquipDataMgr>("EquipDataMgr");
    MEMBERS(equipDataMgr, StaticProperty, Instance);
    MEMBERS(equipDataMgr, Method, GetFashionStar);
    auto place = registry.Begin<EquipPosInfo>("EquipPosInfo").Constructor<>();
    MEMBERS(place, Field, level, exp, starLevel, vip1, vip2, vip3, madness, red, group, bless, lordLv, lordName);
    registry.Begin<BagData>("BagData");
    registry.Begin<FashionData>("FashionData");
    registry.Begin<StoneData>("StoneData");
}
