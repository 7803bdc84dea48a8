-- Tells of a new place for a skill, the first one being 0.
local UISkillOpenTips = {}

function UISkillOpenTips:ShowInfo(slot)
    self.ui.Note.text = "A new skill: place " .. slot + 1
end

return UISkillOpenTips
