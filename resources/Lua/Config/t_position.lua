-- Places for cutscenes (positionid in t_animation). pos: the map, x, z and the radius; without a radius it is 3 metres.
return {
    [1] = {id = 1, pos = "1001,87,40,4"},
}
