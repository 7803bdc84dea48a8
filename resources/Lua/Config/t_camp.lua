-- How a camp regards the others: 0 neutral, 1 friend, 2 enemy. Opponents of the arena are of camp 1, monsters of 2,
-- players of 3.
return {
    [1] = {id = 1, faction1 = 1, faction2 = 0, faction3 = 2},
    [2] = {id = 2, faction1 = 0, faction2 = 1, faction3 = 2},
    [3] = {id = 3, faction1 = 2, faction2 = 2, faction3 = 0},
}
