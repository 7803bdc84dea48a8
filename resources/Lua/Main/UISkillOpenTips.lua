-- Names the skill whose button the player can use from now on. `slot` counts the buttons from 0, apart from the plain attack.
local UISkillOpenTips = {}

function UISkillOpenTips:ShowInfo(slot)
    local own = PlayerData.Instance
    for _, group in ipairs(ConfigData.Table "t_playerinfo"[own.BaseAttr.Prof].groups) do
        local skill = ConfigData.Table "t_skill"[own.SkillData:GetSkill(group)]
        if skill and ConfigData.Table "t_skillgroup"[group].bindSkillButtonID == slot + 2 then
            Common.ShowOnStrip(self.ui, "New skill: " .. skill.name .. ". " .. skill.text)
        end
    end
end

return UISkillOpenTips
