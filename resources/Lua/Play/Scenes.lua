-- Story lines about cutscenes.
local Tell = Read("Lua/Play/Diary").TellAfter
local events = {}

function events.GE_CC_StoryStart(event)
    Tell("Watches a scene: " .. ConfigData.Table "t_animation"[event.intParameter].name)
end

function events.GE_CC_StoryEnd() Tell "The scene is over" end
function events.GE_CC_StoryBossName()
    local tagged = SceneObject.FindTagged "boss"  -- the boss cameras show this one: a map may have several
    local boss = tagged and tagged:Get(CActorObject) or CoreEntry.gActorMgr:GetBoss()
    if boss then Tell("The " .. ConfigData.Table "t_monster"[boss.ConfigID].name .. " roars") end
end

return events
