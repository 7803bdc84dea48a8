-- Places where a cutscene starts (positionid in t_animation). pos has the map, x, z and the radius, all as whole
-- numbers. Without a radius it is 3 metres.
return {
    [1] = {id = 1, pos = "1001,87,40,4"},
}
