-- Follows the quests: takes one from who has it, goes where its goal is, comes back and hands it in.
local Aside = Read "Lua/Play/Aside"
local CurrentQuest = Read "Lua/Play/CurrentQuest"
local offered, accepted = 0, 1  -- the states of a quest; then it is ready
local gathers, isDungeon = 4, 14  -- kinds of main quests
local pause = 1.5               -- seconds between two steps
local due, tries = 0, 0

-- When the one that the player runs for has been accepted.
function Common.AutoTaskContinue() due = 0 end

-- "map,x,z"
local function Place(text)
    local map, x, z = text:match "(%d+),(%d+),(%d+)"
    return tonumber(map), Vector3(tonumber(x), 0, tonumber(z))
end

-- Who is attacked strikes back; after a while there is something better to do.
local strikesBack
local function IsFighting()
    local fight, now = CoreEntry.gAutoAIMgr, Clock.realTime
    strikesBack = fight.AutoFight and (strikesBack or now) or nil
    if not strikesBack then return false end
    if now < strikesBack + 6 then return true end
    fight.AutoFight = false
    return false
end

local isRunning = {[ACTOR_STATE.AS_RUN] = true, [ACTOR_STATE.AS_RUN_ATTACK] = true}

-- True when the player is there; else he is on his way.
local function GoTo(place, near)
    local map, at = Place(place)
    local here, book = MapMgr.Instance.EnterMapId, TaskMgr.Instance
    if here == map and NPCTools.Instance:bInAreaEx(at, near) then
        tries = 0
        return true
    end
    if IsFighting() or isRunning[book.IsStandState] then return false end
    tries = tries + 1
    if tries % 3 == 0 then at, map = Aside(), here end
    book:MoveToPos(at, map)
    return false
end

local function Hunt(quest)
    local fight, book = CoreEntry.gAutoAIMgr, TaskMgr.Instance
    if fight.AutoFight and TaskMgr.RunTaskType == quest.type and book.goMapId == MapMgr.Instance.EnterMapId then return end
    if not GoTo(quest.row.place, 4) then return end
    local map, at = Place(quest.row.place)
    book:ChangeToUnTaskPos(at, map, quest.type)  -- the fight stays near this point
    fight.AutoFight = true
end

local function Gather(quest)
    local kind = tonumber(quest.row.questGoals:match "%d+")
    local plant = CoreEntry.gEntityMgr:GetCollectionByConfigID(kind)
    if not plant then return GoTo(quest.row.place, 4) end
    if not IsFighting() and TaskMgr.Instance.IsStandState == ACTOR_STATE.AS_STAND then CommonTools.RunToCollect(plant.ServerID) end
end

local function Talk(npc)
    if GoTo(ConfigData.Table "t_npc"[npc].place, 3) then NPCTools.Instance:OpenNpcTk(npc, 0) end
end

local function Dungeon(quest)
    if ConfigData.Table "t_map"[MapMgr.Instance.EnterMapId].type == 31 then
        -- Who has got up again stands too far away to see whom to fight.
        if GoTo(quest.row.place, 12) then CoreEntry.gAutoAIMgr.AutoFight = true end
    else
        FubenMsgMgr.Instance:Send_CS_EnterDungeonQuest(TaskMgr.Instance:GetCurTaskFbId(), 1)
        due = due + 10
    end
end

local function Work(quest)
    if quest.row.kind == gathers then return Gather(quest) end
    Hunt(quest)
end

local function FollowMain(quest)
    if quest.state ~= accepted then return Talk(quest.row.finishNpc) end
    if quest.row.kind == isDungeon then return Dungeon(quest) end
    Work(quest)
end

local function FollowDaily(quest)
    local book = TaskMgr.Instance
    if quest.state == accepted then return Work(quest) end
    if quest.state == offered then return book:Send_CS_AcceptQuest(quest.id) end
    book:Send_CS_FinishQuest(quest.id, 1, quest.type)
end

local function FollowBounty(quest)
    if quest.state == accepted then return Hunt(quest) end
    if quest.state == offered then return TongJiMgr.Instance:Send_CS_AcceptTongJi(quest.id) end
    TongJiMgr.Instance:Send_CS_GetTongJiReward(quest.id, 1)
end

local ways = {[OtherTaskType.Quest] = FollowMain, [OtherTaskType.TongJi] = FollowBounty, [OtherTaskType.Daily] = FollowDaily}

-- News may have got lost: who gets nowhere for long asks how the quest stands.
local patience = 60
local stands, since
local rests = 0  -- until then: who was to talk about the quest had nothing to say
local function Watch(quest, now)
    local state = quest.type .. ":" .. quest.id .. ":" .. quest.state
    if state ~= stands then stands, since = state, now end
    if now < since + patience then return end
    since = now
    TaskMgr.Instance:Send_CS_QueryQuest()
end

-- A step towards the quest. False, with one line in the log, when its row names something that is missing.
local told = {}
local function Step(quest)
    local works, fault = pcall(ways[quest.type], quest)
    if not works and not told[quest.id] then
        told[quest.id] = true
        LogMgr.WriteLog(("The quest %d can't go on: %s"):format(quest.id, fault), LogMgr.LOG_TYPE.ERROR_LOG)
    end
    return works
end

return function(now)
    local quest = CurrentQuest()
    if not quest or now < rests then return false end
    if now < due then return true end
    due = now + pause
    Watch(quest, now)
    local panels = MainPanelMgr.Instance
    if panels:IsShow "NPCCommonTkPanel" then
        local ui = panels:GetPanel "NPCCommonTkPanel":GetEnvTable().logic.ui
        local offers = ui.Do.object.activeSelf
        if not offers and quest.state ~= accepted then rests = now + patience end  -- later, perhaps
        (offers and ui.Do or ui.Close):Get(Button):Click()
    elseif not Step(quest) then
        rests = now + patience  -- the player does something else
        return false
    end
    return true
end
