return {
    [1] = {id = 1, name = "背包", order = 1, defaultOpen = true},
    [2] = {id = 2, name = "技能", order = 2, defaultOpen = true},
    [3] = {id = 3, name = "坐骑", order = 3, defaultOpen = false, level = 20},
}
