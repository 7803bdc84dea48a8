-- The player's own figures.
local UIRole = {}

function UIRole:OnShow()
    local own, ui = PlayerData.Instance.BaseAttr, self.ui
    ui.Name.text = own.Name
    ui.Level.text = "Level " .. own.Level
    ui.Power.text = Common.PowerToText(own.Power)
end

UIRole.events = {
    [GameEvent.GE_PLAYER_LV] = UIRole.OnShow,  -- heard while it is shown
}

return UIRole
