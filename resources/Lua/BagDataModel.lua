-- The player's bags: items by bag and position.
local Bag = {items = {}}

function Bag:Reset()
    self.items = {}
end

function Bag:Put(bag, pos, item)
    item.Bag, item.Pos = bag, pos
    self.items[bag] = self.items[bag] or {}
    self.items[bag][pos] = item
end

function Bag:GetItemInfo(bag, pos)
    return self.items[bag] and self.items[bag][pos]
end

function Bag:GetItemInfoByUID(uid)
    for _, items in pairs(self.items) do
        for _, item in pairs(items) do
            if item.UID == uid then return item end
        end
    end
end

function Bag:GetItemNumber(bag, pos)
    local item = self:GetItemInfo(bag, pos)
    return item and item.Count or 0
end

return Bag
