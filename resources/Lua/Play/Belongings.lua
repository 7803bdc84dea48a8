-- What the player finds, wears and uses.
local Tell = require("Lua/Play/Diary").Tell
local events = {}

local function NameOf(id)
    return (ConfigData.Table "t_item"[id] or ConfigData.Table "t_equip"[id]).name:lower()
end

function events.GE_BAG_USE_ITEM(event)
    if event.intParameter == 0 then Tell("Drinks a " .. NameOf(event.intParameter1)) end
end

local function OnWorn(event)
    if event.intParameter == BagType.ITEM_BAG_TYPE_EQUIP then
        Tell("Puts on a " .. NameOf(tonumber(event.stringParameter)))
    end
end
events.GE_BAG_ITEM_ADD = OnWorn
events.GE_BAG_ITEM_UPDATE = OnWorn

return events
