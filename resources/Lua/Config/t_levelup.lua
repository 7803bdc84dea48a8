-- exp: what leads to the next level. lv_pvesubdamage: how little armour helps at that level.
return {
    [1] = {id = 1, exp = 100, lv_pvesubdamage = 10},
    [2] = {id = 2, exp = 220, lv_pvesubdamage = 10},
    [3] = {id = 3, exp = 380, lv_pvesubdamage = 10},
    [4] = {id = 4, exp = 600, lv_pvesubdamage = 10},
    [5] = {id = 5, exp = 900, lv_pvesubdamage = 10},
    [6] = {id = 6, exp = 1300, lv_pvesubdamage = 10},
    [7] = {id = 7, exp = 1800, lv_pvesubdamage = 10},
    [8] = {id = 8, exp = 2400, lv_pvesubdamage = 10},
}
