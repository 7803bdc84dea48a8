-- The panel on which a role is chosen or created. It takes the account's first role.
local UIRoleSelect = {}
local roles = RoleMgr.Instance

function UIRoleSelect:Enter(role)
    roles.RoleID = role.ID
    print("Plays " .. CommonTools.BytesToString(role.Name) .. ", level " .. role.Level)
    self.ui.Enter:DoLoad()
end

function UIRoleSelect:OnCreated(answer)
    local result = answer.msgParameter.Result
    if result ~= 0 then return print("The role can't be created, code " .. result) end
    self:Enter(roles:GetRoleInfo(roles.SelectIndex))
end

function UIRoleSelect:OnShow()
    MapMgr.Instance.IsLoading = false  -- the panel stands: the way on is free
    if roles.RoleNum > 0 then return self:Enter(roles:GetRoleInfo(0)) end
    print "Creates a swordsman"
    roles:SendReqCreateRole("Wanderer", 1, 1, "", "")
end

UIRoleSelect.events = {[GameEvent.GE_SC_CREATE_ROLE] = UIRoleSelect.OnCreated}

return UIRoleSelect
