-- Characters to talk to.
--   look         the model (t_model); scale: its size
--   place        where it stands: the map, x and z. The same place is in Data/MapData
--   type         1 for most characters. 12: asks players from the given level on whether they want to take part in
--                activityId (t_activity)
--   open_dialog  1: players can tap it to talk
return {
    [3001] = {id = 3001, name = "Elder Lin", look = 301, scale = 1, type = 1, level = 1, activityId = 0, open_dialog = 1,
              place = "1001,18,46"},
}
