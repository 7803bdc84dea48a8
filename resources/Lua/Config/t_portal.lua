-- Portals. Where they stand is in Data/MapData.
--   type            1 leads to targetMap (t_map), to the place where players appear. 3 leads to targetActivity
--                   (t_activity), and 8 asks first
--   pfx             the effect; effect_high: how high over the ground it is
--   trigger_dist    how near the player has to come, in metres
--   limitLv         the level that the player needs; dianfengLv: the realm level
return {
    [1] = {id = 1, type = 1, pfx = "Effect/scene/fx_portal", trigger_dist = 2, effect_high = 0, targetMap = 1002,
           targetActivity = 0, limitLv = 1, dianfengLv = 0},
    [2] = {id = 2, type = 1, pfx = "Effect/scene/fx_portal", trigger_dist = 2, effect_high = 0, targetMap = 1001,
           targetActivity = 0, limitLv = 1, dianfengLv = 0},
}
