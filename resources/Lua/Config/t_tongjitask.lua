-- Bounties: monsters that players hunt for a reward.
--   monster_id  the monster (t_monster)
--   place       where to find it: the map, x and z
-- Only the server reads exp, the reward.
return {
    [1] = {id = 1, name = "A price on a boar", monster_id = 2002, place = "1002,52,60", exp = 60},
    [2] = {id = 2, name = "The chief of the bandits", monster_id = 2003, place = "1002,82,54", exp = 100},
}
