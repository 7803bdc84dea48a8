-- Story lines about quests, bounties, dungeons and the arena.
local Diary = Read "Lua/Play/Diary"
local Tell = Diary.Tell
local events = {}
local accepted = 1  -- the state of a quest

local function NameOf(id)
    for _, kind in ipairs {"Main", "Daily", "Against", "Guild", "Branch", "Transform"} do
        local row = ConfigData.TaskConfig["Get" .. kind .. "Task"](id)
        if row then return row.name end
    end
    return id
end

function events.GE_CC_TaskUpdate(event)
    local change, id = event.intParameter, event.intParameter1
    if change == TaskMgr.TaskEnum.update then
        local quest = event.msgParameter
        local hasBegun = quest.goalsList.Count > 0 and quest.goalsList[0].curCount > 0
        if quest.state == accepted and not hasBegun then Tell("Takes a quest: " .. NameOf(id)) end
    elseif change == TaskMgr.TaskEnum.finish then
        Diary.TellFeat("Finishes a quest: " .. NameOf(id))
    end
end

function events.GE_CC_TongJiUpdate(event)
    local change, bounty = event.intParameter, ConfigData.Table "t_tongjitask"[event.intParameter1]
    if change == TongJiMgr.TongJiEnum.accept then Tell("Hunts for a bounty: " .. bounty.name) end
    if change == TongJiMgr.TongJiEnum.getReward then Diary.TellFeat "Claims the bounty" end
end

function events.GE_CC_DungeonStartTimeDown(event)
    Tell(event.intParameter > 0 and event.intParameter .. " …" or "The fight begins")
end

function events.GE_SC_ARENA_ENTER()
    local fighters, me = ArenaMgr.Instance.ArenaFighters, PlayerData.Instance.RoleID
    local rival = fighters[0].RoleID == me and fighters[1] or fighters[0]
    Diary.TellAfter("Meets " .. Common.PlainText(CommonTools.BytesToString(rival.Name)) .. " in the arena")
end

function events.GE_SC_ARENA_CHALLENGE_RESULT(event)
    local result = event.msgParameter
    Diary.TellFeat((result.Result == 0 and "Wins" or "Loses") .. " the fight: rank " .. result.Rank)
end

return events
