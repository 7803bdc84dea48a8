#pragma once
#include <memory>
#include <tuple>

#include "engine/objects/single.h"
#include "script/config/actor_config.h"
#include "script/config/common_config.h"
#include "script/config/item_config.h"
#include "script/config/skill_config.h"

// The game's constants, by number or by name.
class VRN_ConstsDataConfig {
    EagerRowGetter m_CacheConstsFunc{"ConfigData.ConstsConfig.GetConsts"};
    ScriptFn<LuaTable(std::string)> m_CacheNameConstsFunc{"ConfigData.ConstsConfig.GetNameConsts", Bind::AtOnce};

public:
    LuaTable GetLuaTable(int id) { return m_CacheConstsFunc(id); }
    LuaTable GetLuaTable(const std::string& name) { return m_CacheNameConstsFunc.Or(LuaTable(), name); }
    // Returns 0 or an empty text when the row or the field is missing:
    // GetValue<float>(420, "fval"), GetValue<int>("zhiyuanfb", "val1")
    template <class T, class Key>
    T GetValue(const Key& row, const char* valueName) {
        return GetLuaTable(row).template GetOr<T>(valueName);
    }
};

// Rows that describe sounds.
class VRN_AudioDataConfig {
public:
    EagerRowGetter GetAudioConfig{"ConfigData.LoginConfig.GetAudioDesc"};
};

// Returns rows of any table by the table's name.
class VRN_LuaDataConfig : public engine::Single<VRN_LuaDataConfig> {
    ScriptFn<LuaTable(std::string, int)> m_CacheRawFunc{"ConfigData.CommonConfig.GetCommonCfg"};

public:
    LuaTable GetRowData(const std::string& strRaw, int iLine) {
        return m_CacheRawFunc.Or(LuaTable(), strRaw, iLine);
    }
};

// Gives native code access to the scripts' configuration tables:
//   ConfigDataMgr::Instance()->Map().GetMapConfig(id).GetOr<int>("type")
// Each part is created on first use. Some parts look up their script functions only then.
class ConfigDataMgr : public engine::Single<ConfigDataMgr> {
    template <class... Parts>
    using Made = std::tuple<std::unique_ptr<Parts>...>;
    Made<VRN_AudioDataConfig, VRN_RoleDataConfig, SkillDataConfig, VRN_ItemDataConfig, VRN_ShopDataConfig,
         VRN_ConstsDataConfig, VRN_CommonDataConfig, VRN_GuildDataConfig, VRN_ObjectDataConfig, VRN_RideDataConfig,
         VRN_MapDataConfig, VRN_TaskDataConfig, VRN_HeroDataConfig>
        parts_;

    template <class T>
    T& Part() {
        auto& part = std::get<std::unique_ptr<T>>(parts_);
        if (!part) part = std::make_unique<T>();
        return *part;
    }

public:
    VRN_AudioDataConfig& Audio() { return Part<VRN_AudioDataConfig>(); }
    VRN_RoleDataConfig& Role() { return Part<VRN_RoleDataConfig>(); }
    SkillDataConfig& Skill() { return Part<SkillDataConfig>(); }
    VRN_ItemDataConfig& BagItem() { return Part<VRN_ItemDataConfig>(); }
    VRN_ShopDataConfig& Shop() { return Part<VRN_ShopDataConfig>(); }
    VRN_ConstsDataConfig& Consts() { return Part<VRN_ConstsDataConfig>(); }
    VRN_CommonDataConfig& Common() { return Part<VRN_CommonDataConfig>(); }
    VRN_GuildDataConfig& Guild() { return Part<VRN_GuildDataConfig>(); }
    VRN_ObjectDataConfig& Actor() { return Part<VRN_ObjectDataConfig>(); }
    VRN_RideDataConfig& Ride() { return Part<VRN_RideDataConfig>(); }
    VRN_MapDataConfig& Map() { return Part<VRN_MapDataConfig>(); }
    VRN_TaskDataConfig& Task() { return Part<VRN_TaskDataConfig>(); }
    VRN_HeroDataConfig& HeroConfig() { return Part<VRN_HeroDataConfig>(); }

    // Call it when the scripts have read the tables again: some parts keep rows and values of the old ones.
    void Forget() { parts_ = {}; }
};
