-- This file is code, not a table: it needs no change when you edit the tables. It prepares lists and functions for
-- native code that are computed from them.
local Table = ConfigData.Table

local common = ConfigData.CommonConfig
common.FuncOpen = Table "t_funcopen"
common.FuncOrder = {}
for id in pairs(common.FuncOpen) do common.FuncOrder[#common.FuncOrder + 1] = id end
Guard("t_funcopen", table.sort, common.FuncOrder, function(a, b)
    return common.FuncOpen[a].order < common.FuncOpen[b].order
end)
common.Animation = Table "t_animation"

-- For each profession: the skills of the plain attack, in their order, and the skill groups in the order of the panel.
local skill = ConfigData.SkillConfig
function skill.InitSkillData()
    skill.NormalAttack, skill.SkillList = {}, {}
    for profession, info in ipairs(Table "t_playerinfo") do
        local attacks, groups = {}, {}
        skill.NormalAttack[profession], skill.SkillList[profession] = attacks, groups
        Guard("t_playerinfo", function()
            for i, id in ipairs(info.attacks) do attacks[i] = Table "t_skill"[id] end
            for i, id in ipairs(info.groups) do groups[i] = Table "t_skillgroup"[id] end
        end)
    end
end

-- Returns from which level of the player the skill buttons can be used: the lowest needLvl of the button's skill. Buttons
-- without a skill stay locked. Native code reads the last four of the eight numbers, for the buttons 2 to 5.
function skill.GetSkilllimitTable(profession)
    local levels, info = {1, 1, 1, 1, 9999, 9999, 9999, 9999}, Table "t_playerinfo"[profession]
    local buttons = {}
    for _, group in ipairs(info and info.groups or {}) do
        local row = Table "t_skillgroup"[group]
        buttons[group] = row and row.bindSkillButtonID
    end
    for _, row in pairs(Table "t_skill") do
        local place = (buttons[row.group_id] or 0) + 3
        if place > 4 and place <= 8 then levels[place] = math.min(levels[place], row.needLvl or 1) end
    end
    return {limit_levels = table.concat(levels, "#")}
end

function ConfigData.ItemConfig.GetShopIdByItem(id)
    local item = Table "t_item"[id]
    return item and item.shop or 0
end

function ConfigData.ChatConfig.GetEmojiIcon(id)
    return "Emoji:emoji_" .. id
end

function ConfigData.PlayerInfoConfig.GetRobotCount()
    return #Table "t_robot"
end

function ConfigData.PlayerInfoConfig.GetRobotCfg(place)
    return Table "t_robot"[place + 1]  -- native code counts the robots from 0
end

function ConfigData.HeroConfig.GetHeroTalkCount()
    return #Table "t_herotalk"
end
