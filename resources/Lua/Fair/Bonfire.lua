-- What happens when the player taps a bonfire. The event reaches all bonfires of the map, so only the first one answers.
local function OnTouch()
    if SceneObject.FindTagged "bonfire" == self.object then Common.ShowTips "You warm your hands at the fire" end
end

function OnActivate() CoreEntry.gEventMgr:AddListener(GameEvent.GE_TOUCH_BONFIRE, OnTouch, false) end
function OnDeactivate() CoreEntry.gEventMgr:RemoveListener(GameEvent.GE_TOUCH_BONFIRE, OnTouch) end
