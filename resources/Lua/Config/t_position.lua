-- Places where a cutscene starts (positionid in t_animation). pos has the map, x, z and the radius, all as whole
-- numbers. Without a radius it is 3 metres.
return {
    [1] = {id = 1, pos = "1001,87,40,4"},
    -- The fairground. A cutscene that plays each time needs a place beside the ways of players: on a path, it would begin
    -- again at their next step.
    [11] = {id = 11, pos = "1005,13,22,2"},
    [12] = {id = 12, pos = "1005,26,17,2"},
    [13] = {id = 13, pos = "1005,39,17,2"},
}
