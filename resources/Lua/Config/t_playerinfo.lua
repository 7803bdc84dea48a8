-- The professions: how they look at first, their plain attack and their skill groups.
return {
    [1] = {id = 1, name = "剑客", dress = 3001, arm = 4201, attacks = {1001, 1002, 1003}, groups = {101}},
    [2] = {id = 2, name = "法师", dress = 3002, arm = 4202, attacks = {2001}, groups = {}},
}
