return {
    [90001] = {id = 90001, name = "撕咬", group_id = 900, cd = 2000, group_cd = 500, group_cd_id = 1, min_dis = 2,
               min_dispk = 2, needLvl = 1, priority = 1, showtype = 1, subtype = 1, skillDisplayID = 1, skill_action = 1,
               icon = "skill_90001", skillweight = 0, stop_casting = false},
}
