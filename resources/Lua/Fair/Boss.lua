-- The cameras of a boss fight. When the player comes near for the first time, the boss makes its entrance: the timeline of
-- this object plays, and the camera goes round the boss. During the fight the camera stays behind the player and looks at
-- the boss. It follows the player again when the player leaves, or when the boss is gone.
local boss = 2004        -- t_monster
local near, far = 8, 11  -- metres. The fight begins within `near`, and ends beyond `far`

local fights, hasEntered = false, false

-- False while the camera shows another boss.
local function IsCameraFree() return CoreEntry.gCameraMgr.MainCamera:Get(CameraFollow) ~= nil end

-- The boss cameras look at the first object with the tag "boss". Another boss that comes into sight has this tag, too.
local function LookAt(actor)
    while SceneObject.FindTagged "boss" do SceneObject.FindTagged("boss").tag = "monster" end
    actor.object.tag = "boss"
end

function OnTick()
    if MapMgr.Instance.IsLoading then  -- the next map may use the same scene, which isn't loaded again then
        fights, hasEntered = false, false
        return self:Get(Timeline):Stop()
    end
    local player, actor = CoreEntry.gActorMgr.MainPlayer, CoreEntry.gActorMgr:GetActorByConfigID(boss)
    local away = player and actor and Vector3.Distance(player:GetPosition(), actor:GetPosition()) or far
    if fights and away >= far then
        fights = false
        VRN_CameraBossProcess.FocusToFollow()
    elseif not fights and away < near and not actor:IsDeath() and IsCameraFree() then
        fights = true
        if hasEntered then
            VRN_CameraBossProcess.FollowToFocus()
        else
            hasEntered = true
            self:Get(Timeline):Play()
            VRN_CameraBossProcess.FollowToRotate()
        end
    end
    if fights then LookAt(actor) end
end
