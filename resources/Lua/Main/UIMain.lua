-- What lies over the map while the player is on it.
local UIMain = {}

function UIMain:ShowLevel()
    self.ui.Level.text = tostring(PlayerData.Instance.BaseAttr.Level)
end

function UIMain:OnShow()
    self:ShowLevel()
    MainPanelMgr.Instance:Open "UIGamePad"
    CoreEntry.gEventMgr:TriggerEvent(GameEvent.GE_JOYSTICK_STATE, EventParameter.Get())
end

UIMain.events = {[GameEvent.GE_PLAYER_LV] = UIMain.ShowLevel}
UIMain.clicks = {Role = function() MainPanelMgr.Instance:Open "UIRole" end}

return UIMain
