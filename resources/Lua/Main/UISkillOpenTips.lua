-- Names the skill whose button the player can use from now on. `slot` counts the buttons from 0, apart from the plain attack.
local UISkillOpenTips = {}

function UISkillOpenTips:ShowInfo(slot)
    local profession = ConfigData.Table "t_playerinfo"[PlayerData.Instance.BaseAttr.Prof]
    for _, group in ipairs(profession.groups) do
        for _, skill in pairs(ConfigData.Table "t_skill") do
            if skill.group_id == group and ConfigData.Table "t_skillgroup"[group].bindSkillButtonID == slot + 2 then
                Common.ShowOnStrip(self.ui, "New skill: " .. skill.name .. ". " .. skill.text)
            end
        end
    end
end

return UISkillOpenTips
