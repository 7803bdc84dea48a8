-- Lies over the map while the player lies there.
local UIRevive = {}

function UIRevive:OnShow() self.ui.Note.text = ModelManager.PlayerModel.slain end

UIRevive.clicks = {GetUp = function() ModelManager.PlayerModel.PlayerRevive() end}

return UIRevive
