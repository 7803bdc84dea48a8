-- Activities of the day. A portal leads to one (targetActivity in t_portal), or a character offers one (activityId in
-- t_npc). The question whether the player wants to take part shows the name.
return {
    [1] = {id = 1, name = "Frost cave"},
}
