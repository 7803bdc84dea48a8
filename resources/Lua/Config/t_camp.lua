-- Camps: which fighters are friends or enemies. Camp 1 has the opponents in the arena, camp 2 the monsters, camp 3 the
-- players. Each row says how the members of this camp treat the others: faction1 stands for camp 1, faction2 for camp 2
-- and so on. 0 is neutral, 1 a friend, 2 an enemy.
return {
    [1] = {id = 1, faction1 = 1, faction2 = 0, faction3 = 2},
    [2] = {id = 2, faction1 = 0, faction2 = 1, faction3 = 2},
    [3] = {id = 3, faction1 = 2, faction2 = 2, faction3 = 1},
}
