-- Story lines about cutscenes.
local Tell = Read("Lua/Play/Diary").TellAfter
local events = {}

function events.GE_CC_StoryStart(event)
    Tell("Watches a scene: " .. ConfigData.Table "t_animation"[event.intParameter].name)
end

function events.GE_CC_StoryEnd() Tell "The scene is over" end
function events.GE_CC_StoryBossName()
    local boss = SceneObject.FindTagged "boss"  -- the one that the boss cameras show: a map may have several
    if boss then Tell("The " .. ConfigData.Table "t_monster"[boss:Get(CActorObject).ConfigID].name .. " roars") end
end

return events
