return {
    [1] = {id = 1, posname = "帮众"},
    [2] = {id = 2, posname = "长老"},
    [3] = {id = 3, posname = "帮主"},
}
