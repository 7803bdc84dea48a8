return {
    [301] = {id = 301, name = "冰冻", buffword = "无法移动", icon = "buff_301", buff_type = 2, action_type = 1, buff_param = 0,
             buff_param2 = 0, buff_param3 = 0, buff_param4 = 0, fly_id = 0, limitType = 1, max_over = 1, mutex = 0,
             priority = 1, showIcon = true},
}
