-- Announcements over all panels: Common.ShowNotice "The server closes in 5 minutes". Each one stays for three seconds, or
-- for less while others wait.
local Notices = {waiting = {}, shown = 0}  -- the first of `waiting` has been on the screen for `shown` seconds

function Common.ShowNotice(text)
    text = Common.PlainText(text)
    print(text)
    table.insert(Notices.waiting, text)
end

-- Opens the panel in each frame, because other panels and loads close it.
function Notices:Update()
    local waiting, panels = self.waiting, MainPanelMgr.Instance
    if not waiting[1] then return end
    if panels:IsShow "UISkillOpenTips" then  -- it has the same place
        if panels:IsShow "UINotice" then panels:Close "UINotice" end
        return
    end
    self.shown = self.shown + math.min(Clock.unscaledDelta, 0.1)  -- a load has long frames
    if self.shown > math.max(3 / #waiting, 1) then
        table.remove(waiting, 1)
        self.shown = 0
        if not waiting[1] then return panels:Close "UINotice" end
    end
    local panel = panels:IsShow "UINotice" and panels:GetDialog "UINotice" or panels:ShowDialog "UINotice"
    if not panel then return end
    Common.ShowOnStrip(panel:GetEnvTable().logic.ui, waiting[1])
end

return Notices
