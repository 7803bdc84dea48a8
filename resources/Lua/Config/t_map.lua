-- Maps. Each map has a scene (res), a walk grid (path), and two files in Data/MapData: 1001.xml places monsters,
-- characters, plants and portals, and 1001_Info.xml says where players appear.
--   type          1 an ordinary map, 9 the arena, 31 a dungeon that begins after a countdown. Other numbers are for
--                 special dungeons and battles, which the samples don't have: src/navigation/maps/map_types.h lists
--                 what depends on the type, and what a new type needs. New players start on the map of type 1 that has
--                 the lowest number
--   res           the scene, without ".scene". Scene/allMap/field/arena.scene is the shortest one that works
--   picture       the picture on the loading screen
--   path          the walk grid: where players can walk. After each change of a wall, call check_content with
--                 --write-grids
--   monsterType   for dungeons that list their monsters in a table of their own: which one
--                 (src/navigation/maps/monster_loader.cpp); 0 for all others
--   show_pvp      true: the map may be crowded. Only the nearest players show, with simpler models. Each model of
--                 players, weapons, wings, mounts and pets then needs a second template: "swordsman_pvp" beside
--                 "swordsman". Statues of players, and models that scripts load with `CommonTools.LoadModel`, always
--                 use it, whatever the map
--   maxPersons    how many other players the client loads at most, only with show_pvp
--   can_change    true: players can change their shape (t_change)
--   can_changePK  which players one can choose to attack, as numbers with commas between them: 0 nobody, 1 all but the
--                 own team, 2 all but the own guild, 4 other camps, 5 only those who attacked others, 6 all, 8 all but
--                 the own team and guild. Never leave it empty
--   changePK      0: a player who attacks nobody gets a hint when attacked, if can_changePK has a 5. 1: no hint
--   safearea      where the members of a camp can't be attacked: the camp (t_camp; 0 for all), then x and z of the four
--                 corners of a rectangle, in their order around it. Several areas have "#" between them; "" for none
--   doors         the doors of the map (t_door), with "#" between them; "" for none
--   escape        1: monsters don't flinch when they are hit. 0: they do
--   sound_id      the music (t_audio); 0 for none
--   camera_free   1: players can turn and zoom the camera. 0: they can't
--   showTitle     0: the titles of players show over their heads (t_title). 1: no titles
--   showBuff      1: harmful buffs show over players' heads. Needs showTitle = 1
--   limitLv, upperLv  the lowest and highest level of the made-up players whom the client lets walk around here
--                     (t_robot, which the samples don't have)
--
-- Map(id, name, scene in Scene/allMap/field, safearea) makes a row. The other columns get the values that follow here;
-- lines such as qingyun.sound_id = 110001 change them for one map.
local function Map(id, name, scene, safearea)
    return {id = id, name = name, type = 1, res = "Scene/allMap/field/" .. scene, picture = "Map:" .. scene,
            path = id .. "_grid", monsterType = 0, limitLv = 1, upperLv = 100, maxPersons = 50, can_change = true,
            changePK = 0, can_changePK = "0", safearea = safearea, doors = "", escape = 0, show_pvp = false, sound_id = 0,
            camera_free = 1, showTitle = 0, showBuff = 0}
end

-- The client alone runs the fight in the arena. In the camp it shows the monsters after a countdown.
local arena = Map(1003, "Arena", "arena", "")
local camp = Map(1004, "Bandits' camp", "camp", "")
arena.type, camp.type = 9, 31
local fairground = Map(1005, "Fairground", "fairground", "")
fairground.doors = "2#3#4"
local qingyun = Map(1001, "Qingyun", "qingyun", "0,0,0,32,0,32,100,0,100")
local ridge = Map(1002, "Ridge", "ridge", "")
qingyun.sound_id, ridge.sound_id = 110001, 110002
arena.sound_id, camp.sound_id, fairground.sound_id = 110003, 110003, 110004

return {
    [1001] = qingyun,
    [1002] = ridge,
    [1003] = arena,
    [1004] = camp,
    [1005] = fairground,  -- a stand for each thing that the other maps don't show
}
