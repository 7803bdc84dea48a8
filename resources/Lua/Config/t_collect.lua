return {
    [501] = {id = 501, name = "灵草", modelId = 4101, scale = 1, distance = 2, cast_time = 1500, click = 1, taskType = 1,
             tips = "采集中"},
}
