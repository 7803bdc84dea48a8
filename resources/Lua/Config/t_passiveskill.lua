return {
    [1101] = {id = 1101, name = "剑心", group_id = 110, icon = "skill_1101"},
}
