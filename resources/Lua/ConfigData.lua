-- The configuration tables and the functions through which the client reads their rows.
ConfigData = {}

-- Reads the names of the tables.
local exists
local function ReadNames()
    exists = {}  -- before the list is read: a name without quotes in it must be nil, and not the table itself
    Forget "Lua/Config/tables"
    ConfigData.TableNames = Need "Lua/Config/tables"
    local listed, last = 0, 0
    for place, name in pairs(ConfigData.TableNames) do
        exists[name], listed, last = true, listed + 1, math.max(last, tonumber(place) or 0)
    end
    if listed < last then  -- only logged, because the other tables still work
        LogMgr.WriteLog("Lua/Config/tables: a name is nil. Are its quotes missing?", LogMgr.LOG_TYPE.ERROR_LOG)
    end
end
ReadNames()

-- Returns a table, which is loaded when first used. Without a table of this name the result is empty.
local none = {}
function ConfigData.Table(name)
    return exists[name] and Read("Lua/Config/" .. name) or none
end

-- Native code reads some tables as global variables, mostly those of dungeons and treasures.
setmetatable(_G, {__index = function(_, name) return exists[name] and ConfigData.Table(name) or nil end})

for group, functions in pairs(Read "Lua/Config/getters") do
    ConfigData[group] = {}
    for name, source in pairs(functions) do
        ConfigData[group][name] = function(id) return ConfigData.Table(source)[id] end
    end
end

function ConfigData.CommonConfig.GetCommonCfg(name, key)
    return ConfigData.Table(name)[key]
end

ConfigData.ItemConfig.BagInitSize = 60
ConfigData.ItemConfig.StorageInitSize = 40
ConfigData.MapConfig.DungeonType = {5, 6, 7, 31}  -- values of the column "type" in t_map

function ConfigData.ConstsConfig.GetNameConsts(name)
    return ConfigData.ConstsConfig.NameToValue[name]
end

-- Prepares values that are computed from the tables.
local function Derive()
    -- Native code looks up some constants by their name instead of their id.
    ConfigData.ConstsConfig.NameToValue = {}
    for _, row in pairs(ConfigData.Table "t_consts") do
        if row.name then ConfigData.ConstsConfig.NameToValue[row.name] = row end
    end
    Forget "Lua/Config/derived"
    Run "Lua/Config/derived"
end
Derive()

-- Called after an update: reads all tables and texts again.
function ConfigData.Reload()
    Forget "Lua/Config/documents"
    ReadNames()
    for _, name in pairs(ConfigData.TableNames) do Forget("Lua/Config/" .. name) end
    ForgetUnreadable()
    Derive()
end
