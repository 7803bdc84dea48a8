-- The configuration tables and the functions through which the client reads their rows.
ConfigData = {}

-- The tables that exist, each one a file in Config/ that returns its rows by key. They are loaded when first used.
ConfigData.TableNames = {
    "t_consts", "t_equip", "t_item", "t_map", "t_model", "t_monster", "t_npc", "t_skill",
}
local exists = {}
for _, name in ipairs(ConfigData.TableNames) do exists[name] = true end

local none = {}
function ConfigData.Table(name)
    return exists[name] and require("Lua/Config/" .. name) or none
end

-- For each group of functions: which table answers.
local getters = {
    ConstsConfig = {GetConsts = "t_consts"},
    ItemConfig = {GetItemCfg = "t_item"},
    MapConfig = {GetDoorCfg = "t_door", GetPositionCfg = "t_position"},
    LoginConfig = {GetMapCfg = "t_map", GetAudioDesc = "t_audio"},
    DungeonConfig = {GetMonsterCfg = "t_monster"},
    NpcConfig = {GetNPCCfg = "t_npc"},
    RoleConfig = {GetModel = "t_model", GetEquipCfg = "t_equip"},
    SkillConfig = {GetSkillTable = "t_skill"},
}
for group, functions in pairs(getters) do
    ConfigData[group] = {}
    for name, source in pairs(functions) do
        ConfigData[group][name] = function(id) return ConfigData.Table(source)[id] end
    end
end

ConfigData.CommonConfig = {
    GetCommonCfg = function(name, key) return ConfigData.Table(name)[key] end,
}

ConfigData.ItemConfig.BagInitSize = 60
ConfigData.ItemConfig.StorageInitSize = 40
ConfigData.MapConfig.DungeonType = {5, 6, 7}

-- Constants are also known by name.
ConfigData.ConstsConfig.NameToValue = {}
for _, row in pairs(ConfigData.Table("t_consts")) do
    if row.name then ConfigData.ConstsConfig.NameToValue[row.name] = row end
end
function ConfigData.ConstsConfig.GetNameConsts(name)
    return ConfigData.ConstsConfig.NameToValue[name]
end
