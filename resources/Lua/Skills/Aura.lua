-- Keeps an effect around the local player, whose body changes during the effect.
function OnTick()
    local player = CoreEntry.gActorMgr.MainPlayer
    if player then self.node.position = player:GetPosition() end
end
