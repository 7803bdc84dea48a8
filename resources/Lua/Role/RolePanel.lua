-- The panel on which a role is chosen or created. It takes the account's first role.
local events = CoreEntry.gEventMgr
local roles = RoleMgr.Instance

local function Enter(role)
    roles.RoleID = role.ID
    print("Plays " .. CommonTools.BytesToString(role.Name) .. ", level " .. role.Level)
    enter:Get(LuaEnter):DoLoad()
end

function OnCreated(_, answer)
    local result = answer.msgParameter.Result
    if result ~= 0 then return print("The role can't be created, code " .. result) end
    Enter(roles:GetRoleInfo(roles.SelectIndex))
end

function OnBegin()
    events:AddListener(GameEvent.GE_SC_CREATE_ROLE, OnCreated, false)
    MapMgr.Instance.IsLoading = false  -- the panel stands: the way on is free
    if roles.RoleNum > 0 then return Enter(roles:GetRoleInfo(0)) end
    print "Creates a swordsman"
    roles:SendReqCreateRole("Wanderer", 1, 1, "", "")
end

function OnRemove()
    events:RemoveListener(GameEvent.GE_SC_CREATE_ROLE, OnCreated)
end
