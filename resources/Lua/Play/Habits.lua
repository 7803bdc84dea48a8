-- The habits of the sample player, by the name of their file in this folder. Each file returns function(now, asked),
-- which takes the next step of the habit. It returns true when there was one, or while an earlier step goes on.
-- `now` is the game time (`Clock.now`), which stops during a phone call.
-- `asked` is true when a person pressed a button for it: then the pause between two steps is skipped.
return setmetatable({}, {__index = function(habits, name)
    local habit = Read("Lua/Play/" .. name)
    habits[name] = type(habit) == "function" and habit or function() return false end
    return habits[name]
end})
