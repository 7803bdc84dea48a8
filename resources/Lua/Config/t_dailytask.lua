-- Quests of the day, one after the other. The columns are those of t_maintask.
return {
    [101] = {id = 101, name = "Boars in the fields", questGoals = "2002,3", place = "1001,80,56", exp = 80},
    [102] = {id = 102, name = "Wolves on the ridge", questGoals = "2001,2", place = "1002,27,50", exp = 80},
}
