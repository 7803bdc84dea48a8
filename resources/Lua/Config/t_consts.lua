-- Numbers that rule the game. The client looks for them by id or by name, so both have to stay as they are. Each row
-- only uses the columns that are named here. Distances are metres, times seconds.
--   1, 2  val1: a selected player (1) or monster (2) that is farther away is no longer selected
--   3     The arena. param: a blow is multiplied by a random number between these two. fval: whoever is to lose
--         takes so many times the damage
--   4     val1: how far skills look for a target
--   5     val1: players who have farther to go mount by themselves
--   6     val1: how long a companion stands still before it moves
--   19    val2: the number of bounties a day
--   61    The rules of the arena. param: after the first "#" how armour protects (a factor, and a number that is
--         added), then the chance of a critical hit (a factor, the least chance, and what resistance counts), then
--         its damage (what it adds, and the least)
--   399   param: x and z of the two places where fighters in the arena begin
--   404   fval: players with wings fly after they have run for so long
--   405   fval: a fight ends so long after the last blow
--   420   fval: players pick up what is nearer. 427: so long after it has fallen
--   428   fval: the dead sink into the ground after this time. 429: how long a boss sinks, 430: all others, 431: how
--         deep
--   574   val1: the time between two sayings of a pet, val2: how long one shows
return {
    [1] = {id = 1, name = "playerDistance", val1 = 25, val2 = 0, fval = 0, param = ""},
    [2] = {id = 2, name = "monsterDistance", val1 = 20, val2 = 0, fval = 0, param = ""},
    [3] = {id = 3, val1 = 0, val2 = 0, fval = 1.2, param = "0.9,1.1"},
    [4] = {id = 4, name = "attackDistance", val1 = 12, val2 = 0, fval = 0, param = ""},
    [5] = {id = 5, name = "mountDistance", val1 = 30, val2 = 0, fval = 0, param = ""},
    [6] = {id = 6, name = "standbyCd", val1 = 15, val2 = 0, fval = 0, param = ""},
    [19] = {id = 19, val1 = 0, val2 = 10, fval = 0, param = ""},
    [61] = {id = 61, val1 = 0, val2 = 0, fval = 0, param = "0#0.8,0#0.6,0,3#0.5,0.2"},
    [399] = {id = 399, val1 = 0, val2 = 0, fval = 0, param = "12,20#28,20"},
    [404] = {id = 404, val1 = 0, val2 = 0, fval = 1.5, param = ""},
    [405] = {id = 405, val1 = 0, val2 = 0, fval = 5, param = ""},
    [420] = {id = 420, val1 = 0, val2 = 0, fval = 3, param = ""},
    [427] = {id = 427, val1 = 0, val2 = 0, fval = 0.5, param = ""},
    [428] = {id = 428, val1 = 0, val2 = 0, fval = 1, param = ""},
    [429] = {id = 429, val1 = 0, val2 = 0, fval = 3, param = ""},
    [430] = {id = 430, val1 = 0, val2 = 0, fval = 1.5, param = ""},
    [431] = {id = 431, val1 = 0, val2 = 0, fval = 2, param = ""},
    [574] = {id = 574, val1 = 10, val2 = 3, fval = 0, param = ""},
}
