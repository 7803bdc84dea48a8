-- range 2: a circle, 3: a sector.
return {
    [1] = {id = 1, range = 3, distance = 3, angle = 120, max_num = 3, skill_eff = 0, skill_param = 0},
    [2] = {id = 2, range = 2, distance = 4, angle = 360, max_num = 8, skill_eff = 0, skill_param = 0},
}
