-- Actions that take a while: Common.ShowSliderProgress("Reading a letter", 1500, whenDone) shows a bar on the main panel,
-- and calls `whenDone` after 1.5 seconds, whatever the player does. Only a bar that begins while the player gathers ends
-- early, with the gathering: `whenDone` is never called then. Of several bars, the panel shows the newest one.
local Progress = {bars = {}}

local function IsGathering()
    local player = CoreEntry.gActorMgr.MainPlayer
    return player ~= nil and player.curActorState == ACTOR_STATE.AS_COLLECT
end

function Common.ShowSliderProgress(title, milliseconds, whenDone)
    local seconds, bars = milliseconds / 1000, Progress.bars
    bars[#bars + 1] = {title = title, seconds = seconds, ends = Clock.now + seconds, whenDone = whenDone,
                       gathers = IsGathering()}
end

local function Show(title, done)
    local main = Common.MainPanel()
    if main then main:ShowAction(title, done) end
end

function Progress:Update()
    if not self.bars[1] then return end
    local gathers, running, done = IsGathering(), {}, {}
    for _, bar in ipairs(self.bars) do
        if Clock.now >= bar.ends then
            done[#done + 1] = bar
        elseif gathers or not bar.gathers then
            running[#running + 1] = bar
        end
    end
    self.bars = running
    for _, bar in ipairs(done) do
        if bar.whenDone then Guard("the end of an action", bar.whenDone) end
    end
    local newest = self.bars[#self.bars]  -- `whenDone` may have begun it
    Show(newest and newest.title, newest and 1 - (newest.ends - Clock.now) / newest.seconds)
end

function Progress:Reset()
    self.bars = {}
end

return Progress
