-- Actions that take a while, such as gathering: Common.ShowSliderProgress("Gathering", 1500, whenDone) shows a bar on the
-- main panel, and calls `whenDone` after 1.5 seconds. The bar disappears when the player stops gathering, or begins
-- something new: `whenDone` is never called then.
local Progress = {}

function Common.ShowSliderProgress(title, milliseconds, whenDone)
    Progress.title, Progress.seconds, Progress.whenDone = title, milliseconds / 1000, whenDone
    Progress.ends = Clock.now + Progress.seconds
end

local function Show(title, done)
    local panels = MainPanelMgr.Instance
    if panels:IsShow "UIMain" then panels:GetPanel "UIMain":GetEnvTable().logic:ShowAction(title, done) end
end

function Progress:Update()
    if not self.ends then return end
    local player, left = CoreEntry.gActorMgr.MainPlayer, self.ends - Clock.now
    local gathers = player and player.curActorState == ACTOR_STATE.AS_COLLECT
    if left > 0 and gathers then return Show(self.title, 1 - left / self.seconds) end
    local tell = left <= 0 and self.whenDone
    self:Reset()
    Show(nil)
    if tell then tell() end
end

function Progress:Reset()
    self.ends, self.whenDone = nil, nil
end

return Progress
