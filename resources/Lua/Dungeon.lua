-- Starts dungeons of type 31: the client shows their monsters only after a countdown.
local Dungeon = {}
local heldBack = 31  -- the column "type" in t_map

local function Begin()
    local countdown, waiting = FubenTimeDown.instance, FubenMsgMgr.Instance.monsterList
    countdown.bStart = true
    for _, monster in pairs(waiting) do countdown:LoadModel(monster) end
    waiting:Clear()
end

function Dungeon:RegisterNetMsg()  -- called each time that a role enters the game
    if self.listens then return end
    self.listens = true
    local bus = CoreEntry.gEventMgr
    bus:AddListener(GameEvent.GE_BEGIN_LOADSCENE, function()
        if ConfigData.Table "t_map"[MapMgr.Instance.EnterMapId].type == heldBack then CoreEntry.enterFight() end
    end, false)
    bus:AddListener(GameEvent.GE_CC_DungeonStartTimeDown, function(_, event)
        if event.intParameter == 0 then Begin() end
    end, false)
    bus:AddListener(GameEvent.GE_MONSTER_LOADED, function(_, event)
        local row = ConfigData.Table "t_monster"[event.objParameter.ConfigID]
        if row and row.hpCount > 0 then bus:TriggerEvent(GameEvent.GE_FuBen_BossRefresh, nil) end  -- a boss has appeared
    end, false)
end

return Dungeon
