-- Doors: parts of a map that can be open or closed. Nobody can walk through a closed door. A map uses the doors that
-- its column doors in t_map lists. Each place near a door needs a way point (Data/MapData) that it sees while the door is
-- closed, too.
--   pos_x, pos_y      where the centre of the door is: x and z on the map
--   size_x, size_y    the distance from the centre to the edges, along x and z: half of the width and half of the depth
--   angle             how far the door is turned, in degrees
--   effect            what shows while the door is closed: the path of a template; "" for nothing
--   height            how high the effect is over the ground, in metres
--   scale_x, scale_y, scale_z  the size of the effect; 1 is the normal size
--   init_type         0: closed at first. 1: open at first
--   trigger_type      what opens or closes the door. 1: the player enters its area. 2: the condition trigger_param is
--                     met. 3: the player enters its area after the condition was met. While the door is closed, its
--                     area is 2 cells larger on each side, so it opens when a player walks against it
--   trigger_param     the name of the condition; "" for trigger_type 1. Only the first time counts. A script announces
--                     the condition with these lines:
--                       local event = EventParameter.Get()
--                       event.stringParameter = "siege"
--                       CoreEntry.gEventMgr:TriggerEvent(GameEvent.GE_DOOR_CONDITION, event)
--   action_type       0: the door opens or closes once, then its effect is removed. 1: it can do so again and again

-- A door of the fairground
local function Fair(id, x, trigger, condition)
    return {id = id, pos_x = x, pos_y = 38, height = 0, size_x = 1, size_y = 0.5, angle = 0, effect = "Scene/Fair/Gate",
            scale_x = 1, scale_y = 1, scale_z = 1, init_type = 0, trigger_type = trigger, trigger_param = condition,
            action_type = 0}
end

return {
    -- The gate of Qingyun: open until a script announces "siege". To use it, set doors = "1" for Qingyun in t_map.
    [1] = {id = 1, pos_x = 33, pos_y = 40, height = 0, size_x = 1, size_y = 3.5, angle = 0, effect = "",
           scale_x = 1, scale_y = 1, scale_z = 1, init_type = 1, trigger_type = 2, trigger_param = "siege", action_type = 1},
    -- At the fairground: one for each trigger_type
    [2] = Fair(2, 15, 1, ""), [3] = Fair(3, 20, 2, "plate"), [4] = Fair(4, 25, 3, "plate"),
}
