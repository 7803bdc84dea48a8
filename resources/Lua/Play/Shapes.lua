-- Mounts, and other shapes that the player takes for a while.
local events = {}

function events.GE_RIDE_STAGE_CHANGE(event)
    local mount = ConfigData.Table "t_horse"[PlayerData.Instance.RideData.RideID]
    if event.intParameter == 1 and mount then print("Rides the " .. mount.name:lower()) end
end

function events.GE_FunctionOpen(event)
    print("New: " .. ConfigData.Table "t_funcopen"[event.intParameter].name:lower())
end

function events.GE_SC_CHANGE_BEGIN(event)
    if event.longParameter == PlayerData.Instance.RoleID then
        print("Becomes a " .. ConfigData.Table "t_change"[event.intParameter].name:lower())
    end
end

function events.GE_SC_CHANGE_END(event)
    if event.longParameter == PlayerData.Instance.RoleID then print "Is himself again" end
end

return events
