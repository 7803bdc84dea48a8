-- A plate on the ground. When the player steps on it, it announces a condition. Doors that wait for this condition then open
-- (trigger_param in t_door).
local condition, radius = "plate", 1

local wasOn = false
function OnTick()
    local player = CoreEntry.gActorMgr.MainPlayer
    local isOn = player ~= nil and Vector3.Distance(player:GetPosition(), self.node.position) < radius
    if isOn and not wasOn then
        local event = EventParameter.Get()
        event.stringParameter = condition
        CoreEntry.gEventMgr:TriggerEvent(GameEvent.GE_DOOR_CONDITION, event)
    end
    wasOn = isOn
end
