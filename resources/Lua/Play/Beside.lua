-- Returns a point beside the place, on a side that depends on the role: friends who go to the same place stand side by side
-- there, not inside each other.
return function(place, distance)
    local angle = PlayerData.Instance.RoleID * 2.4 % (2 * math.pi)  -- numbers that follow each other lead to different sides
    return Vector3(place.x + distance * math.cos(angle), place.y, place.z + distance * math.sin(angle))
end
