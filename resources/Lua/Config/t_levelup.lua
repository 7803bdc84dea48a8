-- exp: what leads to the next level.
return {
    [1] = {id = 1, exp = 100, lv_pvesubdamage = 0},
    [2] = {id = 2, exp = 220, lv_pvesubdamage = 0},
    [3] = {id = 3, exp = 380, lv_pvesubdamage = 0},
    [4] = {id = 4, exp = 600, lv_pvesubdamage = 0},
    [5] = {id = 5, exp = 900, lv_pvesubdamage = 0},
    [6] = {id = 6, exp = 1300, lv_pvesubdamage = 0},
    [7] = {id = 7, exp = 1800, lv_pvesubdamage = 0},
    [8] = {id = 8, exp = 2400, lv_pvesubdamage = 0},
}
