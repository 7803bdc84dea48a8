-- Tells on the console what happens to the player, each line from an event of the client.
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
    if Story.map and Story.map ~= event.intParameter then print("Through the portal to " .. NameOfMap(event.intParameter)) end
    Story.map = event.intParameter
end

function events.GE_LOADSCENE_FINISH()
    local place = MapMgr.Instance.PlayerInitPos
    print(string.format("Enters %s at %.0f, %.0f", NameOfMap(MapMgr.Instance.EnterMapId), place.x, place.y))
end

-- The experience comes in a message of its own, before or after the death: Update tells both in one line.
function events.GE_MONSTER_DEATH(event)
    local actor = ActorOf(event)
    if actor then table.insert(Story.fallen, actor.mBaseAttr.Name) end
    Story.due = Clock.realTime + 0.3
end

function events.GE_PLAYER_EXP(event)
    local gained = Own().Exp - event.longParameter
    for level = event.intParameter, Own().Level - 1 do
        local row = ConfigData.Table "t_levelup"[level]
        gained = gained + (row and row.exp or 0)
    end
    if event.intParameter > 0 then Story.experience = Story.experience + gained end
end

function events.GE_PLAYER_LV()
    print("Level " .. Own().Level)
end

function events.GE_PLAYER_DEATH(event)
    local actor = ActorOf(event)
    if actor and actor:IsLocalPlayer() then print "Falls, and gets up again" end
end

function events.GE_ITEM_DROP(event)
    local item = ConfigData.Table "t_item"[event.intParameter]
    if item then print("Finds: " .. item.name) end
end

function Story:InitPlayerData()
    if self.listens then return end
    self.listens = true
    for name, tell in pairs(events) do
        CoreEntry.gEventMgr:AddListener(GameEvent[name], function(_, event) tell(event) end, false)
    end
end

function Story:Reset()
    self.fallen, self.experience, self.map, self.due = {}, 0, nil, nil
end

function Story:Update()
    if not self.due or Clock.realTime < self.due then return end
    local line = "A " .. table.concat(self.fallen, " and a ") .. (#self.fallen == 1 and " falls" or " fall")
    if self.experience > 0 then line = line .. ": " .. math.floor(self.experience) .. " experience" end
    print(line)
    self.fallen, self.experience, self.due = {}, 0, nil
end

return Story
