-- The login panel: fetches the list of game servers, connects to the one that it advises, and logs in there.
local LoginPanel = {}
local Await = Read "Lua/Login/Await"
local patience = 30  -- seconds for an answer

-- Seconds before the servers are asked once more: who comes back without having seen a map waits ever longer.
local pause = 0
CoreEntry.gEventMgr:AddListener(GameEvent.GE_LOADSCENE_FINISH, function() pause = 0 end, false)

local function Choose(servers)
    local first
    for i = 0, servers.Count - 1 do
        local server = servers[i]
        if server.show and server.advice then return server end
        first = first or (server.show and server)
    end
    return first
end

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

function LoginPanel:OnShow()
    MapMgr.Instance.IsLoading = false  -- the panel stands: the way on is free
    if pause > 0 then print("No map could be entered. Once more in " .. pause .. " seconds") end
    Await(self, pause, self.LookForNews)
    pause = pause == 0 and 1 or math.min(pause * 2, 30)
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

-- While he played the servers may have got newer content. Who comes from the update has looked already.
local isFresh = true
function LoginPanel:LookForNews()
    local wasFresh = isFresh
    isFresh = false
    if wasFresh or UpSetting.Instance:GetBoolValue "IsTestMode" then return self:FetchServers() end
    Await(self, 5, self.FetchServers)
    local turn = self.turn
    ABCommon.GetVersion(function(success, content)
        if self.turn ~= turn then return end
        -- A public network may answer with its log-in page.
        local version = success and not content:find "<" and content:match "^[^#]+"
        if not version or not IsNewer(version, ABCommon.RootUrlVersion) then return self:FetchServers() end
        print "There is newer content"
        self.turn, isFresh = nil, true
        MapMgr.Instance:EnterUpdateScene()
    end)
end

-- A damaged list may be whole later.
function LoginPanel:FetchServers()
    Await(self, patience, self.FetchServers)
    self.chooses = true
    ModelManager.Connection:FetchServers()
end

function LoginPanel:OnServerList()
    if not self.chooses then return end  -- the connection looks where its server is now
    local server = Choose(ServerList.Instance.ServersList)
    if not server then
        print "The list offers no game server. Once more in 5 seconds"
        return Await(self, 5, self.FetchServers)
    end
    self.chooses, self.turn = false, nil
    ModelManager.Connection:Open(server, function()
        if MapMgr.Instance.CurMapType == MapMgr.MapType.Map_Login then self:LogIn() end
    end)
    self.ui.ServerName.text = server.name  -- an ornament: what the player waits for comes first
end

function LoginPanel:LogIn()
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
        return Await(self, 5, self.LogIn)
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
    Await(self, 5, self.LogIn)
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
