-- Times in milliseconds. showtype 2: a plain attack.
local function Skill(id, name, group, cd, groupCd, groupCdId, reach, level, showtype, display, effect)
    return {id = id, name = name, icon = "skill_" .. id, group_id = group, cd = cd, group_cd = groupCd,
            group_cd_id = groupCdId, min_dis = reach, min_dispk = reach, needLvl = level, showtype = showtype, subtype = 0,
            skillDisplayID = display, skill_action = "1", skill_end = 0, stiff_time = 0, stop_casting = false,
            e_type_1 = 1, effect_1 = effect, e_type_2 = 0, effect_2 = 0, e_type_3 = 0, effect_3 = 0, target_cast = 1,
            faction_limit = 2, priority = 1, skillweight = 1, pfx_hurt = "", behitEfxPos = "", behit_sound = 0,
            sound_id = 0, talk_sound_id = 0}
end

return {
    [1001] = Skill(1001, "起剑式", 100, 500, 0, 0, 3, 1, 2, 1001, 1),
    [1002] = Skill(1002, "回剑式", 100, 500, 0, 0, 3, 1, 2, 1002, 1),
    [1003] = Skill(1003, "落剑式", 100, 500, 0, 0, 5, 1, 2, 1003, 1),
    [1011] = Skill(1011, "旋风斩", 101, 8000, 1000, 1, 3, 5, 1, 1011, 2),
    [2001] = Skill(2001, "寒冰箭", 200, 800, 0, 0, 9, 1, 2, 2001, 1),
    [90001] = Skill(90001, "撕咬", 900, 2000, 500, 1, 2, 1, 2, 1, 1),
}
