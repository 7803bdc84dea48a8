-- Items in the bag that can't be worn.
--   main, sub    the kind of item. main 1 with sub 2 is a health potion
--   text         what it does; the bag shows it
--   quality      from 0, the plainest, to 6, the best: the colour of the name on the ground
--   repeats      how many fit into one slot of the bag
--   pos          always 0
--   cd           the time until the item can be used again, in milliseconds
--   groupcd      items with the same number here share this waiting time; 0 for none
--   dmeshid      how it looks on the ground: its picture as "atlas:picture", "#", then the effect while it falls
--   shop         the number of its entry in the shop, for potions that auto-fight buys there; 0 for none
--   link_param   for items that are wings: the number of the wing (t_wing); 0 for all others
-- Only the server reads use_param_1 (how much health the item restores) and buff (the buff that its user gets, t_buff; 0
-- for none). Players can use an item that has at least one of them.
return {
    [10001] = {id = 10001, name = "Small potion", text = "Restores 100 health.", main = 1, sub = 2,
               quality = 1, repeats = 99, cd = 10000, groupcd = 1, use_param_1 = 100, link_param = 0, pos = 0, shop = 1,
               dmeshid = "Drop:potion#Effect/skill/remain/fx_diaoluo_baoxiang"},
    [10002] = {id = 10002, name = "Large potion", text = "Restores 400 health.", main = 1, sub = 2,
               quality = 2, repeats = 99, cd = 10000, groupcd = 1, use_param_1 = 400, link_param = 0, pos = 0, shop = 2,
               dmeshid = "Drop:potion_large#Effect/skill/remain/fx_diaoluo_baoxiang"},
}
