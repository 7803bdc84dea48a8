-- Plays a sound when something happens to the player. Native code plays the sounds of fights, steps, mounts and levels.
local Sounds = {}
local accept, ready, reward, pick, drink, gather = 300001, 300002, 300003, 300004, 300005, 300006  -- t_audio
local victory, defeat, letter, count, begin = 300007, 300008, 300009, 300010, 300011

-- By the panel that opens.
local panels = {UIArenaSuccess = victory, UIArenaFail = defeat}

-- By the event: a function that returns the sound, or nil for none.
local events = {}
function events.GE_UI_OPEN(event) return panels[event.stringParameter] end
function events.GE_NotifyMail() return letter end
function events.GE_CC_DungeonStartTimeDown(event) return event.intParameter > 0 and count or begin end

function events.GE_CC_TaskUpdate(event)
    if event.intParameter == TaskMgr.TaskEnum.finish then return reward end
    if event.intParameter ~= TaskMgr.TaskEnum.update then return end
    local quest = event.msgParameter
    local hasBegun = quest.goalsList.Count > 0 and quest.goalsList[0].curCount > 0
    if quest.state == 1 and not hasBegun then return accept end
    if quest.state == 2 then return ready end  -- to be handed in
end

function events.GE_ITEM_PICKUP(event)
    local answers = event.msgParameter.Data
    for i = 0, answers.Count - 1 do
        if answers[i].Result == 0 then return pick end
    end
end

function events.GE_BAG_USE_ITEM(event)
    local row = ConfigData.Table "t_item"[event.intParameter1]
    if event.intParameter == 0 and row and row.main == 1 and row.sub == 2 then return drink end
end

-- Portals fire this event, too.
function events.GE_CS_SEND_COLLECT(event)
    return CoreEntry.gEntityMgr:GetCollectionByServerID(event.longParameter) and gather
end

function Sounds:InitPlayerData()
    if self.listens then return end
    self.listens = true
    for name, choose in pairs(events) do
        CoreEntry.gEventMgr:AddListener(GameEvent[name], function(_, event)
            CoreEntry.gAudioMgr:PlayOneShot(choose(event) or 0)
        end, false)
    end
end

return Sounds
