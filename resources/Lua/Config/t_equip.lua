-- What players wear.
--   pos      the place on the body: 0 weapon, 1 coat
--   quality  0 to 6: the colour of its name. The client wears the best that it finds
--   vmesh1   the model (t_model) that the first profession wears; vmesh2 that of the second one, and so on
--   dmeshid  how it lies on the ground: atlas and picture, "#", then the effect of its fall
local function OnGround(icon) return "Drop:" .. icon .. "#Effect/skill/remain/fx_diaoluo_baoxiang" end

return {
    [20001] = {id = 20001, name = "Iron sword", pos = 0, quality = 1, vmesh1 = 4201, dmeshid = OnGround "sword"},
    [20002] = {id = 20002, name = "Steel sword", pos = 0, quality = 2, vmesh1 = 4201, dmeshid = OnGround "sword"},
    [20101] = {id = 20101, name = "Linen coat", pos = 1, quality = 1, vmesh1 = 101, dmeshid = OnGround "coat"},
}
