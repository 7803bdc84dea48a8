-- Passive skills: players learn them but never cast them.
--   group_id  a number that all levels of the same skill share. It must not occur as a group_id in t_skill
--   level     the player's level from which the skill can be learnt
return {
    [10901] = {id = 10901, name = "Steady hand", group_id = 109, level = 4},
    [10902] = {id = 10902, name = "Iron will", group_id = 110, level = 5},
    [10903] = {id = 10903, name = "Wolf's eye", group_id = 111, level = 6},
    [10904] = {id = 10904, name = "Long breath", group_id = 112, level = 7},
}
