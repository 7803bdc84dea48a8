-- pos: where it is worn; vmesh1: the model for the first profession; dmeshid: the icon on the ground, and how it falls.
local function OnGround(icon) return "Drop:" .. icon .. "#Effect/skill/remain/fx_diaoluo_baoxiang" end

return {
    [20001] = {id = 20001, name = "Iron sword", pos = 0, quality = 1, vmesh1 = 4201, dmeshid = OnGround "sword"},
    [20002] = {id = 20002, name = "Steel sword", pos = 0, quality = 2, vmesh1 = 4201, dmeshid = OnGround "sword"},
    [20101] = {id = 20101, name = "Linen coat", pos = 1, quality = 1, vmesh1 = 101, dmeshid = OnGround "coat"},
}
