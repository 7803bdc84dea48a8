-- What the player knows to do by himself, by the name of the file beside this one that returns
-- function(now, asked). It takes the next step, and gives true when there was one or while he is busy with it.
-- asked: a tap wants it, so no pause since the last step counts.
return setmetatable({}, {__index = function(habits, name)
    local habit = Read("Lua/Play/" .. name)
    habits[name] = type(habit) == "function" and habit or function() return false end
    return habits[name]
end})
