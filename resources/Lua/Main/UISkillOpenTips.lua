-- Names the skill whose button the player can use from now on. `slot` counts the buttons from 0, apart from the plain attack.
local UISkillOpenTips = {}

function UISkillOpenTips:ShowInfo(slot)
    for _, skill in pairs(ConfigData.Table "t_skill") do
        local group = ConfigData.Table "t_skillgroup"[skill.group_id]
        if group and group.bindSkillButtonID == slot + 2 then
            self.ui.Note.text = "New skill: " .. skill.name .. ". " .. skill.text
        end
    end
end

return UISkillOpenTips
