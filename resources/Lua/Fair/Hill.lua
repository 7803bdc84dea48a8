-- Switches the hill's VRN_CameraHeight on while the player is on a slope, and off again on level ground: there it wouldn't
-- follow the player.
local radius = 9

local wasOn = false
function OnTick()
    local player, hill = CoreEntry.gActorMgr.MainPlayer, self.node.position
    local place = player and player:GetPosition()
    local isOn = place ~= nil and place.y > hill.y + 0.01 and Vector3.Distance(place, hill) < radius
    if isOn == wasOn then return end
    wasOn = isOn
    local event = isOn and GameEvent.GE_CAMERA_EVENT_HEIGHT_ACTIVE or GameEvent.GE_CAMERA_EVENT_HEIGHT_DISABLE
    CoreEntry.gEventMgr:TriggerEvent(event, nil)
end
