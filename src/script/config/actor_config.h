#pragma once
#include "script/config/row_getter.h"

// What stands and moves in the world: monsters, NPCs, players of each profession, robots, statues.
class VRN_ObjectDataConfig {
    RowGetter m_CacheMonsterFunc{"ConfigData.DungeonConfig.GetMonsterCfg"};
    RowGetter m_CacheNPCFunc{"ConfigData.NpcConfig.GetNPCCfg"};
    RowGetter m_CacheChangeFunc{"ConfigData.AngelConfig.GetChangeCfg"};
    RowGetter m_CachePlayerInfoFunc{"ConfigData.RoleConfig.GetPlayerInfoCfg"};
    RowGetter m_CacheLevelUpFunc{"ConfigData.PlayerInfoConfig.GetLevelUpInfoCfg"};
    RowGetter m_CacheDianFengFunc{"ConfigData.PlayerInfoConfig.GetDianFengInfoCfg"};
    RowGetter m_CacheWorlBossFunc{"ConfigData.ActivityConfig.GetWorldBossCfg"};
    RowGetter m_CacheRobotFunc{"ConfigData.PlayerInfoConfig.GetRobotCfg"};
    RowGetter m_CacheStatusFunc{"ConfigData.PlayerInfoConfig.GetStatusInfoCfg"};
    int m_CacheRobotCount = -1;

public:
    LuaTable GetMonsterConfig(int id) { return m_CacheMonsterFunc(id); }
    LuaTable GetNPCConfig(int id) { return m_CacheNPCFunc(id); }
    LuaTable GetChangeConfig(int id) { return m_CacheChangeFunc(id); }  // transformations
    LuaTable GetPlayerInfoConfig(int job) { return m_CachePlayerInfoFunc(job); }
    LuaTable GetLevelUpConfig(int level) { return m_CacheLevelUpFunc(level); }
    LuaTable GetDianFengConfig(int level) { return m_CacheDianFengFunc(level); }  // realm levels
    LuaTable GetRobotConfig(int id) { return m_CacheRobotFunc(id); }
    LuaTable GetStatusConfig(int id) { return m_CacheStatusFunc(id); }  // statues

    std::string GetWorldBossName(int id);
    int GetRobotCount();  // asked once
};

// Heroes, the companions that follow a player.
class VRN_HeroDataConfig {
    RowGetter m_CacheHeroFunc{"ConfigData.HeroConfig.GetHeroCfg"};
    RowGetter m_CacheHeroEffectFunc{"ConfigData.HeroConfig.GetHeroEffectCfg"};
    RowGetter m_CacheHeroTalkFunc{"ConfigData.HeroConfig.GetHeroTalkCfg"};
    int m_CacheHeroTalkCount = -1;

public:
    LuaTable GetHeroConfig(int id) { return m_CacheHeroFunc(id); }
    LuaTable GetHeroEffectConfig(int id) { return m_CacheHeroEffectFunc(id); }
    LuaTable GetHeroTalkConfig(int id) { return m_CacheHeroTalkFunc(id); }
    int GetHeroTalkCount();  // asked once
};

// Maps and the objects on them.
class VRN_MapDataConfig {
    RowGetter m_CacheMapFunc{"ConfigData.LoginConfig.GetMapCfg"};
    RowGetter m_CacheCollectionFunc{"ConfigData.TaskConfig.GetCollectCfg"};
    RowGetter m_CachePortalFunc{"ConfigData.CommonConfig.GetPortalCfg"};
    RowGetter m_CacheTrapFunc{"ConfigData.TaskConfig.GetTrapCfg"};
    RowGetter m_CachePositionFunc{"ConfigData.MapConfig.GetPositionCfg"};
    RowGetter m_CacheDoorFunc{"ConfigData.MapConfig.GetDoorCfg"};

public:
    LuaTable GetMapConfig(int id) { return m_CacheMapFunc(id); }
    LuaTable GetCollectionConfig(int id) { return m_CacheCollectionFunc(id); }
    LuaTable GetPortalConfig(int id) { return m_CachePortalFunc(id); }
    LuaTable GetTrapConfig(int id) { return m_CacheTrapFunc(id); }
    LuaTable GetPositionConfig(int id) { return m_CachePositionFunc(id); }
    LuaTable GetDoorConfig(int id) { return m_CacheDoorFunc(id); }
    std::string GetMapName(int id) { return GetMapConfig(id).GetOr<std::string>("name"); }
};
