return {
    [10901] = {id = 10901, name = "Steady hand", group_id = 109, icon = "skill_10901"},
}
