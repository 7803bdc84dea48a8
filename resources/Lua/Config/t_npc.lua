-- look: the model; place: where it stands, a map, x and z.
return {
    [3001] = {id = 3001, name = "Elder Lin", look = 301, scale = 1, type = 1, level = 1, activityId = 0, open_dialog = 1,
              place = "1001,18,46"},
}
