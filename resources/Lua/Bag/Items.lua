-- What panels show of items.
local Items = {}

-- Returns the row of an item or a piece of equipment.
function Items.Row(id) return ConfigData.Table "t_item"[id] or ConfigData.Table "t_equip"[id] end

-- Returns the name in the colour of the item's quality.
function Items.Name(id)
    local row = Items.Row(id)
    return row and string.format("<color=#%s>%s</color>", UiUtil.GetQualitycolor(row.quality or 0), row.name) or "?"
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
