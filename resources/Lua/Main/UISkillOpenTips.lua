-- Shows that a skill button has opened. `slot` counts from 0.
local UISkillOpenTips = {}

function UISkillOpenTips:ShowInfo(slot)
    self.ui.Note.text = "New skill in slot " .. slot + 1
end

return UISkillOpenTips
