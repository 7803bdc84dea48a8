-- res: the scene; path: the file with the ground that can be walked on.
return {
    [1001] = {id = 1001, name = "青云镇", type = 1, res = "Scene/allMap/city/qingyun", path = "1001_grid", monsterType = 0,
              limitLv = 0, upperLv = 0, maxPersons = 50, can_change = true, changePK = 0, can_changePK = "0",
              safearea = "0,0,0,64,0,64,64,0,64", doors = "", escape = 0, show_pvp = false, camera_free = 1, showBuff = 1,
              showTitle = 1, sound_id = 0},
    [1002] = {id = 1002, name = "幽风谷", type = 1, res = "Scene/allMap/field/youfeng", path = "1002_grid", monsterType = 0,
              limitLv = 1, upperLv = 30, maxPersons = 50, can_change = true, changePK = 1, can_changePK = "0,1,5",
              safearea = "", doors = "", escape = 0, show_pvp = false, camera_free = 1, showBuff = 1, showTitle = 1,
              sound_id = 0},
}
