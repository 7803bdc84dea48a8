-- Characters that players can talk to.
--   look         the model (t_model)
--   scale        its size; 1 is the normal size
--   place        where the character is: the map, x and z. Enter the same place in the map's file in Data/MapData
--   type         1 for most characters. 12: asks whether the player wants to take part in an activity
--   activityId   the activity of type 12 (t_activity); 0 for all others
--   level        the player's level from which type 12 asks
--   open_dialog  1: players can tap the character to talk. 0: they can't
--   words        what the character says to players without a quest
-- Only the server reads route: places to which the character walks in turn, as "x,z#x,z" in whole metres.
return {
    [3001] = {id = 3001, name = "Elder Lin", look = 301, scale = 1, type = 1, level = 1, activityId = 0, open_dialog = 1,
              place = "1001,11,43", words = "The wind is cold today."},
    -- The guide of the fairground
    [3002] = {id = 3002, name = "Mei the guide", look = 302, scale = 1, type = 1, level = 1, activityId = 0, open_dialog = 1,
              place = "1005,14,48",
              words = "Welcome! Stand on the round plates, walk up to the booths and tap what you see."},
    -- An actor and a juggler of the fairground
    [3003] = {id = 3003, name = "Rong the actor", look = 304, scale = 1, type = 1, level = 1, activityId = 0, open_dialog = 1,
              place = "1005,24,22", words = "We play all day long. Stop at one of the signs, and the show begins."},
    [3004] = {id = 3004, name = "Bao the juggler", look = 305, scale = 1, type = 1, level = 1, activityId = 0, open_dialog = 1,
              place = "1005,56,21", words = "One ball is easy, two are an art. Come back when I have found the third!"},
    -- A dancer of the fairground, whose model has effects
    [3005] = {id = 3005, name = "Lan the dancer", look = 303, scale = 1.2, type = 1, level = 1, activityId = 0, open_dialog = 0,
              place = "1005,62,56", route = "62,56#76,56"},
}
