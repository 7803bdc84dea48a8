-- The professions: what they wear at first (t_equip), the blows of their plain attack, their groups of skills.
return {
    [1] = {id = 1, name = "Swordsman", dress = 20101, arm = 20001, attacks = {10101, 10102}, groups = {102, 103, 104}},
}
