-- Cutscenes. Each row says what to play and what starts it.
--   animationtype  1 a template with a timeline, 2 a video
--   animation      the path of the template, or the address of the video
--   time           1: plays once for each role. 2: plays each time
--   mask           1: switched off. 0 or left out: switched on
-- Fill in one of these starts, and leave out the others:
--   sceneid with scene          sceneid is the map (t_map). scene 1: the player enters the map. 2: the player comes to
--                               the place positionid (t_position) on it
--   questid with quest          questid is a quest (t_maintask, t_dailytask). quest 1: it is offered. 2: it has been
--                               handed in. 3: the player talks to a character to hand it in. If 1 or 2 happens while a
--                               map loads, the cutscene plays when the player has arrived
--   monsterid with monster      monsterid is a monster (t_monster). monster 1: it appears. 2: it dies. With a sceneid,
--                               only on that map
--   dungeonid with dungeontype  dungeontype 1: the player enters the dungeon. 2: the player wins. What dungeonid means
--                               depends on the type of the map (t_map): the boss on type 20, the stage on type 32, and
--                               on type 41 the number in the quest's questGoals
-- When several rows have the same start, only the one with the lowest id plays. A cutscene that starts during another
-- one replaces it. But while a player arrives on a map, they play one after another, until one lets the player walk.
-- Each row below is Scene(id, name, template in Scene/Story, {time and the columns of its start}).
local function Scene(id, name, template, row)
    row.id, row.name, row.animationtype, row.animation = id, name, 1, "Scene/Story/" .. template
    return row
end
-- The scenes of the fairground play each time that the player comes to the place with the same id.
local function Fair(id, name, template)
    local row = Scene(id, name, template, {sceneid = 1005, scene = 2, positionid = id, time = 2})
    row.animation = "Scene/Fair/" .. template
    return row
end

return {
    [1] = Scene(1, "Elder Lin goes to the gate", "Welcome", {sceneid = 1001, scene = 1, time = 1}),
    [2] = Scene(2, "Elder Lin counts the herbs", "Herbs", {questid = 1, quest = 3, time = 1}),
    [3] = Scene(3, "Wind comes from the portal", "Portal", {sceneid = 1001, scene = 2, positionid = 1, time = 1}),
    [4] = Scene(4, "The bandits run away", "Victory", {monsterid = 2003, monster = 2, time = 2}),
    [11] = Fair(11, "A play with people", "ScenePeople"),
    [12] = Fair(12, "A play with figures", "SceneFigures"),
    [13] = Fair(13, "A play with panels", "ScenePanels"),
}
