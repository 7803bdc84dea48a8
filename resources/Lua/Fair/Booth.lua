-- A booth: opens a panel when the player comes near, and closes it when the player leaves. The name of the booth's object is
-- the panel's, such as "UIShowroom".
local near = 3

local wasNear = false
function OnTick()
    local player, panels = CoreEntry.gActorMgr.MainPlayer, MainPanelMgr.Instance
    -- While a map loads, no panel is current, and a dialog that opens is closed again.
    local isNear = player ~= nil and panels:getCurPanelObj() ~= nil and
        Vector3.Distance(player:GetPosition(), self.node.position) < near
    if isNear == wasNear then return end
    wasNear = isNear
    if isNear then panels:ShowDialog(self.object.name) else panels:Close(self.object.name) end
end
