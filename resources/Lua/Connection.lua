-- The connection to the game server. When connecting fails or the connection is lost, this model connects again. When
-- the server closed it for a reason, the player returns to the login. If the reason is a login with the same account
-- elsewhere, a dialog asks the player first.
-- The server may have moved, or be under maintenance: between two attempts the server list is loaded again.
local Connection = {}
local pause = 1  -- seconds until the next attempt
local listPause = 15  -- seconds until the server list is loaded again; a slow download must be able to finish
local taken = 1  -- the server's reason when somebody else logs in with the account

local function IsUpdating() return MapMgr.Instance.CurMapType == MapMgr.MapType.Map_None end

local function OnConnect(connected)
    Connection:OnResult(connected)
end

-- Returns the address of the current connection, or of the one that is being made.
local function Place()
    return NetLogicGame.Instance:GetNowConnectHost() .. ":" .. NetLogicGame.Instance:GetNowConnectPort()
end

-- The client sets `IsCrossLinking` when the player leaves for a cross-server map, because it then closes the connection
-- on purpose. This ends that state: from then on a closed connection counts as lost.
local function EndCrossing() NetLogicGame.Instance.IsCrossLinking = false end

-- Returns the address of the server list. The client uses it only when players log in through the phone's channel (its
-- app store). Otherwise it finds the address in the settings by itself.
local function ListPath()
    local settings = UpSetting.Instance
    local folder = settings:GetStringValue "ServerUrl"
    if folder == "" then folder = settings:GetStringValue "RootUrl" end
    return folder .. "ServerList.xml"
end

-- The event GE_SERVERLIST_FINISH follows when the list is loaded.
function Connection:FetchServers()
    self.fetched = Clock.realTime
    ServerList.Instance:LoadServerList(ListPath())
end

-- Connects to `server`, a row of the server list. While the login panel is shown, `whenConnected` is called after each
-- successful connection.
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
    EndCrossing()
    self:Connect()
end

-- Looks for the server on the new list, because its address may have changed.
function Connection:FindServer()
    self.isListed = false
    for _, server in pairs(ServerList.Instance.ServersList) do
        if self.server and server.id == self.server.id then self:Use(server) end
    end
end

-- Returns whether the game waits for a connection.
function Connection:IsMissing() return self.state == "waiting" or self.state == "connecting" end

-- The next attempt connects to `server`. An attempt that is under way is given up when the address differs: the old
-- machine may be switched off, and then the attempt would take another 20 seconds.
function Connection:Use(server)
    local old = self.server
    self.server, self.isListed = server, true
    if self.state == "connecting" and (server.ip ~= old.ip or server.port ~= old.port) then self:Connect() end
end

function Connection:Connect()
    self.state = "connecting"
    -- An unknown host raises an error.
    local ok, reason = pcall(function()
        NetLogicGame.Instance:connectGame(self.server.ip, self.server.port)
        CoreEntry.netMgr:bindConnect(OnConnect)  -- the event GE_ConnectedGame would need OPEN_NEW_RECONNECT = 1
    end)
    if not ok then
        print("The game server " .. self.server.ip .. " can't be found: " .. reason)
        self:TryLater()
    end
end

function Connection:OnResult(connected)
    -- In the other states nobody waits for a connection. An attempt that was made before may still succeed.
    local isAwaited = self.state == "connecting" or self.state == "connected"
    if IsUpdating() or not isAwaited then return end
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
        Common.ShowTips(self.server.name .. " isn't on the list of servers. Waiting for it")
    end
end

function Connection:OnLost()
    Guard("The player's last lines", Read "Lua/Main/Chat".OnLost)
    local reason = VRN_NetReconnect.CloseReason
    if reason <= 0 then
        self:TryLater()
        return Common.ShowTips(Common.GetDoc(1105))
    end
    self.state = reason == taken and "taken" or "leaving"
    -- The connection stays closed on purpose until the player wants another one. With OPEN_NEW_RECONNECT = 0, the
    -- client would otherwise show its own dialog about the loss.
    NetLogicGame.Instance.IsCrossLinking = reason == taken
    print("The server has ended this login, reason " .. reason ..
          (reason == taken and ": somebody else has logged in with this account" or ""))
end

-- Asks whether to log in again although somebody else uses the account. Called each frame until there is an answer,
-- because a new panel or a map change hides the question.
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

-- Returns true when the login panel must wait for the player's answer before it logs in. Players who answered "Not
-- now" stay on the map without a connection. When they leave the application and come back to it, native code opens
-- the login panel, and they are asked again.
function Connection:MustAsk()
    if self.state == "declined" then self.state = "taken" end
    return self.state == "taken"
end

-- Returns to the login panel, which makes a new connection.
function Connection:Leave()
    local map = MapMgr.Instance
    if map.IsLoading then return end
    self.state = "ended"
    if map.CurMapType ~= MapMgr.MapType.Map_Login then return CoreEntry.netMgr.Reconnect:RequestToLogin() end
    MainPanelMgr.Instance:GetPanel "LoginPanel":GetEnvTable().logic:Begin()
end

-- Notices each kind of lost connection. After reconnecting, native code resumes the login by itself.
function Connection:Update()
    -- An update closes the connection on purpose, and the login panel connects again afterwards. When somebody else
    -- has logged in with the account, the player must still be asked.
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
