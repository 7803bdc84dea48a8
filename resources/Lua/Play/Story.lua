-- Writes the story of the player to the console and to the role panel. Events of the client cause its lines. The
-- following files in this folder each return a table of such listeners, by the name of the event:
local topics = {"Belongings", "Shapes", "Letters", "Talk", "Company", "Quests", "Scenes", "Phone", "Fights"}
local Diary, Items = Read "Lua/Play/Diary", Read "Lua/Bag/Items"
local Tell = Diary.Tell

local Story = {}

local function Own()
    return PlayerData.Instance.BaseAttr
end

local function ActorOf(event)
    return event.goParameter and event.goParameter:Get(CActorObject)
end

local events = {}

function events.GE_BEGIN_LOADSCENE() Diary.Leave() end

function events.GE_LOADSCENE_FINISH()
    local place, map = MapMgr.Instance.PlayerInitPos, ConfigData.Table "t_map"[MapMgr.Instance.EnterMapId]
    Diary.Arrive(string.format("Enters %s at %.0f, %.0f", map.name, place.x, place.y))
end

function events.GE_MONSTER_DEATH(event)
    local actor = ActorOf(event)
    if actor then Diary.TellFallen(actor.mBaseAttr.Name) end
end

function events.GE_PLAYER_EXP(event)
    local gained = Own().Exp - event.longParameter
    local steps = ConfigData.Table "t_levelup"
    for level = math.max(event.intParameter, 1), math.min(Own().Level - 1, #steps) do
        gained = gained + steps[level].exp
    end
    if event.intParameter <= 0 then return end
    Diary.Gain(gained)
    local shown = EventParameter.Get()
    shown.intParameter = math.floor(gained)
    CoreEntry.gEventMgr:TriggerEvent(GameEvent.GE_TYPE_EXP, shown)
end

function events.GE_PLAYER_LV()
    Tell("Level " .. Own().Level)
end

-- Portals use the same request and answer: remember whether it was sent for a plant. The answer arrives when the
-- gathering is done.
function events.GE_CS_SEND_COLLECT(event)
    local plant = CoreEntry.gEntityMgr:GetCollectionByServerID(event.longParameter)
    Story.plant = plant and {id = event.longParameter, row = ConfigData.Table "t_collect"[plant.ConfigID]}
end
function events.GE_SC_STRUCT_DEFResult(event)
    local answer, plant = event.msgParameter, Story.plant
    if not plant or answer.cID ~= plant.id then return end
    Story.plant = nil
    if answer.result ~= 0 then return end
    Tell("Gathers " .. Diary.WithArticle(plant.row.name:lower()))
    for id, count in pairs(plant.row.items or {}) do Items.ShowGain(id, count) end
end

function Story:InitPlayerData()
    if self.listens then return end
    self.listens = true
    local all = {events}
    for _, topic in ipairs(topics) do all[#all + 1] = Read("Lua/Play/" .. topic) end
    for _, told in ipairs(all) do
        for name, tell in pairs(told) do
            CoreEntry.gEventMgr:AddListener(GameEvent[name], function(_, event) tell(event) end, false)
        end
    end
end

function Story:Reset()
    Diary.Reset()
    self.plant = nil
end

function Story:Update() Diary.Update() end

return Story
