-- Announces areas that belong to somebody. To change an area's owner later, change it in `areas`, and fire GE_CAMP_UPDATE with
-- Number(i) and the new CampType. To remove an area, set areas[i] to nil, and fire GE_CAMP_LEAVE with Number(i).
local CampType = {ME = 1, FRIEND = 2, ENEMY = 3, NEUTRAL = 4}
local areas = {  -- owner, size in metres, distance from this object along x
    {CampType.ME, 6, -4},
    {CampType.ENEMY, 6, 4},
}

-- Returns the number of an area. The object's id is in it, so that several camps on one map have different numbers.
local function Number(i) return self.object:InstanceId() * 100 + i end

-- After a lost connection, the client removes all areas. This announces them again.
function OnTick()
    local place = self.node.position
    for i, area in pairs(areas) do
        if not CoreEntry.gEntityMgr:GetCampByServerID(Number(i)) then
            local event = EventParameter.Get()
            event.longParameter, event.intParameter, event.floatParameter = Number(i), area[1], area[2]
            event.intParameter1, event.intParameter2 = (place.x + area[3]) * 1000, place.z * 1000  -- in millimetres
            CoreEntry.gEventMgr:TriggerEvent(GameEvent.GE_CAMP_ENER, event)
        end
    end
end

function OnRemove()
    for i in pairs(areas) do
        local event = EventParameter.Get()
        event.longParameter = Number(i)
        CoreEntry.gEventMgr:TriggerEvent(GameEvent.GE_CAMP_LEAVE, event)
    end
end
