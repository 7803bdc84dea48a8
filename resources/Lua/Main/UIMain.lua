-- What lies over the map while the player is on it.
local UIMain = {}

function UIMain:OnShow()
    self.ui.Level.text = tostring(PlayerData.Instance.BaseAttr.Level)
end

UIMain.events = {[GameEvent.GE_PLAYER_LV] = UIMain.OnShow}
UIMain.clicks = {Role = function() MainPanelMgr.Instance:Open "UIRole" end}

return UIMain
