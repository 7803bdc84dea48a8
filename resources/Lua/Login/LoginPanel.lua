-- The login panel: fetches the list of game servers, connects to the one that it advises, and logs in there.
local LoginPanel = {}
local Await = Read "Lua/Login/Await"
local patience = 30  -- seconds for an answer

-- Who plays: the account of the last time, or a new guest.
local function Account()
    local account = Prefs.GetText("account")
    if account == "" then
        -- Among so many nobody else gets the same one.
        account = string.format("guest%09d%09d", Random.Int(0, 1000000000), Random.Int(0, 1000000000))
        Prefs.SetText("account", account)
    end
    return account
end

-- The servers on which this player has been in the game, the oldest first.
local function Played()
    return "servers of " .. (SDKMgr.Instance.IsSDK and "the channel" or Account())
end

-- Seconds before the servers are asked once more: who comes back without having seen a map waits ever longer.
local pause = 0
CoreEntry.gEventMgr:AddListener(GameEvent.GE_LOADSCENE_FINISH, function()
    pause = 0
    local servers, server = Prefs.GetText(Played()), ModelManager.Connection.server
    if not server or (servers .. " "):find(" " .. server.id .. " ", 1, true) then return end
    Prefs.SetText(Played(), servers .. " " .. server.id)
end, false)

-- He goes where his role is, also when nobody new is let in there. All are hidden while they are under maintenance.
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

local lookedAt = 0  -- when the content server last gave its version, to this panel or to an update

function LoginPanel:OnShow()
    MapMgr.Instance.IsLoading = false  -- the panel stands: the way on is free
    if MapMgr.Instance.LastMapType < MapMgr.MapType.Map_SelectRole then lookedAt = Clock.realTime end
    if not ModelManager.Connection:MustAsk() then self:Begin() end
end

function LoginPanel:Begin()
    if pause > 0 then print("No map could be entered. Once more in " .. pause .. " seconds") end
    Await(self, pause, self.FetchServers)
    pause = pause == 0 and 1 or math.min(pause * 2, 30)
end

function LoginPanel:OnHide() self.turn = nil end  -- an answer that is on its way comes too late

-- A damaged list may be whole later.
function LoginPanel:FetchServers()
    Await(self, patience, self.FetchServersAgain)
    self.chooses = true
    ModelManager.Connection:FetchServers()
end

function LoginPanel:FetchServersAgain() self:LookForNews(self.FetchServers) end

function LoginPanel:OnServerList()
    if not self.chooses then
        -- The connection has asked for the list because it can't reach the server. It may take a new application.
        if not CoreEntry.netMgr:IsNetConnectted() then self:LookForNews() end
        return
    end
    local server = Choose(ServerList.Instance.ServersList)
    if not server then
        print "The list offers no game server. Once more in 5 seconds"
        return Await(self, 5, self.FetchServersAgain)
    end
    self.chooses, self.turn = false, nil
    ModelManager.Connection:Open(server, function()
        if MapMgr.Instance.CurMapType == MapMgr.MapType.Map_Login then self:LookForNews() end
    end)
    self.ui.ServerName.text = server.name  -- an ornament: what the player waits for comes first
end

-- "1.0.10" is newer than "1.0.9": a server that lags is none to follow. What stands behind the numbers has no order.
local function IsNewer(version, known)
    local numbers = known:match "^[%d.]*":gmatch "%d+"
    for number in version:match "^[%d.]*":gmatch "%d+" do
        local new, old = tonumber(number), tonumber(numbers() or 0)
        if new ~= old then return new > old end
    end
    return version ~= known
end

-- What the answer of the content server offers, or nil.
local function NewsIn(answer)
    if answer == "" or answer:find "<" then return nil end  -- a public network may answer with its log-in page
    if answer:find "#" then return "A new application is required" end
    return IsNewer(answer, ABCommon.ForceVersion) and "There is newer content" or nil
end

-- Starts the update when the content server offers something new, else calls `goOn`, by default `LogIn`. Called before
-- each try to log in, because new content is published while players wait for the end of a maintenance. An update that
-- can't be completed is tried once in a minute.
local tried = {}
function LoginPanel:LookForNews(goOn)
    goOn = goOn or self.LogIn
    -- Less than 2 seconds ago: each new link is closed at once, or the update has just ended.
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
    if not CoreEntry.netMgr:IsNetConnectted() then return end  -- he does once the link stands
    if SDKMgr.Instance.IsSDK then return self:LogInThroughChannel() end
    local account, server = Account(), ModelManager.Connection.server
    print("Logs in as " .. account)
    Await(self, patience, self.LogIn)
    NetLogicGame.Instance:SendReqcLogin(account, "sample", "", server.id, os.time(), 1, "", "", "", "1.0.0", "", "", "", "",
                                        "", "")
end

-- The channel asks who plays, unless it knows that from the last time.
function LoginPanel:LogInThroughChannel()
    self.waitsForChannel = true
    Await(self, patience, function()
        print "The channel doesn't answer. Once more"
        self:LogIn()
    end)
    if SDKMgr.Instance:IsSDKLogin() then return self:OnChannel {intParameter = 1} end
    SDKMgr.Instance:Login()
end

-- The channel's token vouches for the player: it goes to the game server and nowhere else.
function LoginPanel:OnChannel(login)
    if not self.waitsForChannel then return end
    self.waitsForChannel = false
    if login.intParameter ~= 1 then
        print "The channel lets nobody in. Once more in 5 seconds"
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
    print("The login is refused, code " .. login.intParameter .. ". Once more in 5 seconds")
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
