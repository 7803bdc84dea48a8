-- Announces areas that belong to somebody. To change an area's owner later, fire GE_CAMP_UPDATE with its number and the new
-- CampType; GE_CAMP_LEAVE removes it.
local CampType = {ME = 1, FRIEND = 2, ENEMY = 3, NEUTRAL = 4}
local areas = {  -- number, owner, distance from this object along x, size in metres
    {1, CampType.ME, -4, 6},
    {2, CampType.ENEMY, 4, 6},
}

local function Tell(event, number, fill)
    local carried = EventParameter.Get()
    carried.longParameter = number
    if fill then fill(carried) end
    CoreEntry.gEventMgr:TriggerEvent(event, carried)
end

function OnBegin()
    local place = self.node.position
    for _, area in pairs(areas) do
        local number, owner, x, size = table.unpack(area)
        Tell(GameEvent.GE_CAMP_ENER, number, function(event)
            event.intParameter, event.floatParameter = owner, size
            event.intParameter1, event.intParameter2 = (place.x + x) * 1000, place.z * 1000  -- in millimetres
        end)
    end
end

function OnRemove()
    for _, area in pairs(areas) do Tell(GameEvent.GE_CAMP_LEAVE, area[1]) end
end
