-- The connection to the game server that the player chose. When it can't be made or is lost, it is made again, unless
-- the server has ended it with a reason: then the player must log in anew. When somebody else plays now, he is asked.
-- A server may have moved, or be under maintenance: until one takes the player, the list of servers is fetched anew.
local Connection = {}
local pause = 1  -- seconds before another try
local listPause = 15  -- a slow list must be able to arrive
local taken = 1  -- the reason when somebody else logs in with the account

local function IsUpdating() return MapMgr.Instance.CurMapType == MapMgr.MapType.Map_None end

local function OnConnect(connected)
    Connection:OnResult(connected)
end

-- Where the link leads, or will.
local function Place()
    return NetLogicGame.Instance:GetNowConnectHost() .. ":" .. NetLogicGame.Instance:GetNowConnectPort()
end

-- Who goes to another server, or comes back, closes the link himself: that is no loss. These events tell of real ones.
local function EndCrossing() NetLogicGame.Instance.IsCrossLinking = false end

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
        local function Listen(event, listener) CoreEntry.gEventMgr:AddListener(event, listener, false) end
        Listen(GameEvent.GE_SERVERLIST_FINISH, function() self:FindServer() end)
        Listen(GameEvent.GE_ReconnectEvent, EndCrossing)
        Listen(GameEvent.GE_EVENT_NET_RECONNECT_START, EndCrossing)
    end
    self.server, self.whenConnected, self.isListed = server, whenConnected, true
    VRN_NetReconnect.CloseReason = 0
    self:Connect()
end

-- Where it lies now, when it is still on the list. The next try goes there.
function Connection:FindServer()
    self.isListed = false
    for _, server in pairs(ServerList.Instance.ServersList) do
        if self.server and server.id == self.server.id then self.server, self.isListed = server, true end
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
    if IsUpdating() then return end
    if not connected then return self:TryLater() end
    if self.state == "connecting" then self.home = Place() end
    if Place() == self.home then EndCrossing() end
    self.state = "connected"
    if self.whenConnected then self.whenConnected() end
end

function Connection:TryLater()
    self.state = "waiting"
    self.due = Clock.realTime + pause
    if not self.fetched or Clock.realTime >= self.fetched + listPause then self:FetchServers() end
    local waitedForList = self.waitsForList
    self.waitsForList = not self.isListed
    if self.waitsForList and not waitedForList then
        Common.ShowTips(self.server.name .. " isn't on the list of servers. Waiting until it is")
    end
end

function Connection:OnLost()
    local reason = VRN_NetReconnect.CloseReason
    if reason <= 0 then
        self:TryLater()
        return Common.ShowTips(Common.GetDoc(1105))
    end
    self.state = reason == taken and "taken" or "leaving"
    print("The server has ended this login, reason " .. reason ..
          (reason == taken and ": somebody else logs in with this account" or ""))
end

-- Which of the two goes on is for them to settle. A panel that opened, or a map that was loading, may have hidden the
-- question.
function Connection:Ask()
    local map = MapMgr.Instance
    if map.IsLoading or CoreEntry.netMgr.Reconnect:IsTipsDialogShow() then return end
    local function Answer(state)
        return function() if self.state == "taken" then self.state = state end end
    end
    local isInGame = map.CurMapType > MapMgr.MapType.Map_SelectRole
    Common.ShowTipDlg(Common.GetDoc(1), Common.GetDoc(1106), Answer "leaving", Answer "declined", Common.GetDoc(1107),
                      isInGame and Common.GetDoc(1108) or nil)
end

-- For the login panel. Who has said no comes there when he takes the phone out again: he is asked once more.
function Connection:MustAsk()
    if self.state == "declined" then self.state = "taken" end
    return self.state == "taken"
end

-- Back to the login panel, which connects anew.
function Connection:Leave()
    local map = MapMgr.Instance
    if map.IsLoading then return end
    self.state = "ended"
    if map.CurMapType ~= MapMgr.MapType.Map_Login then return CoreEntry.netMgr.Reconnect:RequestToLogin() end
    MainPanelMgr.Instance:GetPanel "LoginPanel":GetEnvTable().logic:Begin()
end

-- However the link was lost, it shows here; the client then resumes the old login by itself.
function Connection:Update()
    -- An update closes the link on purpose, and the login panel connects again afterwards. When somebody else has logged
    -- in with the account, the player must still be asked.
    if IsUpdating() then
        if self.state ~= "taken" and self.state ~= "declined" then self.state = "ended" end
        return
    end
    local isCrossing = NetLogicGame.Instance.IsCrossLinking
    if self.state == "connected" and not CoreEntry.netMgr:IsNetConnectted() and not isCrossing then self:OnLost() end
    if self.state == "taken" then self:Ask() end
    if self.state == "leaving" then self:Leave() end
    if self.state == "waiting" and Clock.realTime >= self.due then self:Connect() end
end

return Connection
