-- Activities of the day. name: the player reads it when a portal (targetActivity in t_portal) or a character
-- (activityId in t_npc) asks whether to take part.
return {
    [1] = {id = 1, name = "Frost cave"},
}
