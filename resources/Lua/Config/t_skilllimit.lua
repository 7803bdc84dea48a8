-- By profession: the levels at which the skill slots open, those of the plain attack first.
return {
    [1] = {id = 1, limit_levels = "1#1#1#1#1#2#3#5"},
}
