-- Plays the timeline of this object when the player comes near.
local near = 2

local wasNear = false
function OnTick()
    local player = CoreEntry.gActorMgr.MainPlayer
    local isNear = player ~= nil and Vector3.Distance(player:GetPosition(), self.node.position) < near
    if isNear and not wasNear then self:Get(Timeline):Play() end
    wasNear = isNear
end
