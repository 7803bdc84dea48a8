-- distance: how near one must be; cast_time: milliseconds until it is gathered.
return {
    [4001] = {id = 4001, name = "Herb", modelId = 401, scale = 1, distance = 2, cast_time = 1500, click = 1, taskType = 0,
              tips = "Gathering"},
}
