-- A place near the one where the player came to the map. A portal lets in only who comes from outside of it, and he may
-- have come right at one.
return function()
    local start = MapMgr.Instance.PlayerInitPos
    return Vector3(start.x + Random.Int(-8, 9), 0, start.y + Random.Int(-8, 9))
end
