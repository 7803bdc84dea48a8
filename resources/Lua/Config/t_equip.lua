-- Equipment: the things that players wear.
--   pos      the slot: 0 weapon, 1 coat
--   text     a description; the bag shows it
--   quality  from 0, the plainest, to 6, the best: the colour of the name on the ground. The sample player wears the
--            best that it finds
--   vmesh1   the model (t_model) for the first profession. vmesh2 is for the second one, and so on
--   dmeshid  how it looks on the ground: its picture as "atlas:picture", "#", then the effect while it falls
-- Only the server reads attack: how much a weapon adds to the player's attack.
local function OnGround(icon) return "Drop:" .. icon .. "#Effect/skill/remain/fx_diaoluo_baoxiang" end

return {
    [20001] = {id = 20001, name = "Iron sword", text = "A plain weapon. It has seen better days.",
               pos = 0, quality = 1, attack = 4, vmesh1 = 4201, dmeshid = OnGround "sword"},
    [20002] = {id = 20002, name = "Steel sword", text = "A sharp weapon from the smith of Qingyun.",
               pos = 0, quality = 2, attack = 12, vmesh1 = 4202, dmeshid = OnGround "sword_steel"},
    [20101] = {id = 20101, name = "Linen coat", text = "A light coat for long journeys.",
               pos = 1, quality = 1, vmesh1 = 101, dmeshid = OnGround "coat"},
}
