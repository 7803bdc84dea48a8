-- res: the scene; path: the walk grid in Data/MapData (tools/walk_grid.py makes it from the scene).
-- can_changePK: the fighting modes that players may choose; 0 is peace.
-- camera_free: 1 lets players turn and zoom the camera.
-- showTitle: 0 shows the titles of players over them; else showBuff = 1 shows their buffs.
-- show_pvp: shows only the nearest players, with the simpler models "NAME_pvp".
-- safearea: a camp (0: all) and the four corners of a rectangle in which it is not attacked.
local function Map(id, name, scene, safearea)
    return {id = id, name = name, type = 1, res = "Scene/allMap/field/" .. scene, path = id .. "_grid", monsterType = 0,
            limitLv = 1, upperLv = 100, maxPersons = 50, can_change = true, changePK = 0, can_changePK = "0",
            safearea = safearea, doors = "", escape = 0, show_pvp = false, sound_id = 0, camera_free = 1,
            showTitle = 0, showBuff = 0}
end

-- In the first the client plays the fight alone, in the second it lets the monsters appear by itself.
local arena = Map(1003, "Arena", "arena", "")
local camp = Map(1004, "Bandits' camp", "camp", "")
arena.type, camp.type = 9, 31
local qingyun = Map(1001, "Qingyun", "qingyun", "0,0,0,32,0,32,100,0,100")
local ridge = Map(1002, "Ridge", "ridge", "")
qingyun.sound_id, ridge.sound_id = 110001, 110002

return {
    [1001] = qingyun,
    [1002] = ridge,
    [1003] = arena,
    [1004] = camp,
}
