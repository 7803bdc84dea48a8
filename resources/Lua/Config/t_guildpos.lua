-- The ranks in a guild. posname is the name that players see.
return {
    [1] = {id = 1, posname = "Member"},
    [2] = {id = 2, posname = "Elder"},
    [3] = {id = 3, posname = "Leader"},
}
