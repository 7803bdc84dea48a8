-- Returns a random point near the place where the player arrived on the map. A portal works only for players who
-- enter it from outside. A player who arrived inside one has to walk away first, for example to this point.
return function()
    local start = MapMgr.Instance.PlayerInitPos
    return Vector3(start.x + Random.Int(-8, 9), 0, start.y + Random.Int(-8, 9))
end
