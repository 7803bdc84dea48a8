-- Skills that work by themselves, once a player has learnt them; level: from which he can.
return {
    [10901] = {id = 10901, name = "Steady hand", group_id = 109, icon = "skill_10901", level = 4},
    [10902] = {id = 10902, name = "Iron will", group_id = 110, icon = "skill_10902", level = 5},
    [10903] = {id = 10903, name = "Wolf's eye", group_id = 111, icon = "skill_10903", level = 6},
    [10904] = {id = 10904, name = "Long breath", group_id = 112, icon = "skill_10904", level = 7},
}
