-- The panel for choosing a role. It enters the game with the role that the server has selected, or else with the first
-- one, and creates a role if there is none. After "Leave the game" it waits for the player's tap, but not for ever.
local UIRoleSelect = {refusals = 0}
local roles = RoleMgr.Instance
local Await, WhoPlays = Read "Lua/Login/Await", Read "Lua/Play/WhoPlays"
local swordsman, sound = 101, 900028  -- t_model, t_audio
local families = {"Bai", "Chen", "Guo", "Han", "Li", "Lu", "Song", "Tang", "Wei", "Wu", "Xu", "Zhao"}
local names = {"An", "Fei", "Hua", "Jian", "Kai", "Ling", "Ming", "Ning", "Rui", "Shan", "Tao", "Wen", "Xia", "Zhen"}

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

function UIRoleSelect:ShowChoice(shown)
    self.ui.Choice.object:SetActive(shown)
    self.ui.Bar.object:SetActive(not shown)
end

local function Chosen() return roles:GetRoleInfo(roles.SelectIndex) or roles:GetRoleInfo(0) end

-- Waits for the player's choice, until it is the sample player's turn.
function UIRoleSelect:Offer()
    if WhoPlays.Sample() then return self:Enter() end
    Await(self, 1, self.Offer)
end

-- Shows the chosen role with its weapon. A new role has the one of its profession.
function UIRoleSelect:ShowRole()
    local role, ui, equipment = Chosen(), self.ui, ConfigData.Table "t_equip"
    self:ShowChoice(true)
    ui.Role.text = CommonTools.BytesToString(role.Name) .. ", level " .. role.Level
    ui.Next.object:SetActive(roles.RoleNum > 1)
    local weapon = equipment[role.Weapon] or equipment[ConfigData.Table "t_playerinfo"[role.Job].arm]
    ui.Figure:Get(RoleModelShow):SetModel("", swordsman, weapon.vmesh1, 0, false, sound, sound, role.Job)
end

function UIRoleSelect:Enter()
    local role = Chosen()
    ModelManager.Connection.leaves = false
    self:ShowChoice(false)
    roles.RoleID = role.ID
    print("Plays " .. CommonTools.BytesToString(role.Name) .. ", level " .. role.Level)
    AwaitAnswer(self)
    self.ui.Enter:DoLoad()
end

local function Any(list) return list[Random.Int(1, #list + 1)] end

-- After a refusal it adds a random number, because the name may be taken.
function UIRoleSelect:Create()
    local name = Any(families) .. " " .. Any(names)
    if self.refusals > 0 then name = name .. Random.Int(1000, 10000) end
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
    if not ModelManager.Connection.leaves then return self:Enter() end
    Await(self, 1, self.Offer)
    self:ShowRole()
end

UIRoleSelect.clicks = {
    Play = UIRoleSelect.Enter,
    Next = function(self)
        roles.SelectIndex = (roles.SelectIndex + 1) % roles.RoleNum
        self:ShowRole()
    end,
    New = function(self)
        self:ShowChoice(false)
        self:Create()
    end,
}

UIRoleSelect.events = {
    [GameEvent.GE_SC_CREATE_ROLE] = UIRoleSelect.OnCreated,
    [GameEvent.GE_SC_ENTER_GAME] = UIRoleSelect.OnEntered,
}

return UIRoleSelect
