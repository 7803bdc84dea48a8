return {
    [6001] = {id = 6001, name = "药师", type = 1, level = 1, activityId = 0, open_dialog = ""},
}
