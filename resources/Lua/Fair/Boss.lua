-- The cameras of a boss fight: as long as the boss is there, the camera shows first his entrance and then the fight.
local boss = 2004  -- t_monster

local wasThere = false
function OnTick()
    local isThere = CoreEntry.gActorMgr:GetActorByConfigID(boss) ~= nil
    if isThere == wasThere then return end
    wasThere = isThere
    if isThere then VRN_CameraBossProcess.FollowToRotate() else VRN_CameraBossProcess.FocusToFollow() end
end
