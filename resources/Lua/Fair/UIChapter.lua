-- The banner of a new chapter. When the player closes it, the cutscene that has opened it goes on.
local Chapter = {}

function Chapter:InitData(id, scene)
    self.scene = scene
    self.ui.Title.text = "Chapter " .. id
    self.ui.Banner:ShowOpenAnimation()
end

Chapter.clicks = {Next = function(self) self.ui.Banner:ShowCloseAnimation() end}

function Chapter:OnHide()
    if self.scene then self.scene:SetJumpToTargetFrame() end
    self.scene = nil
end

return Chapter
