-- What happens when the player taps a bonfire.
local function OnTouch() Common.ShowTips "You warm your hands at the fire" end

function OnActivate() CoreEntry.gEventMgr:AddListener(GameEvent.GE_TOUCH_BONFIRE, OnTouch, false) end
function OnDeactivate() CoreEntry.gEventMgr:RemoveListener(GameEvent.GE_TOUCH_BONFIRE, OnTouch) end
