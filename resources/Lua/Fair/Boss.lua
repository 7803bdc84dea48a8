-- The cameras of a boss fight. When the boss appears, the camera shows its entrance and then the fight. When the boss is
-- gone, the camera follows the player again.
local boss = 2004  -- t_monster

local wasThere = false
function OnTick()
    local isThere = CoreEntry.gActorMgr:GetActorByConfigID(boss) ~= nil
    if isThere == wasThere then return end
    wasThere = isThere
    if isThere then VRN_CameraBossProcess.FollowToRotate() else VRN_CameraBossProcess.FocusToFollow() end
end
