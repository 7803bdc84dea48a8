#pragma once
#include "engine/single.h"
#include "script/config/row_getter.h"

// The player's equipment.
class EquipDataMgr : public engine::Single<EquipDataMgr> {
    RowGetter m_CacheStarUpFunc{"ConfigData.EquipConfig.GetEquipstarupCfg"};

public:
    // How brightly a fashion shines for the stars of the equipment; 0 when it doesn't.
    int GetFashionStar(int equipstarid) { return m_CacheStarUpFunc(equipstarid).GetOr<int>("fashions_effectlv"); }
};
