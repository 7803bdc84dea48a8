-- Cutscenes.
--   animationtype  1 a template with a timeline, 2 a video
--   animation      the path of the template, or the address of the video
--   time           1 plays once for each role, 2 each time
--   mask           1 switches the cutscene off
-- What starts it:
--   sceneid, scene          scene 1: the player enters the map. 2: the player comes to the place positionid
--                           (t_position) on that map
--   questid, quest          quest 1: the quest is offered. 2: it has been handed in. 3: the player comes to hand it in
--   monsterid, monster      monster 1: it appears. 2: it dies. With a sceneid only on that map
--   dungeonid, dungeontype  dungeontype 1: the player enters the dungeon. 2: the player wins. dungeonid is the boss on
--                           maps of type 20, the stage on type 32 and the quest's dungeon (its questGoals) on type 41
-- When two rows have the same start, only the first one plays.
local function Scene(id, name, template, row)
    row.id, row.name, row.animationtype, row.animation = id, name, 1, "Scene/Story/" .. template
    return row
end

return {
    [1] = Scene(1, "Elder Lin goes to the gate", "Welcome", {sceneid = 1001, scene = 1, time = 1}),
    [2] = Scene(2, "Elder Lin counts the herbs", "Herbs", {questid = 1, quest = 3, time = 1}),
    [3] = Scene(3, "Wind comes from the portal", "Portal", {sceneid = 1001, scene = 2, positionid = 1, time = 1}),
    [4] = Scene(4, "The bandits run away", "Victory", {monsterid = 2003, monster = 2, time = 2}),
}
