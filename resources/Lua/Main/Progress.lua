-- Actions that take a while, such as gathering: Common.ShowSliderProgress("Gathering", 1500, whenDone) calls `whenDone`
-- after 1.5 seconds. A new action replaces the current one, whose `whenDone` is then never called.
local Progress = {}

function Common.ShowSliderProgress(title, milliseconds, whenDone)
    Progress.ends, Progress.whenDone = Clock.now + milliseconds / 1000, whenDone
end

function Progress:Update()
    if not self.ends or Clock.now < self.ends then return end
    local tell = self.whenDone
    self:Reset()
    if tell then tell() end
end

function Progress:Reset()
    self.ends, self.whenDone = nil, nil
end

return Progress
