-- Wears the best that the bag holds.
local common, worn = BagType.ITEM_BAG_TYPE_COMMON, BagType.ITEM_BAG_TYPE_EQUIP
local pause = 2  -- seconds
local due = 0

local function Quality(id)
    local row = ConfigData.Table "t_equip"[id]
    return row and row.quality or 0
end

return function(now)
    if now < due then return end
    due = now + pause
    local bag = ModelManager.BagDataModel
    for pos, item in pairs(bag:In(common).ItemInfos) do
        local row = ConfigData.Table "t_equip"[item.ID]
        if row and row.quality > Quality(bag:In(worn):GetItemID(row.pos)) then
            return BagData.Instance:SendSwapItemRequest(common, pos, worn, row.pos)
        end
    end
end
