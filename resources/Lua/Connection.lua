-- The connection to the game server that the player chose. When it can't be made or is lost, it is made again, unless
-- the server has ended it with a reason: then the player must log in anew, and does so unless somebody else plays now.
-- A server may have moved, or be under maintenance: until one takes the player, the list of servers is fetched anew.
local Connection = {}
local pause = 1  -- seconds before another try
local listPause = 15  -- a slow list must be able to arrive
local taken = 1  -- the reason when somebody else logs in with the account

local function OnConnect(connected)
    Connection:OnResult(connected)
end

-- With the phone's channel the client wants to be told where the list lies.
local function ListPath()
    local settings = UpSetting.Instance
    local folder = settings:GetStringValue "ServerUrl"
    if folder == "" then folder = settings:GetStringValue "RootUrl" end
    return folder .. "ServerList.xml"
end

-- GE_SERVERLIST_FINISH tells that it is there.
function Connection:FetchServers()
    self.fetched = Clock.realTime
    ServerList.Instance:LoadServerList(ListPath())
end

-- `whenConnected` is called each time, until another one takes its place.
function Connection:Open(server, whenConnected)
    if not self.listens then
        self.listens = true
        CoreEntry.gEventMgr:AddListener(GameEvent.GE_SERVERLIST_FINISH, function() self:FindServer() end, false)
    end
    self.server, self.whenConnected = server, whenConnected
    VRN_NetReconnect.CloseReason = 0
    self:Connect()
end

-- Where it lies now, when it is still on the list. The next try goes there.
function Connection:FindServer()
    for _, server in pairs(ServerList.Instance.ServersList) do
        if self.server and server.id == self.server.id then self.server = server end
    end
end

function Connection:Connect()
    self.state = "connecting"
    -- An unknown host raises an error.
    local ok, reason = pcall(function()
        NetLogicGame.Instance:connectGame(self.server.ip, self.server.port)
        CoreEntry.netMgr:bindConnect(OnConnect)  -- told in both modes of OPEN_NEW_RECONNECT
    end)
    if not ok then
        print("The game server " .. self.server.ip .. " can't be found: " .. reason)
        self:TryLater()
    end
end

function Connection:OnResult(connected)
    if not connected then return self:TryLater() end
    self.state = "connected"
    if self.whenConnected then self.whenConnected() end
end

function Connection:TryLater()
    self.state = "waiting"
    self.due = Clock.realTime + pause
    if not self.fetched or Clock.realTime >= self.fetched + listPause then self:FetchServers() end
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
