return {
    [1] = {id = 1, type = 1, modelId = 0, pfx = "Effect/scene/fx_portal", trigger_dist = 2, effect_high = 0, targetMap = 1002,
           targetActivity = 0, limitLv = 1, dianfengLv = 0},
    [2] = {id = 2, type = 1, modelId = 0, pfx = "Effect/scene/fx_portal", trigger_dist = 2, effect_high = 0, targetMap = 1001,
           targetActivity = 0, limitLv = 0, dianfengLv = 0},
}
