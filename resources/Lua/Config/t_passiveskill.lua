-- Passive skills: players learn them but never cast them.
--   group_id  a number that all levels of the same skill share. It must not occur as a group_id in t_skill
--   icon      its picture, as "atlas:picture"
--   text      what it does; the panel of the skills shows it
--   level     the player's level from which the skill can be learnt
return {
    [10901] = {id = 10901, name = "Steady hand", icon = "Skill:hand", text = "Your strikes hit harder.",
               group_id = 109, level = 4},
    [10902] = {id = 10902, name = "Iron will", icon = "Skill:helmet", text = "You never hold back a blow.",
               group_id = 110, level = 5},
    [10903] = {id = 10903, name = "Wolf's eye", icon = "Skill:eye", text = "You find your enemy's weak spot.",
               group_id = 111, level = 6},
    [10904] = {id = 10904, name = "Long breath", icon = "Skill:wind", text = "Your last blow is as strong as the first.",
               group_id = 112, level = 7},
}
