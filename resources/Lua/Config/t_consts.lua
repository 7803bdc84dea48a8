return {
    [1] = {id = 1, name = "playerDistance", val1 = 25, val2 = 0, fval = 0, param = ""},
    [2] = {id = 2, name = "monsterDistance", val1 = 20, val2 = 0, fval = 0, param = ""},
    [4] = {id = 4, name = "attackDistance", val1 = 12, val2 = 0, fval = 0, param = ""},
    [5] = {id = 5, name = "mountDistance", val1 = 30, val2 = 0, fval = 0, param = ""},
    [6] = {id = 6, name = "standbyCd", val1 = 15, val2 = 0, fval = 0, param = ""},
    [404] = {id = 404, val1 = 0, val2 = 0, fval = 1.5, param = ""},
    [405] = {id = 405, val1 = 0, val2 = 0, fval = 5, param = ""},
    [420] = {id = 420, val1 = 0, val2 = 0, fval = 3, param = ""},
    [427] = {id = 427, val1 = 0, val2 = 0, fval = 0.5, param = ""},
    [574] = {id = 574, val1 = 10, val2 = 3, fval = 0, param = ""},
}
