-- Story lines about cutscenes.
local Tell = Read("Lua/Play/Diary").TellAfter
local events = {}

function events.GE_CC_StoryStart(event)
    Tell("Looks on: " .. ConfigData.Table "t_animation"[event.intParameter].name)
end

function events.GE_CC_StoryEnd() Tell "Is on his own again" end
function events.GE_CC_StoryBossName() Tell "The chief of the bandits roars" end

return events
