-- What takes a while, one thing at a time: Common.ShowSliderProgress("Gathering", 1500, whenDone). A new one takes
-- the place of the old, which never tells of its end.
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
