-- Shows the figures for choosing a role and for creating one. UI/Templates/Fair/UIRoleFigures explains them.
local Roles = {companion = 0}
local swordsman, sword, wing = 101, 4201, 4401  -- t_model
local sound, voice, profession = 900028, 900007, 1  -- t_audio; t_playerinfo

function Roles:OnShow()
    self.ui.View:Get(RoleDrag):SetModel(swordsman)  -- first, because this loads the scene of all figures
    self.ui.New:Get(RoleModelShow):SetModel("", swordsman, sword, wing, false, sound, voice, profession)
end

-- A number that the scene doesn't list shows the default object.
Roles.clicks = {Next = function(self)
    RoleAniCtrl.Instance:ShowAnimation(self.companion)
    self.companion = (self.companion + 1) % 3
end}

return Roles
