-- Plays the timeline of this object when the player stops near it. Players who run past aren't held up.
local near = 2

local last, wasNear, plays = Vector3.zero, false, false
function OnTick()
    local player, timeline = CoreEntry.gActorMgr.MainPlayer, self:Get(Timeline)
    if player == nil then return end
    local place = player:GetPosition()
    local stands = wasNear or Vector3.Distance(place, last) == 0
    local isNear = stands and Vector3.Distance(place, self.node.position) < near
    if isNear and not wasNear then timeline:Play() end
    last, wasNear = place, isNear
    -- The last clip would hold the player in a pose, in which nobody gets off a mount. Cutscenes end their poses themselves.
    local hasEnded = plays and not timeline.isPlaying
    plays = timeline.isPlaying
    if hasEnded and PlotAniMgr.Instance.CurID == 0 and player.curActorState == ACTOR_STATE.AS_STORY_PLAY_ANIM_LOOP then
        player:ChangeState(ACTOR_STATE.AS_STAND)
    end
end
