-- Asks once more for what the server refused, a little later: one thing at a time.
--
--     ModelManager.Retry:Later("The login is refused, code 3", function() LogIn() end)
local Retry = {}
local pause = 5  -- seconds

function Retry:Later(refusal, action)
    print(refusal .. ". Once more in " .. pause .. " seconds")
    self.due, self.action = Clock.realTime + pause, action
end

function Retry:Stop()
    self.action = nil
end

function Retry:Update()
    if not self.action or Clock.realTime < self.due then return end
    local action = self.action
    self.action = nil
    action()
end

return Retry
