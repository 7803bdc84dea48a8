-- Plants and other things that players gather.
--   modelId    the model (t_model); scale: its size
--   distance   how near the player has to be, in metres
--   cast_time  how long gathering takes, in milliseconds; tips: the text meanwhile
--   click      1: players can tap it
--   taskType   1: only players whose main quest asks for it can gather it
return {
    [4001] = {id = 4001, name = "Herb", modelId = 401, scale = 1, distance = 2, cast_time = 1500, click = 1, taskType = 0,
              tips = "Gathering"},
}
