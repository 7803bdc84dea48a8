-- Plants and other things that players can gather.
--   modelId    the model (t_model)
--   scale      its size; 1 is the normal size
--   distance   how near the player has to be, in whole metres. At least 2, because a walk may end 1.5 m from its goal
--   cast_time  how long the gathering takes, in milliseconds
--   tips       the text beside the progress bar meanwhile
--   click      1: players can tap the thing to gather it. 0: they can't
--   taskType   1: players whose main quest asks for something else can't gather it. 0: everybody can
--   items      what players find in it: items and equipment (t_item, t_equip) with their numbers. {[10001] = 5, [20002] = 1} is
--              five potions and a sword. What the player's bag has no room for comes by letter
-- Only the server reads shape (the shape into which the player changes afterwards, t_change; 0 for none).
return {
    [4001] = {id = 4001, name = "Herb", modelId = 401, scale = 1, distance = 2, cast_time = 1500, click = 1, taskType = 0,
              tips = "Gathering", shape = 1},
    -- A chest of the fairground, in which a new shape waits
    [4002] = {id = 4002, name = "Chest", modelId = 402, scale = 1, distance = 2, cast_time = 2000, click = 1, taskType = 0,
              tips = "Opening", shape = 1, items = {[10001] = 2}},
}
