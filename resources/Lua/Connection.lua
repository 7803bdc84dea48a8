-- The connection to the game server that the player chose. When it can't be made or is lost, it is made again, unless
-- the server has ended it with a reason: then the player must log in anew, and does so unless somebody else plays now.
local Connection = {}
local pause = 1  -- seconds before another try
local taken = 1  -- the reason when somebody else logs in with the account

function Connection:Open(server)
    if not self.listens then
        self.listens = true
        CoreEntry.gEventMgr:AddListener(GameEvent.GE_ConnectedGame, function(_, result)
            self:OnResult(result.objParameter)
        end, false)
    end
    self.server = server
    VRN_NetReconnect.CloseReason = 0
    self:Connect()
end

function Connection:Connect()
    self.state = "connecting"
    -- An unknown host raises an error.
    local ok, reason = pcall(function()
        NetLogicGame.Instance:connectGame(self.server.ip, self.server.port)
    end)
    if not ok then
        print("The game server " .. self.server.ip .. " can't be found: " .. reason)
        self:TryLater()
    end
end

function Connection:OnResult(connected)
    if connected then
        self.state = "connected"
    else
        self:TryLater()
    end
end

function Connection:TryLater()
    self.state = "waiting"
    self.due = Clock.realTime + pause
end

function Connection:OnLost()
    local reason = VRN_NetReconnect.CloseReason
    if reason <= 0 then return self:TryLater() end
    self.state = reason == taken and "ended" or "leaving"
    print("The server has ended this login, reason " .. reason ..
          (reason == taken and ": somebody else logs in with this account" or ""))
end

-- Back to the login panel, which connects anew.
function Connection:Leave()
    local map = MapMgr.Instance
    if map.IsLoading then return end
    self.state = "ended"
    if map.CurMapType ~= MapMgr.MapType.Map_Login then return CoreEntry.netMgr.Reconnect:RequestToLogin() end
    VRN_NetReconnect.CloseReason = 0
    self:TryLater()
end

-- However the link was lost, it shows here; the client then resumes the old login by itself.
function Connection:Update()
    if self.state == "connected" and not CoreEntry.netMgr:IsNetConnectted() then self:OnLost() end
    if self.state == "leaving" then self:Leave() end
    if self.state == "waiting" and Clock.realTime >= self.due then self:Connect() end
end

return Connection
