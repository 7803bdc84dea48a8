-- cd: milliseconds until the next one of its group (groupcd) may be used. dmeshid: the icon on the ground, and how it
-- falls.
return {
    [10001] = {id = 10001, name = "Small potion", main = 1, sub = 2, quality = 1, repeats = 99, cd = 10000, groupcd = 1,
               use_param_1 = 100, link_param = 0, pos = 0, shop = 1,
               dmeshid = "Drop:potion#Effect/skill/remain/fx_diaoluo_baoxiang"},
    [10002] = {id = 10002, name = "Large potion", main = 1, sub = 2, quality = 2, repeats = 99, cd = 10000, groupcd = 1,
               use_param_1 = 400, link_param = 0, pos = 0, shop = 1,
               dmeshid = "Drop:potion#Effect/skill/remain/fx_diaoluo_baoxiang"},
}
