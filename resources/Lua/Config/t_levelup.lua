-- The levels of players.
--   exp              the experience needed for the next level; 0 for the last level
--   lv_pvesubdamage  how weak armour is at this level, in the arena: the higher the number, the more damage gets
--                    through
return {
    [1] = {id = 1, exp = 100, lv_pvesubdamage = 10},
    [2] = {id = 2, exp = 300, lv_pvesubdamage = 10},
    [3] = {id = 3, exp = 600, lv_pvesubdamage = 10},
    [4] = {id = 4, exp = 900, lv_pvesubdamage = 10},
    [5] = {id = 5, exp = 1200, lv_pvesubdamage = 10},
    [6] = {id = 6, exp = 1600, lv_pvesubdamage = 10},
    [7] = {id = 7, exp = 2200, lv_pvesubdamage = 10},
    [8] = {id = 8, exp = 3000, lv_pvesubdamage = 10},
    [9] = {id = 9, exp = 0, lv_pvesubdamage = 10},
}
