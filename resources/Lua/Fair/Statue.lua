-- Shows the champion as a statue. In your game, ask the server who the champion is, and call ShowModel again when that
-- changes.
local statue, model, fashionWeapon, divineWeapon, weapon, wing, profession = 1, 101, 0, 0, 20001, 1, 1

function OnBegin()
    local champion = CommonTools.LoadStatus(statue)
    champion.node:SetParent(self.node, false)
    champion:ShowModel(model, fashionWeapon, divineWeapon, weapon, wing, profession)
end

-- Players can tap a statue.
local function OnClick(_, event)
    if event.intParameter == statue then Common.ShowTips "The champion of the arena" end
end
function OnActivate() CoreEntry.gEventMgr:AddListener(GameEvent.GE_CLICK_STATUS, OnClick, false) end
function OnDeactivate() CoreEntry.gEventMgr:RemoveListener(GameEvent.GE_CLICK_STATUS, OnClick) end
