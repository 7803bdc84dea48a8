-- Story lines about mounts, new features and transformations.
local Diary = Read "Lua/Play/Diary"
local Tell = Diary.Tell
local events = {}

local rider
function events.GE_RIDE_STAGE_CHANGE(event)  -- the story mentions only the first ride of each role
    local mount = ConfigData.Table "t_horse"[PlayerData.Instance.RideData.RideID]
    local me = PlayerData.Instance.RoleID
    if event.intParameter ~= 1 or not mount or rider == me then return end
    rider = me
    Tell("Rides the " .. mount.name:lower())
end

function events.GE_FunctionOpen(event)
    Tell("New feature: " .. ConfigData.Table "t_funcopen"[event.intParameter].name:lower())
end

function events.GE_SC_CHANGE_BEGIN(event)
    if event.longParameter == PlayerData.Instance.RoleID then
        Tell("Becomes " .. Diary.WithArticle(ConfigData.Table "t_change"[event.intParameter].name:lower()))
    end
end

function events.GE_SC_CHANGE_END(event)
    if event.longParameter == PlayerData.Instance.RoleID then Tell "Changes back" end
end

return events
