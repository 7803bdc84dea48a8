-- Cutscenes. animationtype: 1 a template with a timeline, 2 a video; time: 1 once for each role.
-- What sets one off:
--   sceneid, scene         1 the player enters the map, 2 he comes to positionid there
--   questid, quest         1 offered, 2 handed in, 3 the player comes to hand it in
--   monsterid, monster     1 appears, 2 dies; sceneid: only on that map
--   dungeonid, dungeontype 1 entered, 2 won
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
