-- Follows the quests: accepts one, goes to its goal, fights or gathers there, and hands it in.
local Aside, Beside = Read "Lua/Play/Aside", Read "Lua/Play/Beside"
local CurrentQuest = Read "Lua/Play/CurrentQuest"
local offered, accepted = 0, 1  -- states of a quest; the next one, 2, is "ready to hand in"
local gathers, isDungeon = 4, 14  -- values of the column "kind" in t_maintask
local pause = 1.5               -- seconds between two steps
local due, tries = 0, 0
local goal  -- the place of these tries
local lastMap  -- the map of the last step
local patience = 60
local rests = 0  -- no quests until this time, because the last step failed or the NPC had nothing to offer

-- The client calls this when the player has accepted another quest of the type that is being followed: take the next
-- step at once.
function Common.AutoTaskContinue() due = 0 end

-- Reads a place such as "1001,45,14": the map, x and z.
local function Place(text)
    local map, x, z = text:match "(%d+),(%d+),(%d+)"
    return tonumber(map), Vector3(tonumber(x), 0, tonumber(z))
end

-- When the player is attacked, the client starts auto-fight. This allows it for 6 seconds, then goes on with the quest.
local strikesBack
local function IsFighting()
    local fight, now = CoreEntry.gAutoAIMgr, Clock.now
    strikesBack = fight.AutoFight and (strikesBack or now) or nil
    if not strikesBack then return false end
    tries = 0  -- the fight has interrupted the run
    if now < strikesBack + 6 then return true end
    fight.AutoFight = false
    return false
end

local isRunning = {[ACTOR_STATE.AS_RUN] = true, [ACTOR_STATE.AS_RUN_ATTACK] = true}
local isStanding = {[ACTOR_STATE.AS_STAND] = true, [ACTOR_STATE.AS_STAND_ATTACK] = true}

-- Returns true when the player is within `near` metres of the place. Otherwise it makes the player run there, first to its own
-- side of the place, then to the place itself. Every third attempt leads to a point near the player's arrival on this map
-- instead, in case something blocks the path. After six attempts in vain, for example because a portal asks for a higher
-- level, the quests rest. The count starts again with another place, on the next map, after a fight on the way, and when a
-- person asks for the quests.
local function GoTo(place, near)
    local map, at = Place(place)
    local here, book = MapMgr.Instance.EnterMapId, TaskMgr.Instance
    if place ~= goal then tries, goal = 0, place end
    if here == map and NPCTools.Instance:bInAreaEx(at, near) then
        tries = 0
        return true
    end
    if IsFighting() or tries > 0 and isRunning[book.IsStandState] then return false end
    tries = tries + 1
    if tries > 6 then
        tries, rests = 0, Clock.now + patience
        return false
    end
    if tries == 1 and here == map and PlayerData.Instance:MoveToPos(Beside(at, 1.5), map, 0) then return false end
    if tries % 3 == 0 then at, map = Aside(), here end
    book:MoveToPos(at, map)
    return false
end

-- Friends who fight the same monster end up on one spot after a while. The player then goes to its own side of the monster, and
-- auto-fight goes on there.
local function GiveWay()
    local actors, me = CoreEntry.gActorMgr, CoreEntry.gActorMgr.MainPlayer
    local target = me:GetSelTarget()
    for _, other in pairs(target and actors:GetAllPlayerActors() or {}) do
        if other.ServerID ~= me.ServerID and Vector3.Distance(other.node.position, me.node.position) < 0.8 then
            return PlayerData.Instance:MoveToPos(Beside(target.node.position, 2), 0, 0)
        end
    end
end

local function Hunt(quest)
    local fight, book = CoreEntry.gAutoAIMgr, TaskMgr.Instance
    local map, at = Place(quest.row.place)
    local isHunting = fight.AutoFight and TaskMgr.RunTaskType == quest.type and book.goMapId == map and book.goPos == at
    if isHunting and MapMgr.Instance.EnterMapId == map then return GiveWay() end
    if not GoTo(quest.row.place, 4) then return end
    book:ChangeToUnTaskPos(at, map, quest.type)  -- the fight stays near this point
    fight.AutoFight = true
end

-- Goes to the player's own side of the plant first.
local beside  -- the plant where the player has done so
local function Gather(quest)
    local kind = tonumber(quest.row.questGoals:match "%d+")
    local plant = CoreEntry.gEntityMgr:GetCollectionByConfigID(kind)
    if not plant then return GoTo(quest.row.place, 4) end
    if IsFighting() then return end
    if not isStanding[TaskMgr.Instance.IsStandState] then
        due = Clock.now + 0.3  -- gathers as soon as the player arrives
        return
    end
    if beside == plant.ServerID then return CommonTools.RunToCollect(plant.ServerID) end
    beside = plant.ServerID
    PlayerData.Instance:MoveToPos(Beside(plant.node.position, 2), 0, 0)
end

-- Returns whether a person who follows the quests is typing, or has opened a window, such as the bag. They are all in
-- layer 2.
local function IsBusy()
    if not ModelManager.Errands.follows then return false end
    if InputField.edited then return true end
    for _, panel in pairs(t_MainPanelUI) do
        if panel.enumLayerType == 2 and MainPanelMgr.Instance:IsShow(panel.panelName) then return true end
    end
    return false
end

local function Talk(npc)
    local isThere = GoTo(ConfigData.Table "t_npc"[npc].place, 3) and not isRunning[TaskMgr.Instance.IsStandState]
    if not isThere or IsBusy() then return end  -- a talk closes all windows
    NPCTools.Instance:OpenNpcTk(npc, 0)
    due = due + 2.5  -- time to read
end

local function Dungeon(quest)
    if CPlayerObject.IsInDungeon() then
        -- After a revival the player is too far away to see the monsters: walk to them first.
        if not GoTo(quest.row.place, 12) then return end
        CoreEntry.gAutoAIMgr.AutoFight = true
        GiveWay()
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

-- A message about the quest may get lost. When the quest hasn't changed for a minute, ask the server for its state.
local stands, since
local function Watch(quest, now)
    local state = quest.type .. ":" .. quest.id .. ":" .. quest.state
    if state ~= stands then stands, since = state, now end
    if now < since + patience then return end
    since = now
    TaskMgr.Instance:Send_CS_QueryQuest()
end

-- Takes the next step. Returns false when that fails, for example because the quest's row names a missing NPC. The log
-- mentions it once for each quest.
local told = {}
local function Step(quest)
    local works, fault = pcall(ways[quest.type], quest)
    if not works and not told[quest.id] then
        told[quest.id] = true
        LogMgr.WriteLog(("The quest %d can't go on: %s"):format(quest.id, fault), LogMgr.LOG_TYPE.ERROR_LOG)
    end
    return works
end

return function(now, asked)
    local here = MapMgr.Instance.EnterMapId
    if asked then rests = 0 end
    if asked or here ~= lastMap then due, tries, lastMap = 0, 0, here end
    local quest = CurrentQuest()
    if not quest or now < rests then
        if TaskMgr.RunTaskType ~= 0 then TaskMgr.Instance:ResetTaskPos() end  -- else the player wouldn't strike back
        return false
    end
    -- Without a connection no portal or NPC answers, and the attempts would be in vain.
    if now < due or not CoreEntry.netMgr:IsNetConnectted() then return true end
    due = now + pause
    Watch(quest, now)
    local panels = MainPanelMgr.Instance
    if panels:IsShow "NPCCommonTkPanel" then
        local talk = panels:GetPanel "NPCCommonTkPanel":GetEnvTable().logic
        local offers = talk.ui.Do.object.activeSelf
        if not offers and quest.state ~= accepted then rests = now + patience end  -- the quest may be available later
        if offers then talk.ui.Do:Get(Button):Click() else talk:Close() end  -- "Goodbye" would end the run to the quests
    elseif not Step(quest) then
        rests = now + patience  -- the player follows other habits meanwhile
        return false
    end
    return true
end
