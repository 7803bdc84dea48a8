-- The login panel: loads the list of game servers, connects to a server and logs in there.
local LoginPanel = {}
local Await = Read "Lua/Login/Await"
local patience = 30  -- seconds to wait for an answer
local channel = SDKMgr.Instance  -- the phone's app store, if players log in through it (`IsSDK`)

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
    local uid = channel:GetExtName(ThirdParty_ParamType.TP_UID)
    return "servers of " .. (channel.IsSDK and "the channel's " .. uid or Account())
end

local function HasPlayedOn(server, played)
    return (Prefs.GetText(played) .. " "):find(" " .. server.id .. " ", 1, true) ~= nil
end

local function Listen(event, listener) CoreEntry.gEventMgr:AddListener(event, listener, false) end
local loggedIn = nil  -- what `Played` returned for the account of the last login; nil while another login begins

-- Seconds until the next login. It doubles with each login that didn't lead to a map, up to 30 seconds.
local pause = 0
Listen(GameEvent.GE_LOADSCENE_FINISH, function()
    pause = 0
    local server = ModelManager.Connection.server
    if server and loggedIn and not HasPlayedOn(server, loggedIn) then
        Prefs.SetText(loggedIn, Prefs.GetText(loggedIn) .. " " .. server.id)
    end
end)

-- When the client asked the channel for a login, in game time. This time stops while the channel's login screen covers the
-- client, because the player needs time there.
local asked = nil

-- The channel may report another account at any time, without a logout before. The client then logs in with this one.
Listen(GameEvent.GE_THIRDPARTY_LOGIN, function(_, login)
    asked = nil
    if login.intParameter == 1 and loggedIn and loggedIn ~= Played() then ModelManager.Connection.state = "leaving" end
end)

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

-- Tells the player why the login has to wait. Call it after `Await`: a missing label must not prevent the next attempt.
function LoginPanel:Tell(reason)
    print(reason)
    self.ui.ServerName.text = reason
end

local lookedAt = 0  -- when the client last got the content version from the content server

function LoginPanel:OnShow()
    MapMgr.Instance.IsLoading = false  -- allows the next change of maps
    if MapMgr.Instance.LastMapType < MapMgr.MapType.Map_SelectRole then lookedAt = Clock.realTime end
    if not ModelManager.Connection:MustAsk() then self:Begin() end
end

function LoginPanel:Begin()
    local waits = pause
    pause = waits == 0 and 1 or math.min(waits * 2, 30)
    Await(self, waits, self.FetchServers)
    if waits > 0 then self:Tell("No map could be entered. Trying again in " .. waits .. " seconds") end
end

-- From now on, answers and connections that arrive late don't concern this panel.
function LoginPanel:OnHide() self.turn, ModelManager.Connection.whenConnected = nil, nil end

-- True while the channel must log the player in: the choice of the server depends on the account.
local function NeedsChannel() return channel.IsSDK and not channel:IsSDKLogin() end

function LoginPanel:FetchServers()
    loggedIn, self.chooses = nil, true
    if NeedsChannel() then return self:AskChannel() end
    Await(self, patience, self.FetchServersAgain)
    ModelManager.Connection:FetchServers()
end

function LoginPanel:FetchServersAgain() self:LookForNews(self.FetchServers) end

-- Asks the channel for a login, unless an earlier request may still be answered.
function LoginPanel:AskChannel()
    local isDue = not asked or Clock.now >= asked + patience
    local isLate = isDue and asked
    if isDue then asked = Clock.now end
    Await(self, asked + patience - Clock.now, self.FetchServers)
    if isDue then channel:Login() end
    if isLate then self:Tell "The channel doesn't answer. Trying again" end
end

function LoginPanel:OnChannel(login)
    if loggedIn then return end
    if login.intParameter == 1 then return self:FetchServers() end
    Await(self, 5, self.FetchServersAgain)
    self:Tell "The login through the channel failed. Trying again in 5 seconds"
end

function LoginPanel:OnServerList()
    if self.chooses and NeedsChannel() then return end
    local connection, server = ModelManager.Connection, Choose(ServerList.Instance.ServersList)
    if not self.chooses then return self:OnNewerList(connection, server) end
    if not server then
        Await(self, 5, self.FetchServersAgain)
        return self:Tell "The list offers no game server. Trying again in 5 seconds"
    end
    self.chooses, self.turn = false, nil
    connection:Open(server, function() self:LookForNews() end)
    self.ui.ServerName.text = server.name  -- last: a missing label must not prevent the connection
end

-- Lua/Connection loads the list again while it can't reach the server. A list that arrives at another time is ignored:
-- it must not replace the panel's own next step.
function LoginPanel:OnNewerList(connection, server)
    if not connection:IsMissing() then return end
    self:LookForNews()  -- a new version may be needed to connect
    -- Players who have no role on the server can change to another one.
    if not server or HasPlayedOn(connection.server, Played()) then return end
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
    if NeedsChannel() then return self:FetchServers() end  -- the channel's token has expired
    local server = ModelManager.Connection.server
    loggedIn, RoleMgr.Instance.ServerName = Played(), server.name
    Await(self, patience, self.LogInAgain)
    if channel.IsSDK then return self:LogInThroughChannel(server) end
    print("Logs in as " .. Account())
    NetLogicGame.Instance:SendReqcLogin(Account(), "sample", "", server.id, os.time(), 1, "", "", "", "1.0.0", "", "", "",
                                        "", "", "")
end

function LoginPanel:LogInAgain()
    if CoreEntry.netMgr:IsNetConnectted() then print "The server hasn't sent the player's roles (MsgData_sRoleInfo)" end
    self:LogIn()
end

-- Logs in with the channel's token. Whoever has the token can log in as this player: send it only to the game server.
function LoginPanel:LogInThroughChannel(server)
    local P = ThirdParty_ParamType
    local function Value(type) return channel:GetExtName(type) end
    print("Logs in through the channel as " .. Value(P.TP_UID))
    NetLogicGame.Instance:SendReqcLogin(Value(P.TP_UID), Value(P.TP_PLATFORM), "", server.id, os.time(), 1,
                                        Value(P.TP_EXT), Value(P.TP_SIGN), "", "1.0.0", Value(P.TP_CHANNEL), "",
                                        Value(P.TP_TOKEN), Value(P.TP_DEVICEID), Value(P.UUID), Value(P.TP_PACKETNAME))
end

function LoginPanel:OnLogin(login)
    if RoleMgr.Instance.IsLogin then return end
    Await(self, 5, self.FetchServersAgain)
    self:Tell("The login was refused, code " .. login.intParameter .. ". Trying again in 5 seconds")
end

function LoginPanel:OnRoles()
    if loggedIn == Played() then MapMgr.Instance:EnterRoleSelectScene() end  -- otherwise another account logs in now
end

LoginPanel.events = {
    [GameEvent.GE_SERVERLIST_FINISH] = LoginPanel.OnServerList,
    [GameEvent.GE_THIRDPARTY_LOGIN] = LoginPanel.OnChannel,
    [GameEvent.GE_LOGIN_MSG] = LoginPanel.OnLogin,
    [GameEvent.GE_SC_ROLE_INFO] = LoginPanel.OnRoles,
}

return LoginPanel
