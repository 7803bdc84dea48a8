-- Maps. Each one has a scene (res), a walk grid (path) and two files in Data/MapData: 1001.xml is what stands on it,
-- 1001_Info.xml where players appear.
--   type          1 an ordinary map, 9 the arena, 31 a dungeon that begins after a countdown. The others are special
--                 kinds of dungeons and battles
--   res           the scene
--   path          the walk grid. tools/walk_grid.py makes it from the scene: run it again after you have moved a wall
--   monsterType   for dungeons whose monsters a table of their own lists; 0 for all others
--   maxPersons    so many players show at once on maps with show_pvp
--   can_change    true: players can take another shape (t_change)
--   can_changePK  the fighting modes that players can choose, with commas; 0 is peace
--   changePK      0: a peaceful player who is attacked is told of the other modes, if there are any
--   safearea      where a camp (t_camp; 0 for all) can't be attacked: the camp, then x and z of the four corners of a
--                 rectangle, one after the other. "#" before the next area
--   doors         the doors on the map (t_door), with "#" between them
--   escape        1: monsters don't stagger when they are hit
--   show_pvp      true: only the nearest players show, with simpler models. Players' models, weapons, wings, mounts and
--                 pets then need a second template, "swordsman_pvp" beside "swordsman"
--   sound_id      the music (t_audio); 0 for none
--   camera_free   1: players can turn and zoom the camera
--   showTitle     0: titles show over players. Otherwise showBuff = 1 shows their buffs
--   limitLv, upperLv  the levels of the players that the computer plays there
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
