-- The player's bags. This model handles the server's messages about them, and fills the bags of `BagData.Instance`, which
-- other scripts can read. Native code calls this model to read the bags, and gets each item as a table.
local Bag = {ready = {}, found = {}, changing = {}}
local common, worn, last = BagType.ITEM_BAG_TYPE_COMMON, BagType.ITEM_BAG_TYPE_EQUIP, BagType.ITEM_BAG_TYPE_NUM - 1

function Bag:Reset()
    self.ready, self.found, self.knowsAll, self.changing = {}, {}, false, {}
    for bag = 0, last do self:In(bag):Clear() end
end

-- A bag that the client doesn't know is always empty.
function Bag:In(bag) return BagData.Instance:GetBagInfo(bag) or BagInfo() end

local function Row(item)
    return item and {UID = item.UID, ID = item.ID, Count = item.Count, Bag = item.Bag, Pos = item.Pos}
end

-- ---- functions that native code calls

function Bag:GetItemInfo(bag, pos)
    return Row(self:In(bag):GetItemInfo(pos))
end

-- Called often, and the bags may hold thousands of items. Therefore `found` remembers where each item was. When an item
-- isn't there any more, all bags are searched, but only once after each change of a bag. Deletions don't count: the player
-- may sell hundreds of items at once.
function Bag:GetItemInfoByUID(uid)
    local known = self.found[uid]
    local item = known and self:In(known.Bag):GetItemInfo(known.Pos)
    if item and item.UID == uid then return Row(item) end
    if self.knowsAll then return end
    self.found, self.knowsAll = {}, true
    for bag = 0, last do
        for _, item in pairs(self:In(bag).ItemInfos) do
            if self.found[item.UID] then self.knowsAll = false end  -- the server is moving it
            self.found[item.UID] = item
        end
    end
    return Row(self.found[uid])
end

function Bag:GetItemNumber(bag, id)
    return self:In(bag):GetItemNumber(id)
end

function Bag:GetEquipName(pos)
    local row = ConfigData.Table "t_equip"[self:In(worn):GetItemID(pos)]
    return row and row.name or ""
end

-- Returns what a chat message shows for the item: a link with its name.
function Bag:GetChatDataItemInfoString(bag, pos)
    local id = self:In(bag):GetItemID(pos)
    return id == 0 and "" or ChatData.GetParamValue(ChatParamType.CHAT_PARAM_ITEM .. "," .. id)
end

-- Returns how many worn pieces belong to the suit.
function Bag:GetEquipCurGroupNum(suit)
    local pieces = 0
    for _, item in pairs(self:In(worn).ItemInfos) do
        local attributes = EquipDataMgr.Instance:EquipAttrInfo(item.UID)
        if attributes and attributes.groupId == suit then pieces = pieces + 1 end
    end
    return pieces
end

-- Items of one group share their waiting time. An item without a group has its own.
local function Group(row) return (row.groupcd or 0) > 0 and row.groupcd or -row.id end

-- Returns the seconds until the item can be used.
function Bag:GetItemInfoCD(uid)
    local item = self:GetItemInfoByUID(uid)
    local row = item and ConfigData.Table "t_item"[item.ID]
    return row and math.max((self.ready[Group(row)] or 0) - Clock.realTime, 0) or 0
end

-- Returns the potion that auto-fight drinks: the one that can be used first.
function Bag:GetPotion()
    local potion, least = nil, math.huge
    for _, item in pairs(self:In(common).ItemInfos) do
        local row = ConfigData.Table "t_item"[item.ID]
        local wait = row and row.main == 1 and row.sub == 2 and self:GetItemInfoCD(item.UID)
        if wait and wait < least then potion, least = item, wait end
    end
    return Row(potion)
end
Bag.GetPropPotion = Bag.GetPotion

-- On a slow network, a slot may hold another item by the time a request arrives. So when an item is moved or thrown away, its
-- slots accept nothing else until the server has answered. A server may refuse without an answer: then it takes 30 seconds.
local function IsChanging(bag, pos) return Clock.realTime < (Bag.changing[bag .. "," .. pos] or 0) end
local function SetChanging(bag, pos, changes)
    Bag.changing[bag .. "," .. pos] = changes and Clock.realTime + 30 or nil
end

function Bag:Swap(fromBag, fromPos, toBag, toPos)
    if IsChanging(fromBag, fromPos) or IsChanging(toBag, toPos) then return end
    SetChanging(fromBag, fromPos, true)
    SetChanging(toBag, toPos, true)
    BagData.Instance:SendSwapItemRequest(fromBag, fromPos, toBag, toPos)
end

function Bag:Discard(item)
    if IsChanging(common, item.Pos) then return end
    SetChanging(common, item.Pos, true)
    BagData.Instance:SendDiscardItemRequest(common, item.Pos)
end

function Bag:SendUseItemRequest(bag, pos, count, choice)
    if IsChanging(bag, pos) then return end
    BagData.Instance:SendUseItemRequest(bag, pos, count, choice)
end

-- ---- messages from the server

local told = {}

function told.S_QUERY_ITEM_RESULT(list)
    Bag.changing = {}  -- the answers may have got lost with the connection
    Bag:In(list.Bag):Init(list)
    BagData.TriggerEventBagInfo(list.Bag)
end

function told.S_ITEM_ADD(item)
    Bag:In(item.Bag):AddItem(item)
    BagData.TriggerEventItemAdd(item.Bag, item.Pos, item.ID, item.Count)
end

function told.S_ITEM_UPDATE(item)
    local bag = Bag:In(item.Bag)
    local old = bag:GetItemInfo(item.Pos)
    local more = item.Count - (old and old.Count or 0)
    bag:UpdateItem(item)
    BagData.TriggerEventItemUpdate(item.Bag, item.Pos, item.ID, more, item.Pos, item.ID, item.UID)
end

function told.S_ITEM_DEL(place)
    SetChanging(place.Bag, place.Pos, false)
    local bag = Bag:In(place.Bag)
    local item = bag:GetItemInfo(place.Pos)
    if not item then return end
    bag:DeleteItem(place.Pos)
    BagData.TriggerEventItemDel(1, place.Bag, place.Pos, item.UID, item.ID)
end

-- When the server hasn't refused, S_ITEM_DEL follows. Until then the slot still shows the item.
function told.S_DISCARD_ITEM_RESULT(discarded)
    if discarded.Result ~= 0 then SetChanging(discarded.Bag, discarded.Pos, false) end
end

function told.S_SWAP_ITEM_RESULT(swap)
    SetChanging(swap.SrcBag, swap.SrcPos, false)
    SetChanging(swap.DstBag, swap.DstPos, false)
    if swap.Result ~= 0 then return end
    local from, to = Bag:In(swap.SrcBag), Bag:In(swap.DstBag)
    local item, other = from:GetItemInfo(swap.SrcPos), to:GetItemInfo(swap.DstPos)
    from:DeleteItem(swap.SrcPos)
    to:DeleteItem(swap.DstPos)
    local function Put(moved, bag, number, pos)
        if not moved then return end
        moved.Bag, moved.Pos = number, pos
        bag:AddItem(moved)
    end
    Put(item, to, swap.DstBag, swap.DstPos)
    Put(other, from, swap.SrcBag, swap.SrcPos)
    -- Fires one event for each slot that has changed, the source slot first.
    if item and other then
        BagData.TriggerEventItemUpdate(swap.SrcBag, swap.SrcPos, other.ID, other.Count, item.Pos, item.ID, item.UID)
        BagData.TriggerEventItemUpdate(swap.DstBag, swap.DstPos, item.ID, item.Count, other.Pos, other.ID, other.UID)
    elseif item then
        BagData.TriggerEventItemDel(2, swap.SrcBag, swap.SrcPos, item.UID, item.ID)
        BagData.TriggerEventItemAdd(swap.DstBag, swap.DstPos, item.ID, item.Count)
    elseif other then
        BagData.TriggerEventItemAdd(swap.SrcBag, swap.SrcPos, other.ID, other.Count)
        BagData.TriggerEventItemDel(2, swap.DstBag, swap.DstPos, other.UID, other.ID)
    end
    if item and swap.DstBag == worn then
        CoreEntry.gAudioMgr:PlayUISound(900011)
        BagData.Instance:ShowEquipChange(item.ID)
    end
end

function told.S_USE_ITEM_RESULT(use)
    local row = ConfigData.Table "t_item"[use.ID]
    if use.Result == 0 and row then Bag.ready[Group(row)] = Clock.realTime + row.cd / 1000 end
    local event = EventParameter.Get()
    event.intParameter, event.intParameter1, event.intParameter2 = use.Result, use.ID, use.Count
    CoreEntry.gEventMgr:TriggerEvent(GameEvent.GE_BAG_USE_ITEM, event)
end

function told.S_EXPAND_BAG_RESULT(grown)
    if grown.Result ~= 0 then return end
    local bag = Bag:In(grown.Bag)
    local old = bag.Size
    bag.Size = grown.NewSize
    BagData.TriggerEventBagSize(grown.Bag, old, grown.NewSize)
end

local records = {
    S_QUERY_ITEM_RESULT = MsgData_sQueryItemResult, S_ITEM_ADD = MsgData_sItemAdd, S_ITEM_UPDATE = MsgData_sItemUpdate,
    S_ITEM_DEL = MsgData_sItemDel, S_SWAP_ITEM_RESULT = MsgData_sSwapItemResult, S_USE_ITEM_RESULT = MsgData_sUseItemResult,
    S_EXPAND_BAG_RESULT = MsgData_sExpandBagResult, S_DISCARD_ITEM_RESULT = MsgData_sDiscardItemResult,
}

function Bag:RegisterNetMsg()
    for name, tell in pairs(told) do
        Net:Bind(VRN_NetMsgDef[name], function(buffer)
            local record = records[name]()
            record:unpack(buffer)
            Bag.knowsAll = Bag.knowsAll and name == "S_ITEM_DEL"
            tell(record)
        end)
    end
end

return Bag
