-- The panel for choosing a role. It enters the game with the account's first role, and creates one if there is none.
local UIRoleSelect = {}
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
    local role = roles:GetRoleInfo(math.max(roles.SelectIndex, 0))
    roles.RoleID = role.ID
    print("Plays " .. CommonTools.BytesToString(role.Name) .. ", level " .. role.Level)
    AwaitAnswer(self)
    self.ui.Enter:DoLoad()
end

-- After a refusal it adds a random number, because the name may be taken.
function UIRoleSelect:Create()
    local name = self.refused and "Wanderer" .. Random.Int(1000, 10000) or "Wanderer"
    print("Creates the swordsman " .. name)
    AwaitAnswer(self)
    roles:SendReqCreateRole(name, 1, 1, "", "")
end

function UIRoleSelect:OnCreated(answer)
    local result = answer.msgParameter.Result
    if result == 0 then return self:Enter() end
    self.refused = true
    print("The server refused the new role, code " .. result .. ". Trying another name in 5 seconds")
    Await(self, 5, self.Create)
end

function UIRoleSelect:OnEntered(answer)
    if answer.intParameter == 0 then return end
    print("The server refused to let the role in, code " .. answer.intParameter .. ". Back to the login in 5 seconds")
    Await(self, 5, GoBackToLogin)  -- the login also looks for new content: the server may be under maintenance
end

function UIRoleSelect:OnShow()
    MapMgr.Instance.IsLoading = false  -- allows the next change of maps
    if roles.RoleNum == 0 then return self:Create() end
    roles.SelectIndex = 0
    self:Enter()
end

UIRoleSelect.events = {
    [GameEvent.GE_SC_CREATE_ROLE] = UIRoleSelect.OnCreated,
    [GameEvent.GE_SC_ENTER_GAME] = UIRoleSelect.OnEntered,
}

return UIRoleSelect
