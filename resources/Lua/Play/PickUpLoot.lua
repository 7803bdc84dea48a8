-- Walks to the player's drops. The client picks them up once they are in reach.
local patience = 8  -- seconds until a drop is given up: the server may have removed it without a message
local lying, goesTo = {}, nil
local due = 0  -- when the player starts for the drop again: a stun or a blow may have ended the walk

local function Listen(event, listener)
    CoreEntry.gEventMgr:AddListener(GameEvent[event], function(_, carried) listener(carried) end, false)
end

Listen("GE_OBJ_ITEM_ENTER", function(event)
    local drop = event.objParameter
    if drop.Owner == PlayerData.Instance.RoleID then
        lying[drop.Guid] = {x = drop.PosX / 1000, z = drop.PosY / 1000, seen = Clock.now}
    end
end)
Listen("GE_OBJ_ITEM_LEAVE", function(event) lying[event.longParameter] = nil end)
-- Result -3: the bag is full. The client doesn't ask again for this drop.
Listen("GE_ITEM_PICKUP", function(event)
    for _, answer in pairs(event.msgParameter.Data) do
        if answer.Result == -3 then lying[answer.ID] = nil end
    end
end)
Listen("GE_LOADSCENE_FINISH", function() lying, goesTo = {}, nil end)

return function(now, asked)
    local id, place = next(lying)
    if not id then return false end
    if now > place.seen + patience and not asked then
        lying[id] = nil
        return false
    end
    if id ~= goesTo or asked or now > due then
        goesTo, due = id, now + 1
        CoreEntry.gAutoAIMgr.AutoFight = false
        PlayerData.Instance:MoveToPos(Vector3(place.x, 0, place.z), 0, 0)
    end
    return true
end
