-- A booth: opens the panel whose name its object has, such as "UIShowroom", when the player comes near. Closes it when the
-- player leaves.
local near = 3

local wasNear = false
function OnTick()
    local player, panels = CoreEntry.gActorMgr.MainPlayer, MainPanelMgr.Instance
    local isNear = player ~= nil and Vector3.Distance(player:GetPosition(), self.node.position) < near
    if isNear == wasNear then return end
    wasNear = isNear
    if isNear then panels:ShowDialog(self.object.name) else panels:Close(self.object.name) end
end
