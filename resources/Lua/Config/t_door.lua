-- Parts of a map that are closed at times: nobody can walk through a closed door. A map lists its doors in the column
-- doors of t_map.
--   pos_x, pos_y    where the door is: x and z on the map; height: how high over the ground its effect is
--   size_x, size_y  how far the door reaches from there, along x and z: half of its width and depth
--   angle           how far it is turned, in degrees
--   effect          what shows while it is closed: a template; "" for none. scale_x, scale_y, scale_z: its size
--   init_type       0 closed at first, 1 open
--   trigger_type    what opens and closes it: 1 the player comes into it, 2 the condition trigger_param is met, 3
--                   the player comes into it after the condition was met
--   trigger_param   the name of the condition. A script announces it with the event GE_DOOR_CONDITION
--   action_type     0: it disappears for good when it opens. 1: it opens and closes again and again
return {
    -- The gate of Qingyun, open until a script announces "siege". It is there once t_map says doors = "1" for Qingyun.
    [1] = {id = 1, pos_x = 33, pos_y = 40, height = 0, size_x = 1, size_y = 3.5, angle = 0, effect = "",
           scale_x = 1, scale_y = 1, scale_z = 1, init_type = 1, trigger_type = 2, trigger_param = "siege", action_type = 1},
}
