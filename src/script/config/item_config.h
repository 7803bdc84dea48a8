#pragma once
#include "script/config/row_getter.h"

// Items, equipment and what a character wears; bag and storage slots (features/items/item_config.cpp).
class VRN_ItemDataConfig {
    EagerRowGetter m_CacheBagCostFunc{"ConfigData.ItemConfig.GetPacketCostCfg"};
    EagerRowGetter m_CacheDepotCostFunc{"ConfigData.ItemConfig.GetStorageCostCfg"};
    EagerRowGetter m_CacheItemFunc{"ConfigData.ItemConfig.GetItemCfg"};
    EagerRowGetter m_CacheWingFunc{"ConfigData.RoleConfig.GetNewWingCfg"};
    EagerRowGetter m_CacheWingSkinFunc{"ConfigData.RoleConfig.GetNewWingSkinCfg"};
    EagerRowGetter m_CacheFashionFunc{"ConfigData.RoleConfig.GetFashionsCfg"};
    RowGetter m_CacheFootPrintFunc{"ConfigData.FootConfig.GetfootprintCfg"};
    int m_BagInitSize;
    int m_DepotInitSize;

public:
    VRN_ItemDataConfig();  // the scripts must define the initial sizes of bag and storage

    LuaTable GetItemConfig(int id);  // of an item or a piece of equipment
    EagerRowGetter GetEquipConfig{"ConfigData.RoleConfig.GetEquipCfg"};
    RowGetter GetEquipGroupConfig{"ConfigData.EquipConfig.GetEquipGroupCfg"};
    RowGetter GetShenBingConfig{"ConfigData.RoleConfig.GetShenBingCfg"};  // divine weapons
    RowGetter GetShenBingSkinConfig{"ConfigData.RoleConfig.GetShenBingSkinCfg"};
    RowGetter GetShieldConfig{"ConfigData.ShieldConfig.GetShieldCfg"};

    std::string GetItemName(int id) { return GetItemConfig(id).GetOr<std::string>("name"); }
    const char* GetQualityColor(int quality) const;  // "rrggbb"
    // Seconds until a locked slot opens by itself; 0 for bags whose slots don't.
    int GetOpenNeedTime(int bag, int pos);

    // Model ids, 0 when there is none.
    int GetWingIdFromItem(int itemId) { return m_CacheItemFunc(itemId).GetOr<int>("link_param"); }
    int GetWingModelID(int id);
    int GetFootPrintModelID(int id) { return m_CacheFootPrintFunc(id).GetOr<int>("modelID"); }
    int GetFashionModelID(int id, int job, int equipStarMin);
};

// Mounts and their skins: a skin's number works wherever a mount's does.
class VRN_RideDataConfig {
    float m_AutoMountDistance = -1;

public:
    RowGetter GetRideConfig{"ConfigData.HorseConfig.GetHorseCfg"};
    RowGetter GetRideSkinConfig{"ConfigData.HorseConfig.GetHorseSkinCfg"};

    std::string GetRideName(int id) { return MountOrSkin(id).GetOr<std::string>("name"); }
    int GetRideSound(int id) { return MountOrSkin(id).GetOr<int>("sound"); }
    std::string GetRideSkin(int id, bool bShowUI);  // path of the model's template
    int GetModelID(int id);                         // for the local player's profession
    // How far a way must be for the player to mount by himself. The scripts must define it.
    float AutoMountDistance();

private:
    LuaTable MountOrSkin(int id);
};

// Display models.
class VRN_RoleDataConfig {
public:
    EagerRowGetter GetModelConfig{"ConfigData.RoleConfig.GetModel"};
};

class VRN_ShopDataConfig {
    ScriptFn<int(int)> m_CacheItemShopFunc{"ConfigData.ItemConfig.GetShopIdByItem"};

public:
    int GetShopIDFromItem(int id) { return m_CacheItemShopFunc.Or(0, id); }  // 0 when no shop sells it
};
