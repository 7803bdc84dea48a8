-- Tells what happens to the player, each line from an event of the client. What belongs to one
-- feature stands in a file of its own beside this one, which returns such a table of events:
local topics = {"Belongings", "Shapes", "Letters", "Talk", "Company", "Quests", "Scenes", "Phone"}
local Diary = require "Lua/Play/Diary"
local Tell = Diary.Tell

local Story = {fallen = {}, experience = 0}

local function NameOfMap(id)
    return ConfigData.Table "t_map"[id].name
end

local function Own()
    return PlayerData.Instance.BaseAttr
end

-- Of whom an event tells.
local function ActorOf(event)
    return event.goParameter and event.goParameter:Get(CActorObject)
end

local events = {}

function events.GE_SC_ENTER_SCENE(event)
    if Story.map and Story.map ~= event.intParameter then Tell("On to " .. NameOfMap(event.intParameter)) end
    Story.map = event.intParameter
end

function events.GE_LOADSCENE_FINISH()
    local place = MapMgr.Instance.PlayerInitPos
    Tell(string.format("Enters %s at %.0f, %.0f", NameOfMap(MapMgr.Instance.EnterMapId), place.x, place.y))
end

-- Experience comes in a message of its own: Update tells all in one line.
function events.GE_MONSTER_DEATH(event)
    local actor = ActorOf(event)
    if actor then table.insert(Story.fallen, actor.mBaseAttr.Name) end
    Story.due = Clock.realTime + 0.3
end

function events.GE_PLAYER_EXP(event)
    local gained = Own().Exp - event.longParameter
    local steps = ConfigData.Table "t_levelup"
    for level = math.max(event.intParameter, 1), math.min(Own().Level - 1, #steps) do
        gained = gained + steps[level].exp
    end
    if event.intParameter <= 0 then return end
    Story.experience = Story.experience + gained
    local shown = EventParameter.Get()
    shown.intParameter = math.floor(gained)
    CoreEntry.gEventMgr:TriggerEvent(GameEvent.GE_TYPE_EXP, shown)
end

function events.GE_PLAYER_LV()
    Tell("Level " .. Own().Level)
end

function events.GE_PLAYER_DEATH(event)
    local actor = ActorOf(event)
    if actor and actor:IsLocalPlayer() then Tell "Falls, and gets up again" end
end

-- A plant that goes after the player has reached for it; others go out of sight.
function events.GE_CS_SEND_COLLECT(event)
    Story.plant = event.longParameter
end
function events.GE_SC_REMOVE_COLLECTION(event)
    if event.longParameter == Story.plant then Tell "Gathers a herb" end
end

function Story:InitPlayerData()
    if self.listens then return end
    self.listens = true
    local all = {events}
    for _, topic in ipairs(topics) do all[#all + 1] = require("Lua/Play/" .. topic) end
    for _, told in ipairs(all) do
        for name, tell in pairs(told) do
            CoreEntry.gEventMgr:AddListener(GameEvent[name], function(_, event) tell(event) end, false)
        end
    end
end

function Story:Reset()
    Diary.lines = {}
    self.fallen, self.experience, self.map, self.due = {}, 0, nil, nil
end

function Story:Update()
    if not self.due or Clock.realTime < self.due then return end
    local line = "A " .. table.concat(self.fallen, " and a ") .. (#self.fallen == 1 and " falls" or " fall")
    Tell(line .. (self.experience > 0 and ": " .. math.floor(self.experience) .. " experience" or ""))
    self.fallen, self.experience, self.due = {}, 0, nil
end

return Story
