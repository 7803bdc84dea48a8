-- Story lines about items that the player picks up, puts on, uses or throws away.
local Diary = Read "Lua/Play/Diary"
local Tell, WithArticle = Diary.Tell, Diary.WithArticle
local Items = Read "Lua/Bag/Items"
local RowOf = Items.Row
local events = {}

local function NameOf(id)
    return RowOf(id).name:lower()
end

local lying = {}
function events.GE_OBJ_ITEM_ENTER(event) lying[event.objParameter.Guid] = event.objParameter.ConfigID end
function events.GE_OBJ_ITEM_LEAVE(event) lying[event.longParameter] = nil end
function events.GE_OBJ_CLEAR() lying = {} end
function events.GE_ITEM_PICKUP(event)
    local answers = event.msgParameter.Data
    for i = 0, answers.Count - 1 do
        local item = lying[answers[i].ID]
        if answers[i].Result == 0 and item then
            local colour = UiUtil.GetQualitycolor(RowOf(item).quality or 0)
            local article, name = WithArticle(NameOf(item)):match "^(%l+) (.*)"
            Tell(string.format("Picks up %s <color=#%s>%s</color>", article, colour, name))
        end
    end
end

-- The reward of a quest.
function events.GE_CC_QuestRewardResult(event)
    for _, item in pairs(event.msgParameter.itemList) do Items.ShowGain(item.itemId, item.count) end
end

function events.GE_BAG_USE_ITEM(event)
    if event.intParameter ~= 0 then return end
    local id = event.intParameter1
    local isPotion = RowOf(id).main == 1 and RowOf(id).sub == 2
    Tell((isPotion and "Drinks " or "Uses ") .. WithArticle(NameOf(id)))
end

local function OnWorn(event)
    if event.intParameter == BagType.ITEM_BAG_TYPE_EQUIP then
        Tell("Puts on " .. WithArticle(NameOf(tonumber(event.stringParameter))))
    end
end
events.GE_BAG_ITEM_ADD = OnWorn
events.GE_BAG_ITEM_UPDATE = OnWorn

function events.GE_BAG_ITEM_DEL(event)
    local isGone = event.intParameter2 == 1  -- otherwise it has only moved
    local equipment = ConfigData.Table "t_equip"[event.longParameter2]
    if isGone and equipment then Tell("Throws away " .. WithArticle(equipment.name:lower())) end
end

return events
