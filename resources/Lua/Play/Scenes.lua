-- Cutscenes.
local events = {}

function events.GE_CC_StoryStart(event)
    print("Looks on: " .. ConfigData.Table "t_animation"[event.intParameter].name)
end

function events.GE_CC_StoryEnd() print "Is on his own again" end
function events.GE_CC_StoryBossName() print "The chief of the bandits roars" end

return events
