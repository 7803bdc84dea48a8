-- Remembers the title over the own player's head (t_title). Native code reads it here each time it sets up the
-- player's health bar.
local HeroTitle = {IDWear = 0}
local puts, takes = 8, 9  -- the types of S_PLAYER_SHOW_CHANGED that put a title on and take it off

function HeroTitle:RegisterNetMsg()
    if self.listens then return end
    self.listens = true
    CoreEntry.gEventMgr:AddListener(GameEvent.GE_SC_PLAYER_SHOW_CHANGED, function(_, event)
        local change = event.msgParameter
        if change.RoleID ~= PlayerData.Instance.RoleID then return end
        if change.Type == puts then self.IDWear = change.Value end
        if change.Type == takes then self.IDWear = 0 end
    end, false)
end

function HeroTitle:Reset() self.IDWear = 0 end

return HeroTitle
