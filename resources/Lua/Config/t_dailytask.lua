-- Daily quests, offered one after the other. The columns kind, questGoals, place and exp are explained in t_maintask.
-- Without a kind, the quest is to kill monsters. No main quest may have the same number.
return {
    [101] = {id = 101, name = "Boars in the fields", questGoals = "2002,5", place = "1001,80,56", exp = 80},
    [102] = {id = 102, name = "Wolves on the ridge", questGoals = "2001,4", place = "1002,27,50", exp = 80},
    [103] = {id = 103, name = "Herbs for the store", kind = 4, questGoals = "4001,3", place = "1001,45,14", exp = 80},
    [104] = {id = 104, name = "Boars on the ridge", questGoals = "2002,4", place = "1002,54,60", exp = 80},
}
