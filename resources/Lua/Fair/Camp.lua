-- Announces areas that belong to somebody. To change an area's owner later, fire GE_CAMP_UPDATE with its number and the new
-- CampType; GE_CAMP_LEAVE removes it.
local CampType = {ME = 1, FRIEND = 2, ENEMY = 3, NEUTRAL = 4}
local areas = {  -- number, owner, size in metres, distance from this object along x
    {1, CampType.ME, 6, -4},
    {2, CampType.ENEMY, 6, 4},
}

function OnBegin()
    local place = self.node.position
    for _, area in pairs(areas) do
        local event = EventParameter.Get()
        event.longParameter, event.intParameter, event.floatParameter = table.unpack(area)
        event.intParameter1, event.intParameter2 = (place.x + area[4]) * 1000, place.z * 1000  -- in millimetres
        CoreEntry.gEventMgr:TriggerEvent(GameEvent.GE_CAMP_ENER, event)
    end
end

function OnRemove()
    for _, area in pairs(areas) do
        local event = EventParameter.Get()
        event.longParameter = area[1]
        CoreEntry.gEventMgr:TriggerEvent(GameEvent.GE_CAMP_LEAVE, event)
    end
end
