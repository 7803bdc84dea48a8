#pragma once
#include "script/config/row_getter.h"

// Rows of items, equipment, wings and fashions, and the slots of bag and storage. The functions are in
// features/items/item_config.cpp.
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
    VRN_ItemDataConfig();  // throws when the scripts don't define the initial sizes of bag and storage

    LuaTable GetItemConfig(int id);  // takes the id of an item or a piece of equipment
    EagerRowGetter GetEquipConfig{"ConfigData.RoleConfig.GetEquipCfg"};
    RowGetter GetEquipGroupConfig{"ConfigData.EquipConfig.GetEquipGroupCfg"};
    RowGetter GetShenBingConfig{"ConfigData.RoleConfig.GetShenBingCfg"};  // magic weapons
    RowGetter GetShenBingSkinConfig{"ConfigData.RoleConfig.GetShenBingSkinCfg"};
    RowGetter GetShieldConfig{"ConfigData.ShieldConfig.GetShieldCfg"};

    std::string GetItemName(int id) { return GetItemConfig(id).GetOr<std::string>("name"); }
    const char* GetQualityColor(int quality) const;  // "rrggbb"
    // Returns the seconds until a locked slot opens by itself, or 0 if it doesn't.
    int GetOpenNeedTime(int bag, int pos);

    // Return the id of a wing or a model, or 0 when there is none.
    int GetWingIdFromItem(int itemId) { return m_CacheItemFunc(itemId).GetOr<int>("link_param"); }
    int GetWingModelID(int id);
    int GetFootPrintModelID(int id) { return m_CacheFootPrintFunc(id).GetOr<int>("modelID"); }
    int GetFashionModelID(int id, int job, int equipStarMin);
};

// Rows of mounts and their skins. Functions that take the id of a mount also take the id of a skin.
class VRN_RideDataConfig {
    float m_AutoMountDistance = -1;

public:
    RowGetter GetRideConfig{"ConfigData.HorseConfig.GetHorseCfg"};
    RowGetter GetRideSkinConfig{"ConfigData.HorseConfig.GetHorseSkinCfg"};

    std::string GetRideName(int id) { return MountOrSkin(id).GetOr<std::string>("name"); }
    int GetRideSound(int id) { return MountOrSkin(id).GetOr<int>("sound"); }
    std::string GetRideSkin(int id, bool bShowUI);  // returns the path of the model's template
    int GetModelID(int id);                         // returns the model for the local player's profession
    // The player mounts automatically when the target is at least this far away. Throws when the scripts don't
    // define it.
    float AutoMountDistance();

private:
    LuaTable MountOrSkin(int id);
};

// Rows of models.
class VRN_RoleDataConfig {
public:
    EagerRowGetter GetModelConfig{"ConfigData.RoleConfig.GetModel"};
};

class VRN_ShopDataConfig {
    ScriptFn<int(int)> m_CacheItemShopFunc{"ConfigData.ItemConfig.GetShopIdByItem"};

public:
    int GetShopIDFromItem(int id) { return m_CacheItemShopFunc.Or(0, id); }  // 0 when no shop sells it
};
