-- What panels show of items.
local Items = {}

-- Returns the row of an item or a piece of equipment.
function Items.Row(id) return ConfigData.Table "t_item"[id] or ConfigData.Table "t_equip"[id] end

-- Returns the name in the colour of the item's quality.
function Items.Name(id)
    local row = Items.Row(id)
    return row and string.format("<color=#%s>%s</color>", UiUtil.GetQualitycolor(row.quality or 0), row.name) or "?"
end

-- Returns the names of a reward such as {[10001] = 2, [20002] = 1}: "Small potion x2, Steel sword".
function Items.Names(reward)
    local names = {}
    for id, count in pairs(reward) do names[#names + 1] = Items.Name(id) .. (count > 1 and " x" .. count or "") end
    table.sort(names)
    return table.concat(names, ", ")
end

-- Shows what the player gets, in the same way as the client shows what the player picks up.
function Items.ShowGain(id, count)
    local tip = EventParameter.Get()
    tip.stringParameter, tip.intParameter = Items.Row(id).name .. " x" .. count, Items.Row(id).quality or 0
    CoreEntry.gEventMgr:TriggerEvent(GameEvent.GE_DROP_FLY_TIPS, tip)
end

function Items.Picture(id)
    local row = Items.Row(id)
    return AtlasManager.Instance:GetSprite(row and row.dmeshid:match "^[^#]*" or "ItemIco:Default")
end

-- Fills a slot (UI/Templates/Parts/Slot). Without an id it is empty.
function Items.Show(slot, id, count)
    slot.Icon.object:SetActive(id ~= nil)
    if id then slot.Icon.sprite = Items.Picture(id) end
    slot.Count.text = id and count > 1 and tostring(count) or ""
end

return Items
