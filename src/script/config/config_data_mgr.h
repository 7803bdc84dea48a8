#pragma once
#include <memory>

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
    std::unique_ptr<VRN_AudioDataConfig> m_Audio;
    std::unique_ptr<VRN_RoleDataConfig> m_Role;
    std::unique_ptr<SkillDataConfig> m_Skill;
    std::unique_ptr<VRN_ItemDataConfig> m_BagItem;
    std::unique_ptr<VRN_ShopDataConfig> m_Shop;
    std::unique_ptr<VRN_ConstsDataConfig> m_Consts;
    std::unique_ptr<VRN_CommonDataConfig> m_Common;
    std::unique_ptr<VRN_GuildDataConfig> m_Guild;
    std::unique_ptr<VRN_ObjectDataConfig> m_Actor;
    std::unique_ptr<VRN_RideDataConfig> m_Ride;
    std::unique_ptr<VRN_MapDataConfig> m_Map;
    std::unique_ptr<VRN_TaskDataConfig> m_Task;
    std::unique_ptr<VRN_HeroDataConfig> m_HeroConfig;

    template <class T>
    static T& Made(std::unique_ptr<T>& facade) {
        if (!facade) facade = std::make_unique<T>();
        return *facade;
    }

public:
    VRN_AudioDataConfig& Audio() { return Made(m_Audio); }
    VRN_RoleDataConfig& Role() { return Made(m_Role); }
    SkillDataConfig& Skill() { return Made(m_Skill); }
    VRN_ItemDataConfig& BagItem() { return Made(m_BagItem); }
    VRN_ShopDataConfig& Shop() { return Made(m_Shop); }
    VRN_ConstsDataConfig& Consts() { return Made(m_Consts); }
    VRN_CommonDataConfig& Common() { return Made(m_Common); }
    VRN_GuildDataConfig& Guild() { return Made(m_Guild); }
    VRN_ObjectDataConfig& Actor() { return Made(m_Actor); }
    VRN_RideDataConfig& Ride() { return Made(m_Ride); }
    VRN_MapDataConfig& Map() { return Made(m_Map); }
    VRN_TaskDataConfig& Task() { return Made(m_Task); }
    VRN_HeroDataConfig& HeroConfig() { return Made(m_HeroConfig); }
};
