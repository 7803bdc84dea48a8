-- The panel for choosing a role. It enters the game with the role that the server has selected, or else with the first
-- one, and creates a role if there is none.
local UIRoleSelect = {refusals = 0}
local roles = RoleMgr.Instance
local Await = Read "Lua/Login/Await"

local function GoBackToLogin() CoreEntry.netMgr.Reconnect:RequestToLogin() end

-- Returns to the login when the server doesn't answer for 30 seconds, because only a new login shows whether it handled
-- the request. Goes on waiting without a connection, and while the map is still being downloaded.
local function AwaitAnswer(self)
    Await(self, 30, function()
        local isLinked = CoreEntry.netMgr:IsNetConnectted()
        if not isLinked or MainPanelMgr.Instance:IsShow "UIResDownload" then return AwaitAnswer(self) end
        print "The server doesn't answer. Back to the login"
        GoBackToLogin()
    end)
end

function UIRoleSelect:Enter()
    local role = roles:GetRoleInfo(roles.SelectIndex) or roles:GetRoleInfo(0)
    roles.RoleID = role.ID
    print("Plays " .. CommonTools.BytesToString(role.Name) .. ", level " .. role.Level)
    AwaitAnswer(self)
    self.ui.Enter:DoLoad()
end

-- After a refusal it adds a random number, because the name may be taken.
function UIRoleSelect:Create()
    local name = self.refusals > 0 and "Wanderer" .. Random.Int(1000, 10000) or "Wanderer"
    print("Creates the swordsman " .. name)
    AwaitAnswer(self)
    roles:SendReqCreateRole(name, 1, 1, "", "")
end

function UIRoleSelect:OnCreated(answer)
    local result = answer.msgParameter.Result
    if result == 0 then return self:Enter() end
    self.refusals = self.refusals + 1
    print("The server refused the new role, code " .. result .. ". Trying another name in 5 seconds")
    -- The server may be full: after some attempts, the login looks for another one.
    Await(self, 5, self.refusals % 4 == 0 and GoBackToLogin or self.Create)
end

function UIRoleSelect:OnEntered(answer)
    if answer.intParameter == 0 then return end
    print("The server refused to let the role in, code " .. answer.intParameter .. ". Back to the login in 5 seconds")
    Await(self, 5, GoBackToLogin)  -- the login also looks for new content: the server may be under maintenance
end

function UIRoleSelect:OnShow()
    MapMgr.Instance.IsLoading = false  -- allows the next change of maps
    if roles.RoleNum == 0 then return self:Create() end
    self:Enter()
end

UIRoleSelect.events = {
    [GameEvent.GE_SC_CREATE_ROLE] = UIRoleSelect.OnCreated,
    [GameEvent.GE_SC_ENTER_GAME] = UIRoleSelect.OnEntered,
}

return UIRoleSelect
