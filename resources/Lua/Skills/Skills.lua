-- The skills of the player's profession, and the passive skills, which the player learns here.
local Skills = {}

-- Returns the first level of a skill that the player doesn't have yet.
local function First(group)
    local first
    for _, row in pairs(ConfigData.Table "t_skill") do
        if row.group_id == group and (not first or row.needLvl < first.needLvl) then first = row end
    end
    return first
end

function Skills:Refresh()
    local own, level, entries = PlayerData.Instance.SkillData, PlayerData.Instance.BaseAttr.Level, {}
    local profession = ConfigData.Table "t_playerinfo"[PlayerData.Instance.BaseAttr.Prof]
    local function Add(row, from, learns)
        local has = own:GetSkillLv(row.id)
        entries[#entries + 1] = {row = row, from = from, level = has, learns = learns and has == 0 and level >= from}
    end
    local attack = ConfigData.Table "t_skill"[profession.attacks[1]]
    Add(attack, attack.needLvl)
    for _, group in ipairs(profession.groups) do
        local row = ConfigData.Table "t_skill"[own:GetSkill(group)] or First(group)
        Add(row, row.needLvl)
    end
    for _, row in pairs(ConfigData.Table "t_passiveskill") do Add(row, row.level, true) end
    table.sort(entries, function(a, b)
        if a.from == b.from then return a.row.id < b.row.id end
        return a.from < b.from
    end)
    self:List("Skills", entries, self.ShowSkill)
end
Skills.OnShow = Skills.Refresh

function Skills:ShowSkill(row, skill)
    local has = skill.level > 0
    row.Icon.sprite = AtlasManager.Instance:GetSprite(skill.row.icon)
    UiUtil.SetImageColor(row.Icon, 1, 1, 1, has and 1 or 0.4)
    row.Lock.object:SetActive(not has and not skill.learns)
    row.Name.text, row.Effect.text = skill.row.name, skill.row.text
    row.Level.text = has and "Level " .. skill.level or skill.learns and "" or "From Lv " .. skill.from
    row.Learn.object:SetActive(skill.learns)
end

Skills.clicks = {Learn = function(_, _, skill) PlayerData.Instance.SkillData:SendLearnRequest(skill.row.id) end}
Skills.events = {
    [GameEvent.GE_SKILL_LEARN] = Skills.Refresh,
    [GameEvent.GE_SKILL_LIST] = Skills.Refresh,
    [GameEvent.GE_SKILL_LEVEL_UP] = Skills.Refresh,
    [GameEvent.GE_PLAYER_LV] = Skills.Refresh,
}

return Skills
