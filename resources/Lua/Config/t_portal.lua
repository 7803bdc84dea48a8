-- type 1: leads to the spawn place of targetMap; trigger_dist: how near one has to come.
return {
    [1] = {id = 1, type = 1, pfx = "Effect/scene/fx_portal", trigger_dist = 2, effect_high = 0, targetMap = 1002,
           targetActivity = 0, limitLv = 1, dianfengLv = 0},
    [2] = {id = 2, type = 1, pfx = "Effect/scene/fx_portal", trigger_dist = 2, effect_high = 0, targetMap = 1001,
           targetActivity = 0, limitLv = 1, dianfengLv = 0},
}
