-- How the members of a camp see those of others. Row 1 are the opponents in the arena, row 2 monsters, row 3 players.
-- faction1 is how they see camp 1, and so on: 0 neutral, 1 friend, 2 enemy.
return {
    [1] = {id = 1, faction1 = 1, faction2 = 0, faction3 = 2},
    [2] = {id = 2, faction1 = 0, faction2 = 1, faction3 = 2},
    [3] = {id = 3, faction1 = 2, faction2 = 2, faction3 = 0},
}
