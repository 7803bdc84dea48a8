return {
    [10001] = {id = 10001, name = "小还丹", main = 1, sub = 2, quality = 1, repeats = 99, cd = 10000, groupcd = 1,
               use_param_1 = 500, link_param = 0, pos = 0, dmeshid = "item_10001#Effect/drop/fx_drop_white", shop = 1},
    [10002] = {id = 10002, name = "大还丹", main = 1, sub = 2, quality = 2, repeats = 99, cd = 10000, groupcd = 1,
               use_param_1 = 2000, link_param = 0, pos = 0, dmeshid = "item_10002#Effect/drop/fx_drop_blue", shop = 1},
}
