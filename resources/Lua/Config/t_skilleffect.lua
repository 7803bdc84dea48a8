-- Whom a skill reaches. range: 1 its target, 2 all around, 3 a sector, 4 a strip as wide as `angle`.
-- skill_eff 1: it dashes so far as skill_param says.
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
