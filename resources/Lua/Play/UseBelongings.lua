-- Puts on better equipment from the bag, and discards equipment that is no better, or the bag would be full after some
-- hours. When a person pressed the button, nothing is discarded: if there is nothing to put on, a hurt player drinks a
-- potion. Without the button, only auto-fight drinks potions.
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
    if now < due and not asked then return false end
    due = now + pause
    local bag = ModelManager.BagDataModel
    for pos, item in pairs(bag:In(common).ItemInfos) do
        local row = ConfigData.Table "t_equip"[item.ID]
        if row and row.quality > Quality(bag:In(worn):GetItemID(row.pos)) then
            BagData.Instance:SendSwapItemRequest(common, pos, worn, row.pos)
            return true
        elseif row and not asked then
            BagData.Instance:SendDiscardItemRequest(common, pos)
            return true
        end
    end
    return asked and Drink(bag)
end
