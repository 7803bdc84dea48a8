/*
 * Answers questions about items, wings, fashions and mounts from the Lua configuration tables.
 * Most lookups try one table or column first and fall back to a more general one. Bag sizes and
 * the mounting distance are kept after reading, while rows are fetched through the row getters.
 */
#include "script/config/item_config.h"

#include "actor/player_data.h"
#include "engine/services/text.h"
#include "features/items/equip_data_mgr.h"
#include "features/items/numbers.h"
#include "script/config/config_data_mgr.h"

VRN_ItemDataConfig::VRN_ItemDataConfig() {
    // The sizes are read once, so `ConfigData.ItemConfig` must be loaded before this object is
    // created.
    const auto items = ScriptGlobals().GetPath<LuaTable>("ConfigData.ItemConfig");
    m_BagInitSize = items.Get<int>("BagInitSize");
    m_DepotInitSize = items.Get<int>("StorageInitSize");
}

LuaTable VRN_ItemDataConfig::GetItemConfig(int id) {
    // Items and equipment have separate tables. An id that is in both gives the item.
    LuaTable item = m_CacheItemFunc(id);
    return item ? item : GetEquipConfig(id);
}

const char* VRN_ItemDataConfig::GetQualityColor(int quality) const {
    static constexpr const char* m_QualityColor[] = {"ffffff", "34ceef", "b57fff", "e8c01f", "ff0000"};
    // A quality outside 0 to 4 gets the first color instead of reading past the array.
    return m_QualityColor[quality >= 0 && quality < int(std::size(m_QualityColor)) ? quality : 0];
}

int VRN_ItemDataConfig::GetOpenNeedTime(int bag, int pos) {
    // Row 1 of the table is for the first slot beyond the initial size.
    auto seconds = [pos](RowGetter& costs, int initSize) {
        // With an initial size of 40, position 40 gives row 1 and position 42 gives row 3, so
        // positions count from 0. An `autoTime` of 5 becomes 300 seconds. The 64-bit subtraction
        // can't overflow for extreme positions.
        return costs(int(std::int64_t(pos) - initSize + 1)).GetOr<int>("autoTime") * 60;
    };
    switch (bag) {
        case BagType::ITEM_BAG_TYPE_COMMON:
            return seconds(m_CacheBagCostFunc, m_BagInitSize);
        case BagType::ITEM_BAG_TYPE_STORAGE:
        case BagType::ITEM_BAG_TYPE_STORAGE_2:
        case BagType::ITEM_BAG_TYPE_STORAGE_3:
        case BagType::ITEM_BAG_TYPE_STORAGE_4:
            return seconds(m_CacheDepotCostFunc, m_DepotInitSize);
        default:
            return 0;
    }
}

int VRN_ItemDataConfig::GetWingModelID(int id) {
    LuaTable wing = m_CacheWingSkinFunc(id);
    // Ids without a skin row are looked up in the wing table, where the row number is 1000 higher:
    // id 5 reads row 1005.
    if (!wing) wing = m_CacheWingFunc(int(std::int64_t(id) + 1000));
    return wing.GetOr<int>("modelID");
}

// Tries the strongest glow first. For job 2 and glow level 3 it reads `vmesh2_light3`,
// `vmesh2_light2` and `vmesh2_light1`, and ends with the plain `vmesh2`.
int VRN_ItemDataConfig::GetFashionModelID(int id, int job, int equipStarMin) {
    LuaTable fashion = m_CacheFashionFunc(id);
    if (!fashion) return 0;
    // Not every fashion has a model for each light.
    for (int light = EquipDataMgr::Instance()->GetFashionStar(equipStarMin); light > 0; --light)
        if (const int model = fashion.GetOr<int>(engine::Format("vmesh{0}_light{1}", job, light))) return model;
    return fashion.GetOr<int>(engine::Format("vmesh{0}", job));
}

LuaTable VRN_RideDataConfig::MountOrSkin(int id) {
    LuaTable mount = GetRideConfig(id);
    // Mounts and skins share the callers' id parameter; a mount wins when both tables have the id.
    return mount ? mount : GetRideSkinConfig(id);
}

std::string VRN_RideDataConfig::GetRideSkin(int id, bool bShowUI) {
    LuaTable ride = MountOrSkin(id);
    if (!ride) return "";
    // The models of all professions have the same skeleton. Take it from the third profession's model.
    const int model = ride.GetOr<int>(bShowUI ? "modelui3" : "model3");
    return ConfigDataMgr::Instance()->Common().GetModelConfig(model).GetOr<std::string>(bShowUI ? "sklui" : "skl");
}

int VRN_RideDataConfig::GetModelID(int id) {
    return MountOrSkin(id).GetOr<int>(engine::Format("model{0}", PlayerData::Instance()->BaseAttr.Prof()));
}

float VRN_RideDataConfig::AutoMountDistance() {
    // A negative value means not read yet. Later calls use the stored distance.
    if (m_AutoMountDistance < 0)
        m_AutoMountDistance = float(ScriptGlobals()
                                        .GetPath<LuaTable>("ConfigData.ConstsConfig.NameToValue.mountDistance")
                                        .Get<int>("val1"));
    return m_AutoMountDistance;
}
