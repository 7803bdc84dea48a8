-- The sample player. On each map it fights for a while, gathers a plant if there is one, then walks through a portal
-- to the next map. Its habits, such as following quests, take precedence. It rests while a person plays (WhoPlays.lua).
local AutoPlay = {kills = 0, plays = true}
-- Called in this order, each frame. A habit that returns true keeps the player busy: the rest is skipped in this frame.
local habits = {"WatchScenes", "LooksAtRole", "PickUpLoot", "UsePhone", "UseBelongings", "LearnSkills", "ReadLetters",
                "TalkAndTeamUp", "FightInArena", "FollowQuests"}
for i, name in ipairs(habits) do habits[i] = Read "Lua/Play/Habits"[name] end
ModelManager:Add("Answers", Read "Lua/Play/Answers")  -- added here: without the sample player, dialogs stay open

local Aside, WhoPlays = Read "Lua/Play/Aside", Read "Lua/Play/WhoPlays"
local killsPerMap = 6
local secondsPerMap = 90

-- Returns the map to which the portal with the lowest id leads, apart from this map. Returns nil when that portal asks for
-- a higher level: the player then fights on here.
local function NextMap()
    local here, first = MapMgr.Instance.EnterMapId, nil
    for id, portal in pairs(ConfigData.Table "t_portal") do
        if portal.targetMap ~= here and (not first or id < first.id) then first = portal end
    end
    return first and PlayerData.Instance.BaseAttr.Level >= first.limitLv and first.targetMap or nil
end

-- Returns the first object to gather that the client has loaded, or nil.
local function Plant()
    local plants = CoreEntry.gEntityMgr:GetAllCollections()
    return plants.Count > 0 and plants[0] or nil
end

local function Listen(event, listener)
    CoreEntry.gEventMgr:AddListener(event, listener, false)
end

function AutoPlay:InitPlayerData()
    if self.listens then return end
    self.listens = true
    Listen(GameEvent.GE_LOADSCENE_FINISH, function() self.arrived, self.kills = Clock.now, 0 end)
    Listen(GameEvent.GE_BEGIN_LOADSCENE, function() self:Reset() end)
    Listen(GameEvent.GE_MONSTER_DEATH, function()
        self.kills = self.kills + 1
        -- The client starts auto-fight when a monster attacks the player of an idle person. End it with the monster, or
        -- the player would go on to all others.
        local strikesBack = not self.plays and not ModelManager.Errands.follows and not CPlayerObject.IsInDungeon()
        if strikesBack then CoreEntry.gAutoAIMgr.AutoFight = false end
    end)
    Listen(GameEvent.GE_PLAYER_DEATH, function()
        if not ArenaMgr.Instance.IsArenaFight then self.reviveAt = Clock.now + 2 end
    end)
end

-- Waits while a person presses the talk's button: otherwise the talk would vanish under the finger.
local function Close(talk)
    talk:After(0.1, function()
        if talk.ui.Do:Get(Button).isPressed then Close(talk) else talk:Close() end
    end)
end

local function CloseWhatItOpened()
    Guard("The role panel", Read "Lua/Play/Habits".LooksAtRole, Clock.now)
    local panels = MainPanelMgr.Instance
    if panels:IsShow "NPCCommonTkPanel" then Close(panels:GetPanel "NPCCommonTkPanel":GetEnvTable().logic) end
end

function AutoPlay:Reset()
    self.arrived, self.leaves, self.reviveAt, self.gathers, self.back = nil, nil, nil, nil, nil
end

-- Returns whether it may play now. When a person takes over, whatever it has started ends, but only after a cutscene or an
-- arena fight: those move the player themselves. A panel that it has opened closes, because no key steers the player there.
function AutoPlay:HasTurn()
    WhoPlays.Tell()
    local plays = WhoPlays.Sample()
    if plays ~= self.plays then self.plays, self.changes = plays, true end
    if self.changes and PlotAniMgr.Instance.CurID == 0 and not ArenaMgr.Instance.IsArenaFight then
        self.changes = false
        ModelManager.Errands:Stop()
        self.arrived, self.kills, self.leaves, self.gathers, self.back = Clock.now, 0, nil, nil, nil
        if not plays then CloseWhatItOpened() end
    end
    return plays
end

function AutoPlay:Update()
    local map, fight, now = MapMgr.Instance, CoreEntry.gAutoAIMgr, Clock.now
    if not self.arrived or map.IsLoading or map.IsSwtichMap or not self:HasTurn() then return end
    if self.reviveAt then
        if now < self.reviveAt then return end
        local player = CoreEntry.gActorMgr.MainPlayer
        if player and player:IsDeath() then
            self.reviveAt, self.leaves = now + 3, nil  -- asks again after 3 seconds: the request may get lost
            return ModelManager.PlayerModel.PlayerRevive()
        end
        self.reviveAt = nil
    end
    if ModelManager.Answers.Question() then return end  -- a panel that a habit opens would hide the question
    for _, habit in ipairs(habits) do
        if Guard("A habit of the sample player failed", habit, now) then return end
    end
    if self.leaves then
        if now < self.leaves then return end
        -- Still on this map after 40 seconds: walk a few steps away, then start again for the portal.
        self.leaves = nil
        if not self.back then
            self.back, self.leaves = true, now + 5
            return PlayerData.Instance:MoveToPos(Aside(), 0, 0)
        end
    end
    if self.kills < killsPerMap and now < self.arrived + secondsPerMap or not NextMap() then
        if not fight.AutoFight then fight.AutoFight = true end
        return
    end
    fight.AutoFight = false
    local plant = Plant()
    if plant and not self.gathers then
        self.gathers = now
        CommonTools.RunToCollect(plant.ServerID)
    end
    if self.gathers and Plant() and now < self.gathers + 15 then return end
    self.leaves, self.back = now + 40, nil
    PlayerData.Instance:MovoToMap(NextMap())
end

return AutoPlay
