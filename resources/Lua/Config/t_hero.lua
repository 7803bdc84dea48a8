return {
    [1] = {id = 1, name = "灵狐", model = 4001, scale = 0.8, quality_level = 1},
}
