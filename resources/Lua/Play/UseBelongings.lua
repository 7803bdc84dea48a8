-- Puts on better equipment from the bag. Discards equipment that is no better than what the player wears, or the bag would be
-- full after some hours. Potions are for auto-fight.
local common, worn = BagType.ITEM_BAG_TYPE_COMMON, BagType.ITEM_BAG_TYPE_EQUIP
local pause = 2  -- seconds
local due = 0

local function Quality(id)
    local row = ConfigData.Table "t_equip"[id]
    return row and row.quality or -1
end

return function(now)
    if now < due then return false end  -- the answer to the last step may be on its way, and change what is where in the bag
    due = now + pause
    local bag, useless = ModelManager.BagDataModel, nil
    for pos, item in pairs(bag:In(common).ItemInfos) do
        local row = ConfigData.Table "t_equip"[item.ID]
        if row and row.quality > Quality(bag:In(worn):GetItemID(row.pos)) then
            bag:Swap(common, pos, worn, row.pos)
            return true
        end
        useless = row and item or useless
    end
    if not useless then return false end
    bag:Discard(useless)
    return true
end
