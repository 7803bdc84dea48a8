-- Plays the timeline of this object when the player stops near it. Players who run past aren't held up.
local near = 2

local last, wasNear = Vector3.zero, false
function OnTick()
    local player = CoreEntry.gActorMgr.MainPlayer
    if player == nil then return end
    local place = player:GetPosition()
    local stands = wasNear or Vector3.Distance(place, last) == 0
    local isNear = stands and Vector3.Distance(place, self.node.position) < near
    if isNear and not wasNear then self:Get(Timeline):Play() end
    last, wasNear = place, isNear
end
