return {
    [6001] = {id = 6001, name = "药师", look = 4501, scale = 1, type = 1, level = 1, activityId = 0, open_dialog = 1},
}
