-- The bag. A tap on an item shows what it does. The player can drag items to other slots, or to "Worn" to put them on.
local Items = Read "Lua/Bag/Items"
local common, worn = BagType.ITEM_BAG_TYPE_COMMON, BagType.ITEM_BAG_TYPE_EQUIP
local wornSlots = 2  -- for a weapon and a coat: the column "pos" in t_equip
local model = ModelManager.BagDataModel
local Bag = {}

function Bag:Refresh()
    local function Slots(bag, count)
        local slots = {}
        for pos = 0, count - 1 do slots[pos + 1] = {bag = bag, pos = pos} end
        return slots
    end
    self:List("Carried", Slots(common, model:In(common).Size), self.ShowSlot)
    self:List("Worn", Slots(worn, wornSlots), self.ShowSlot)
    self:ShowChosen()
end

function Bag:OnShow()
    self.chosen = nil
    self:Refresh()
end

function Bag:ShowSlot(row, slot)
    local item, touch = model:GetItemInfo(slot.bag, slot.pos), UIEventListener.Get(row.object)
    Items.Show(row, item and item.ID, item and item.Count)
    row.Chosen.object:SetActive(item ~= nil and item.UID == self.chosen)
    touch.onPointerClick = function()
        self.chosen = item and item.UID
        self:Refresh()
    end
    touch.onDrop = function()
        local dragged = self.dragged and model:GetItemInfoByUID(self.dragged)  -- it may have moved, or be used up
        if dragged then model:Swap(dragged.Bag, dragged.Pos, slot.bag, slot.pos) end
    end
    if self.dragged then return end  -- the drag still needs its functions, even if its cell shows an empty slot now
    -- Empty slots take no drags: there the player scrolls the list.
    local picture = self.ui.Dragged
    touch.onDragBegin = item and function()
        self.dragged, picture.sprite = item.UID, Items.Picture(item.ID)
    end
    touch.onDrag = item and function(_, event)
        picture.node.anchoredPosition = self.ui.Frame.node:LocalPoint(event.position, event.camera)
        picture.object:SetActive(true)
    end
    touch.onDragOut = item and function()
        self.dragged = nil
        picture.object:SetActive(false)
        self:Refresh()
    end
end

-- The chosen item may have moved, or be used up.
function Bag:Chosen() return self.chosen and model:GetItemInfoByUID(self.chosen) end

function Bag:ShowChosen()
    local item, ui = self:Chosen(), self.ui
    local carries = item and item.Bag == common or false
    ui.Name.text = item and Items.Name(item.ID) or ""
    ui.Effect.text = item and Items.Row(item.ID).text or "Tap an item to see what it does."
    ui.UseText.text = item and ConfigData.Table "t_equip"[item.ID] and "Put on" or "Use"
    ui.Use.object:SetActive(carries)
    ui.Discard.object:SetActive(carries)
end

Bag.clicks = {
    Use = function(self)
        local item = self:Chosen()
        local equipment = ConfigData.Table "t_equip"[item.ID]
        if equipment then return model:Swap(common, item.Pos, worn, equipment.pos) end
        local own, row = PlayerData.Instance.BaseAttr, Items.Row(item.ID)
        local isPotion = row.main == 1 and row.sub == 2
        if isPotion and own.CurHP >= own.MaxHP then return Common.ShowTips "You aren't hurt" end
        if model:GetItemInfoCD(item.UID) > 0 then return Common.ShowTips(Common.GetDoc(1502)) end
        model:SendUseItemRequest(common, item.Pos, 1, 0)
    end,
    Discard = function(self)
        local chosen = self:Chosen()
        Common.ShowTipDlg(Items.Row(chosen.ID).name, "Throw it away?", function()
            local item = model:GetItemInfoByUID(chosen.UID)  -- it may have moved meanwhile
            if item and item.Bag == common then model:Discard(item) end
        end, nil, "Throw away", "Keep", true)
    end,
}
Bag.events = {
    [GameEvent.GE_BAG_INFO] = Bag.Refresh,
    [GameEvent.GE_BAG_ITEM_ADD] = Bag.Refresh,
    [GameEvent.GE_BAG_ITEM_DEL] = Bag.Refresh,
    [GameEvent.GE_BAG_ITEM_UPDATE] = Bag.Refresh,
}

return Bag
