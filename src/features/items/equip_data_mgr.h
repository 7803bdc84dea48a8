#pragma once
#include <map>

#include "engine/objects/ref.h"
#include "engine/services/log.h"
#include "engine/services/text.h"
#include "features/items/equip_pos_info.h"
#include "script/config/row_getter.h"

// The player's equipment.
class EquipDataMgr : public engine::Object {
    RowGetter m_CacheStarUpFunc{"ConfigData.EquipConfig.GetEquipstarupCfg"};

public:
    static EquipDataMgr* Instance();  // the one of PlayerData

    int selectstar = 0;                                              // the star level that the clothes show
    std::map<int, std::shared_ptr<EquipPosInfo>> mEquipPosInfoData;  // by place
    EquipPosInfo* GetEquipPosInfo(int pos) const {                   // null when there is none
        const auto found = mEquipPosInfoData.find(pos);
        return found == mEquipPosInfoData.end() ? nullptr : found->second.get();
    }
    // How brightly a fashion shines for the stars of the equipment; 0 when it doesn't.
    int GetFashionStar(int equipstarid) { return m_CacheStarUpFunc(equipstarid).GetOr<int>("fashions_effectlv"); }
    // The clothes that show the stars of the equipment; 0 when there are none.
    int GetEquipStarModelID(int job, int star) {
        return m_CacheStarUpFunc(star).GetOr<int>(engine::Format("model{0}", job));
    }

    void ResisterMsg() { NOT_BUILT(); }
};
