-- Learns the passive skills that the player's level allows, one at a time.
local pause = 3  -- seconds
local due = 0

return function(now)
    if now < due then return false end
    due = now + pause
    local player = PlayerData.Instance
    for id, skill in pairs(ConfigData.Table "t_passiveskill") do
        if player.BaseAttr.Level >= skill.level and player.SkillData:GetSkill(skill.group_id) == 0 then
            player.SkillData:SendLearnRequest(id)
            return true
        end
    end
end
