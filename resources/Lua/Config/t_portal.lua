-- Portals. Where they are is entered in Data/MapData.
--   type            1: leads to another map. 3: leads to an activity. 8: the same, but asks first. For 3 and 8 the
--                   game's scripts have to define ModelManager.ActivityModel.SendActivityEnter(activity, number),
--                   which asks the server to let the player in; the number is 0
--   targetMap       for type 1: the map (t_map). Players arrive at the place in its file Data/MapData/…_Info.xml
--   targetActivity  for types 3 and 8: the activity (t_activity); 0 for type 1
--   pfx             the effect that shows the portal: the path of a template
--   effect_high     how high the effect is over the ground, in whole metres
--   trigger_dist    how near the player has to come, in metres
--   limitLv         the level that the player needs
--   dianfengLv      the realm level that the player needs; 0 for none
--
-- Each row below is Portal(id, targetMap). The other columns get the values that follow here.
local function Portal(id, map)
    return {id = id, type = 1, pfx = "Effect/scene/fx_portal", trigger_dist = 2, effect_high = 0, targetMap = map,
            targetActivity = 0, limitLv = 1, dianfengLv = 0}
end

return {
    [1] = Portal(1, 1002),  -- from Qingyun to the Ridge
    [2] = Portal(2, 1001),  -- and back
    [3] = Portal(3, 1005),  -- from Qingyun to the fairground
    [4] = Portal(4, 1001),
}
