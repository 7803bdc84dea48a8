-- Places on maps. pos: map, x, z and, when it isn't 3, the radius.
return {
    [1] = {id = 1, pos = "1001,87,40,4"},
}
