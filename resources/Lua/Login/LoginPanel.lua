-- The login panel: loads the list of game servers, connects to a server and logs in there.
local LoginPanel = {}
local Await = Read "Lua/Login/Await"
local patience = 30  -- seconds to wait for an answer

-- Returns the account that was used last, or creates a guest account.
local function Account()
    local account = Prefs.GetText("account")
    if account == "" then
        -- 18 random digits: no two guests get the same account
        account = string.format("guest%09d%09d", Random.Int(0, 1000000000), Random.Int(0, 1000000000))
        Prefs.SetText("account", account)
    end
    return account
end

-- Returns the key under which the client saves the servers where this player has played, the oldest first.
local function Played()
    return "servers of " .. (SDKMgr.Instance.IsSDK and "the channel" or Account())
end

local function HasPlayedOn(server)
    return (Prefs.GetText(Played()) .. " "):find(" " .. server.id .. " ", 1, true) ~= nil
end

-- Seconds until the next login. It doubles with each login that didn't lead to a map, up to 30 seconds.
local pause = 0
CoreEntry.gEventMgr:AddListener(GameEvent.GE_LOADSCENE_FINISH, function()
    pause = 0
    local server = ModelManager.Connection.server
    if server and not HasPlayedOn(server) then Prefs.SetText(Played(), Prefs.GetText(Played()) .. " " .. server.id) end
end, false)

-- Chooses the server where the player has a role, even if it is hidden from new players. Otherwise the recommended
-- one, or the first. Returns nil while all servers are hidden, for example for maintenance.
local function Choose(servers)
    local listed, first, advised = {}, nil, nil
    for i = 0, servers.Count - 1 do
        local server = servers[i]
        listed[tostring(server.id)] = server
        if server.show then
            first = first or server
            advised = advised or (server.advice and server)
        end
    end
    if not first then return end
    for id in Prefs.GetText(Played()):gmatch "%S+" do
        if listed[id] then return listed[id] end
    end
    return advised or first
end

local lookedAt = 0  -- when the client last got the content version from the content server

function LoginPanel:OnShow()
    MapMgr.Instance.IsLoading = false  -- allows the next change of maps
    if MapMgr.Instance.LastMapType < MapMgr.MapType.Map_SelectRole then lookedAt = Clock.realTime end
    if not ModelManager.Connection:MustAsk() then self:Begin() end
end

function LoginPanel:Begin()
    if pause > 0 then print("No map could be entered. Trying again in " .. pause .. " seconds") end
    Await(self, pause, self.FetchServers)
    pause = pause == 0 and 1 or math.min(pause * 2, 30)
end

-- From now on, answers and connections that arrive late don't concern this panel.
function LoginPanel:OnHide() self.turn, ModelManager.Connection.whenConnected = nil, nil end

function LoginPanel:FetchServers()
    Await(self, patience, self.FetchServersAgain)
    self.chooses = true
    ModelManager.Connection:FetchServers()
end

function LoginPanel:FetchServersAgain() self:LookForNews(self.FetchServers) end

function LoginPanel:OnServerList()
    local connection, server = ModelManager.Connection, Choose(ServerList.Instance.ServersList)
    if not self.chooses then return self:OnNewerList(connection, server) end
    if not server then
        print "The list offers no game server. Trying again in 5 seconds"
        return Await(self, 5, self.FetchServersAgain)
    end
    self.chooses, self.turn = false, nil
    connection:Open(server, function() self:LookForNews() end)
    self.ui.ServerName.text = server.name  -- last: a missing label must not prevent the connection
end

-- Lua/Connection loads the list again while it can't reach the server. A list that arrives at another time is ignored:
-- it must not replace the panel's own next step.
function LoginPanel:OnNewerList(connection, server)
    if connection.state ~= "waiting" and connection.state ~= "connecting" then return end
    self:LookForNews()  -- a new version may be needed to connect
    -- Players who have no role on the server can change to another one.
    if not server or HasPlayedOn(connection.server) then return end
    connection:Use(server)
    self.ui.ServerName.text = server.name
end

-- Compares the numbers: "1.0.10" is newer than "1.0.9". An older version is ignored, because a content server may lag
-- behind. When all numbers are equal, any other difference counts as newer.
local function IsNewer(version, known)
    local numbers = known:match "^[%d.]*":gmatch "%d+"
    for number in version:match "^[%d.]*":gmatch "%d+" do
        local new, old = tonumber(number), tonumber(numbers() or 0)
        if new ~= old then return new > old end
    end
    for number in numbers do
        if tonumber(number) > 0 then return false end
    end
    return version ~= known
end

-- Returns a message for the player when the content server's answer names new content or, after a "#", a new
-- application. Otherwise returns nil.
local function NewsIn(answer)
    if answer == "" or answer:find "<" then return nil end  -- "<": a web page, such as the login page of a public network
    if answer:find "#" then return "A new application is required" end
    return IsNewer(answer, ABCommon.ForceVersion) and "New content is available" or nil
end

-- Starts an update when the content server has a new version. Otherwise calls `goOn`, by default `LogIn`. Called
-- before each login, because new content is published while players wait for the end of a maintenance. The same
-- version is tried at most once a minute, in case the update can't be completed.
local tried = {}
function LoginPanel:LookForNews(goOn)
    goOn = goOn or self.LogIn
    -- Don't check again within 2 seconds, for example right after an update, or when the server closes each new
    -- connection at once.
    if Clock.realTime < lookedAt + 2 or UpSetting.Instance:GetBoolValue "IsTestMode" then return goOn(self) end
    Await(self, 5, goOn)
    local turn = self.turn
    ABCommon.GetVersion(function(success, answer)
        if self.turn ~= turn then return end
        if success then lookedAt = Clock.realTime end
        local news = success and NewsIn(answer)
        local isTried = tried[answer] and Clock.realTime < tried[answer] + 60
        if not news or isTried then return goOn(self) end
        print(news)
        tried[answer], pause, self.turn = Clock.realTime, 0, nil
        MapMgr.Instance:EnterUpdateScene()
    end)
end

function LoginPanel:LogIn()
    if not CoreEntry.netMgr:IsNetConnectted() then return end  -- called again once connected
    if SDKMgr.Instance.IsSDK then return self:LogInThroughChannel() end
    local account, server = Account(), ModelManager.Connection.server
    print("Logs in as " .. account)
    Await(self, patience, self.LogIn)
    NetLogicGame.Instance:SendReqcLogin(account, "sample", "", server.id, os.time(), 1, "", "", "", "1.0.0", "", "", "", "",
                                        "", "")
end

-- The channel shows its login screen, unless the player is still logged in there.
function LoginPanel:LogInThroughChannel()
    self.waitsForChannel = true
    Await(self, patience, function()
        print "The channel doesn't answer. Trying again"
        self:LogIn()
    end)
    if SDKMgr.Instance:IsSDKLogin() then return self:OnChannel {intParameter = 1} end
    SDKMgr.Instance:Login()
end

-- Logs in with the channel's token. Whoever has the token can log in as this player: send it only to the game server.
function LoginPanel:OnChannel(login)
    if not self.waitsForChannel then return end
    self.waitsForChannel = false
    if login.intParameter ~= 1 then
        print "The login through the channel failed. Trying again in 5 seconds"
        return Await(self, 5, self.LookForNews)
    end
    Await(self, patience, self.LogIn)
    local P = ThirdParty_ParamType
    local function Value(type) return SDKMgr.Instance:GetExtName(type) end
    print("Logs in through the channel as " .. Value(P.TP_UID))
    NetLogicGame.Instance:SendReqcLogin(Value(P.TP_UID), Value(P.TP_PLATFORM), "", ModelManager.Connection.server.id,
                                        os.time(), 1, Value(P.TP_EXT), Value(P.TP_SIGN), "", "1.0.0", Value(P.TP_CHANNEL),
                                        "", Value(P.TP_TOKEN), Value(P.TP_DEVICEID), Value(P.UUID), Value(P.TP_PACKETNAME))
end

function LoginPanel:OnLogin(login)
    if RoleMgr.Instance.IsLogin then return end
    print("The login was refused, code " .. login.intParameter .. ". Trying again in 5 seconds")
    Await(self, 5, self.LookForNews)
end

function LoginPanel:OnRoles()
    MapMgr.Instance:EnterRoleSelectScene()
end

LoginPanel.events = {
    [GameEvent.GE_SERVERLIST_FINISH] = LoginPanel.OnServerList,
    [GameEvent.GE_THIRDPARTY_LOGIN] = LoginPanel.OnChannel,
    [GameEvent.GE_LOGIN_MSG] = LoginPanel.OnLogin,
    [GameEvent.GE_SC_ROLE_INFO] = LoginPanel.OnRoles,
}

return LoginPanel
