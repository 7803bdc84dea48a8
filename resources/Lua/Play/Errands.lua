-- Habits of the sample player that a person starts with a button: `Do` takes one step of a habit. `Follow` follows the
-- quests until the person uses the joystick or taps on the scene.
local habits = Read "Lua/Play/Habits"
local Errands = {follows = false}
local failed = "A habit of the sample player failed"

function Errands:Do(name)
    if not Guard(failed, habits[name], Clock.now, true) then Common.ShowTips "There is nothing to do" end
end

local function Set(follows)
    Errands.follows, Errands.asked = follows, follows
    local main = Common.MainPanel()
    if main then main:ShowQuest() end
end

-- Ends whatever the player does by itself.
function Errands:Stop()
    Set(false)
    local player = CoreEntry.gActorMgr.MainPlayer
    if player then player:StopMove(true) end
    PlayerData.Instance:StopMove()  -- also ends a journey to another map
    CoreEntry.gAutoAIMgr.AutoFight = false
    TaskMgr.Instance:ResetTaskPos()  -- during a run to a quest's place the player doesn't strike back
end

function Errands:Follow(follows)
    if self.follows == follows then return end
    if follows then Set(true) else self:Stop() end
    Common.ShowTips(follows and "Following the quests" or "No longer following the quests")
end

function Errands:InitPlayerData()
    if self.listens then return end
    self.listens = true
    local function TakesOver()
        local player = CoreEntry.gActorMgr.MainPlayer
        if player and not player:IsDeath() then self:Follow(false) end  -- a dead player's tap only asks for a revival
    end
    for _, event in ipairs {GameEvent.GE_JOYSTICK_DOWN, GameEvent.GE_CC_MyTakeAction} do
        CoreEntry.gEventMgr:AddListener(event, TakesOver, false)
    end
    -- When a quest dungeon is won, native code begins a run for the main quest. It ends with the dungeon.
    CoreEntry.gEventMgr:AddListener(GameEvent.GE_BEGIN_LOADSCENE, function() TaskMgr.Instance:ResetTaskPos() end, false)
end

-- A clip of a cutscene (AutoCombatAndTask) stops and continues the run to the quests.
local interrupted = false
function ConfigData.TaskConfig.AutoTaskStop()
    interrupted = interrupted or Errands.follows
    Errands:Follow(false)
end
function ConfigData.TaskConfig.AutoTaskContinue()
    if interrupted then Errands:Follow(true) end
    interrupted = false
end

function Errands:Reset() self.follows, interrupted = false, false end

local function IsFree()
    local map, player = MapMgr.Instance, CoreEntry.gActorMgr.MainPlayer
    return player and not player:IsDeath() and not map.IsLoading and not map.IsSwtichMap and
               not ArenaMgr.Instance.IsArenaFight and PlotAniMgr.Instance.CurID == 0
end

function Errands:Update()
    if not self.follows or not IsFree() then return end
    Guard(failed, function()
        local now, asked = Clock.now, self.asked
        if habits.PickUpLoot(now) then return end
        self.asked = false
        habits.FollowQuests(now, asked)
    end)
end

return Errands
