return {
    [1] = {id = 1, exp = 100, lv_pvesubdamage = 0},
    [2] = {id = 2, exp = 220, lv_pvesubdamage = 0},
    [3] = {id = 3, exp = 380, lv_pvesubdamage = 0},
    [4] = {id = 4, exp = 600, lv_pvesubdamage = 0},
    [5] = {id = 5, exp = 900, lv_pvesubdamage = 0},
}
