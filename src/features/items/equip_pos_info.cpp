#include "features/items/equip_pos_info.h"

#include "messages/equipment.h"

void EquipPosInfo::UpdateEquipInfo(const MsgData_sOtherEquipPosItem& item) {
    level = item.level;
    exp = item.exp;
    starLevel = item.starLevel;
    vip1 = item.vip1;
    vip2 = item.vip2;
    vip3 = item.vip3;
    madness = item.madness;
    lordLv = item.lordLv;
    bless = item.bless;
}
