-- Plays the timeline of this object when the player stops near it. Players who run past aren't held up.
local near = 2

local last, wasNear, plays = Vector3.zero, false, false
function OnTick()
    local player, timeline = CoreEntry.gActorMgr.MainPlayer, self:Get(Timeline)
    if MapMgr.Instance.IsLoading then  -- the next map may use the same scene, which isn't loaded again then
        wasNear = false
        return timeline:Stop()
    end
    if player == nil then return end
    local place = player:GetPosition()
    local stands = wasNear or Vector3.Distance(place, last) == 0
    local isNear = stands and Vector3.Distance(place, self.node.position) < near
    if isNear and not wasNear then timeline:Play() end
    last, wasNear = place, isNear
    self.node:Child("Talk").object:SetActive(isNear)  -- nobody talks to a player who has left
    -- Lets the player stand again at the end: in the pose of the last clip, a mount would stay visible after a ride. During
    -- a cutscene the pose may be the cutscene's own.
    local hasEnded = plays and not timeline.isPlaying
    plays = timeline.isPlaying
    if hasEnded and PlotAniMgr.Instance.CurID == 0 and player.curActorState == ACTOR_STATE.AS_STORY_PLAY_ANIM_LOOP then
        player:ChangeState(ACTOR_STATE.AS_STAND)
    end
end
