-- Whom a skill reaches. Distances are metres, measured from the caster.
--   range      the form of the area. Bosses mark it on the ground before they hit:
--                1 only the target, if it is within the distance. Set max_num to 1
--                2 a circle with the distance as its radius. The mark is around the target
--                3 a sector of this circle, as wide as the angle in degrees
--                4 a strip in front of the caster: the angle is its length and the distance its width, both in metres.
--                  The mark has them the other way round, so use the same number for both
--                5 a circle as in 2, but the mark is around the boss
--   max_num    how many fighters it reaches at most
--   skill_eff  1: the row is for a dash (e_type_2 = 3 in t_skill). 0 for all others
--   skill_param  the length of the dash, as a text with a whole number: "7"; "" for all others
--
-- Each row below is Effect(id, range, distance, angle, max_num, skill_param). Only dashes have a skill_param; it also
-- sets skill_eff to 1.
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
    [7] = Effect(7, 2, 6, 360, 8),
}
