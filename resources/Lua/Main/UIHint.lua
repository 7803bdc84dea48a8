-- Shows a line of text over all panels, for three seconds.
local UIHint = {}
local moment = 3  -- seconds

function UIHint:Say(text)
    Common.ShowOnStrip(self.ui, text)
    self.latest = (self.latest or 0) + 1
    local said = self.latest
    self:After(moment, function()
        if said == self.latest then self:Close() end
    end)
end

return UIHint
