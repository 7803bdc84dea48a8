-- The notice while the player is dead, with a button to revive.
local UIRevive = {}

function UIRevive:OnShow() self.ui.Note.text = ModelManager.PlayerModel.slain end

UIRevive.clicks = {GetUp = function() ModelManager.PlayerModel.PlayerRevive() end}

return UIRevive
