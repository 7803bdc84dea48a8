#pragma once
#include <array>
#include <string>

#include "engine/objects/shared.h"

struct MsgData_sOtherEquipPosItem;

// How far one place of the equipment is trained.
struct EquipPosInfo : engine::Shared {
    int level = 0, exp = 0, starLevel = 0;
    int vip1 = 0, vip2 = 0, vip3 = 0;
    int madness = 0;
    int red = 0, group = 0, bless = 0;
    std::array<int, 2> lordLv{};
    std::array<std::string, 2> lordName;

    void UpdateEquipInfo(const MsgData_sOtherEquipPosItem& item);
};
