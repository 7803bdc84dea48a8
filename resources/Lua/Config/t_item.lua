-- Things in the bag that can't be worn.
--   main, sub  the kind. 1 and 2 are potions
--   quality    0 to 6: the colour of its name
--   repeats    how many lie in one slot. pos: always 0
--   cd         milliseconds until the next one can be used; groupcd: all things of the same group wait together
--   dmeshid    how it lies on the ground: atlas and picture, "#", then the effect of its fall
--   shop       the shop that sells it; 0 for none
--   link_param the wing (t_wing) that it stands for; 0 for none
-- Only the server reads use_param_1: how much health a potion gives.
return {
    [10001] = {id = 10001, name = "Small potion", main = 1, sub = 2, quality = 1, repeats = 99, cd = 10000, groupcd = 1,
               use_param_1 = 100, link_param = 0, pos = 0, shop = 1,
               dmeshid = "Drop:potion#Effect/skill/remain/fx_diaoluo_baoxiang"},
    [10002] = {id = 10002, name = "Large potion", main = 1, sub = 2, quality = 2, repeats = 99, cd = 10000, groupcd = 1,
               use_param_1 = 400, link_param = 0, pos = 0, shop = 1,
               dmeshid = "Drop:potion#Effect/skill/remain/fx_diaoluo_baoxiang"},
}
