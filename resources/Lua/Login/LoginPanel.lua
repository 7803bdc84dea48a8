-- The login panel: fetches the list of game servers, connects to the one that it advises, and logs in there.
local events = CoreEntry.gEventMgr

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
        account = "guest" .. math.random(100000, 999999)
        Prefs.SetText("account", account)
    end
    return account
end

function OnServerList()
    local server = Choose(ServerList.Instance.ServersList)
    if not server then return print("The list offers no game server") end
    serverName:Get(Text).text = server.name
    ModelManager.Connection:Open(server)
end

function OnConnected(_, result)
    if not result.objParameter then return end
    local account, server = Account(), ModelManager.Connection.server
    print("Logs in as " .. account)
    NetLogicGame.Instance:SendReqcLogin(account, "sample", "", server.id, os.time(), 1, "", "", "", "1.0.0", "", "", "", "",
                                        "", "")
end

function OnLogin(_, login)
    if not RoleMgr.Instance.IsLogin then print("The login is refused, code " .. login.intParameter) end
end

function OnRoles()
    MapMgr.Instance:EnterRoleSelectScene()
end

local listeners = {
    [GameEvent.GE_SERVERLIST_FINISH] = OnServerList,
    [GameEvent.GE_ConnectedGame] = OnConnected,
    [GameEvent.GE_LOGIN_MSG] = OnLogin,
    [GameEvent.GE_SC_ROLE_INFO] = OnRoles,
}

function OnBegin()
    for event, listener in pairs(listeners) do events:AddListener(event, listener, false) end
    MapMgr.Instance.IsLoading = false  -- the panel stands: the way on is free
    ServerList.Instance:LoadServerList("")
end

function OnRemove()
    for event, listener in pairs(listeners) do events:RemoveListener(event, listener) end
end
