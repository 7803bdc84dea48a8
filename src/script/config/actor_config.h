#pragma once
#include "script/config/row_getter.h"

// Rows of monsters, NPCs, professions, robots and statues.
class VRN_ObjectDataConfig {
    RowGetter m_CacheWorlBossFunc{"ConfigData.ActivityConfig.GetWorldBossCfg"};
    int m_CacheRobotCount = -1;

public:
    RowGetter GetMonsterConfig{"ConfigData.DungeonConfig.GetMonsterCfg"};
    RowGetter GetNPCConfig{"ConfigData.NpcConfig.GetNPCCfg"};
    RowGetter GetChangeConfig{"ConfigData.AngelConfig.GetChangeCfg"};  // transformations
    RowGetter GetPlayerInfoConfig{"ConfigData.RoleConfig.GetPlayerInfoCfg"};
    RowGetter GetLevelUpConfig{"ConfigData.PlayerInfoConfig.GetLevelUpInfoCfg"};
    RowGetter GetDianFengConfig{"ConfigData.PlayerInfoConfig.GetDianFengInfoCfg"};  // realm levels
    RowGetter GetRobotConfig{"ConfigData.PlayerInfoConfig.GetRobotCfg"};
    RowGetter GetStatusConfig{"ConfigData.PlayerInfoConfig.GetStatusInfoCfg"};  // statues

    std::string GetWorldBossName(int id);
    int GetRobotCount();  // keeps the result of the first call
};

// Heroes, the companions that follow a player.
class VRN_HeroDataConfig {
    int m_CacheHeroTalkCount = -1;

public:
    RowGetter GetHeroConfig{"ConfigData.HeroConfig.GetHeroCfg"};
    RowGetter GetHeroEffectConfig{"ConfigData.HeroConfig.GetHeroEffectCfg"};
    RowGetter GetHeroTalkConfig{"ConfigData.HeroConfig.GetHeroTalkCfg"};
    int GetHeroTalkCount();  // keeps the result of the first call
};

// Rows of maps and the objects on them.
class VRN_MapDataConfig {
public:
    RowGetter GetMapConfig{"ConfigData.LoginConfig.GetMapCfg"};
    RowGetter GetCollectionConfig{"ConfigData.TaskConfig.GetCollectCfg"};
    RowGetter GetPortalConfig{"ConfigData.CommonConfig.GetPortalCfg"};
    RowGetter GetTrapConfig{"ConfigData.TaskConfig.GetTrapCfg"};
    RowGetter GetPositionConfig{"ConfigData.MapConfig.GetPositionCfg"};
    RowGetter GetDoorConfig{"ConfigData.MapConfig.GetDoorCfg"};
    std::string GetMapName(int id) { return GetMapConfig(id).GetOr<std::string>("name"); }
};
