-- Whom a skill reaches. All distances are in metres, and count from the caster.
--   range     1 only the target, within the distance
--             2 a circle as large as the distance; a boss marks it around its target
--             3 a sector, with the angle in degrees
--             4 a strip before the caster, as long as the angle and as wide as the distance. A boss marks it the other
--               way round, so use one number for both
--             5 a circle as large as the distance; a boss marks it around itself
--   max_num   how many fighters it reaches at most
--   skill_eff 1: the caster dashes as far as skill_param says; 0 for none
local function Effect(id, range, distance, angle, most, dash)
    return {id = id, range = range, distance = distance, angle = angle, max_num = most, skill_eff = dash and 1 or 0,
            skill_param = dash or ""}
end

return {
    [1] = Effect(1, 3, 3, 120, 3),
    [2] = Effect(2, 2, 4, 360, 8),
    [3] = Effect(3, 1, 7, 0, 1, "7"),
    [4] = Effect(4, 1, 10, 0, 1),
    [5] = Effect(5, 1, 3, 0, 1),
    [6] = Effect(6, 5, 6, 360, 10),
}
