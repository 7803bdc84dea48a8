-- Tells players in peace mode, when another player attacks them, that they can fight back.
local Note = {}

function Note:OnShow() self:After(6, self.Close) end

return Note
