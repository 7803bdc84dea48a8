-- Puts on better equipment from the bag. If there is none, and a person pressed the button, a hurt player drinks a
-- potion. Without the button, only auto-fight drinks potions. If there is nothing else to do, discards equipment that is
-- no better than what the player wears, or the bag would be full after some hours.
local common, worn = BagType.ITEM_BAG_TYPE_COMMON, BagType.ITEM_BAG_TYPE_EQUIP
local pause = 2  -- seconds
local due = 0

local function Quality(id)
    local row = ConfigData.Table "t_equip"[id]
    return row and row.quality or -1
end

local function Drink(bag)
    local own, potion = PlayerData.Instance.BaseAttr, bag:GetPotion()
    if not potion or own.CurHP >= own.MaxHP or bag:GetItemInfoCD(potion.UID) > 0 then return false end
    bag:SendUseItemRequest(potion.Bag, potion.Pos, 1, 0)
    return true
end

return function(now, asked)
    local waits = now < due  -- the answer to the last step may be on its way, and change what is where in the bag
    if waits and not asked then return false end
    due = now + pause
    local bag, useless = ModelManager.BagDataModel, nil
    for pos, item in pairs(bag:In(common).ItemInfos) do
        local row = ConfigData.Table "t_equip"[item.ID]
        if row and row.quality > Quality(bag:In(worn):GetItemID(row.pos)) then
            bag:Swap(common, pos, worn, row.pos)
            return true
        end
        useless = row and pos or useless
    end
    if asked and Drink(bag) then return true end
    if waits or not useless then return false end
    BagData.Instance:SendDiscardItemRequest(common, useless)
    return true
end
