-- The ranks in a guild. posname is the name that players see.
return {
    [1] = {id = 1, posname = "Member"},
    [2] = {id = 2, posname = "Elite"},
    [3] = {id = 3, posname = "Elder"},
    [4] = {id = 4, posname = "Deputy master"},
    [5] = {id = 5, posname = "Master"},
}
