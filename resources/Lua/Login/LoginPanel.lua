-- The login panel: fetches the list of game servers and connects to the one that it advises.
local function Choose(servers)
    local first
    for i = 0, servers.Count - 1 do
        local server = servers[i]
        if server.show and server.advice then return server end
        first = first or (server.show and server)
    end
    return first
end

function OnServerList()
    local server = Choose(ServerList.Instance.ServersList)
    if not server then return print("The list offers no game server") end
    serverName:Get(Text).text = server.name
    ModelManager.Connection:Open(server)
end

function OnBegin()
    CoreEntry.gEventMgr:AddListener(GameEvent.GE_SERVERLIST_FINISH, OnServerList, false)
    ServerList.Instance:LoadServerList("")
end

function OnRemove()
    CoreEntry.gEventMgr:RemoveListener(GameEvent.GE_SERVERLIST_FINISH, OnServerList)
end
