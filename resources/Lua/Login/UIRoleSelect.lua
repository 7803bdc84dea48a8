-- The panel for choosing or creating a role. It enters the game with the role that the server has selected, or else with
-- the first one. After "Leave the game", and for a new role, it waits for the player's tap, but not for ever: then the sample
-- player chooses.
local UIRoleSelect = {refusals = 0, profession = 1}
local roles = RoleMgr.Instance
local Await, WhoPlays = Read "Lua/Login/Await", Read "Lua/Play/WhoPlays"
local sound = 900028  -- t_audio
local families = {"Bai", "Chen", "Guo", "Han", "Li", "Lu", "Song", "Tang", "Wei", "Wu", "Xu", "Zhao"}
local names = {"An", "Fei", "Hua", "Jian", "Kai", "Ling", "Ming", "Ning", "Rui", "Shan", "Tao", "Wen", "Xia", "Zhen"}

local function Professions() return ConfigData.Table "t_playerinfo" end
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
    self.ui.Professions.object:SetActive(shown and self.suggested ~= nil and #Professions() > 1)
    self.ui.Bar.object:SetActive(not shown)
end

local function Chosen() return roles:GetRoleInfo(roles.SelectIndex) or roles:GetRoleInfo(0) end

-- Waits for the player's choice, until it is the sample player's turn.
function UIRoleSelect:Offer()
    if not WhoPlays.Sample() then return Await(self, 1, self.Offer) end
    if roles.RoleNum > 0 then self:Enter() else self:Create() end
end

-- Shows the chosen role, or the one that is being created, which wears what its profession begins with.
function UIRoleSelect:ShowRole()
    local isNew, ui = self.suggested ~= nil, self.ui
    local role = isNew and {Job = self.profession} or Chosen()
    self:ShowChoice(true)
    ui.Role.text = isNew and "" or CommonTools.BytesToString(role.Name) .. ", level " .. role.Level
    ui.Name.object:SetActive(isNew)
    ui.Next.object:SetActive(not isNew and roles.RoleNum > 1)
    ui.New.object:SetActive(roles.RoleNum > 0)
    ui.PlayText.text, ui.NewText.text = isNew and "Create" or "Play", isNew and "Back" or "New role"
    local info, equipment = Professions()[role.Job], ConfigData.Table "t_equip"
    local function Model(worn, first) return (equipment[worn] or equipment[first])["vmesh" .. role.Job] or 0 end
    ui.Profession.text = info.name
    ui.Figure:Get(RoleModelShow):SetModel("", Model(role.Dress, info.dress), Model(role.Weapon, info.arm), 0, false,
                                          sound, sound, role.Job)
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

-- Suggests a name, which counts until the player types another. After a refusal it ends with a random number, because the
-- name may be taken; a name that the player has typed stays in the field. The sample player creates the role at once.
function UIRoleSelect:OfferNew()
    local name = Any(families) .. " " .. Any(names)
    if self.refusals > 0 then name = name .. Random.Int(1000, 10000) end
    self.suggested = name
    local field = self.ui.Name:Get(InputField)
    local typed = WhoPlays.Sample() and "" or field.text
    field.text = ""  -- shows the suggestion while nothing is typed
    self.ui.NameText.text = name
    field.text = typed
    if WhoPlays.Sample() then return self:Create() end
    self:ShowRole()
    Await(self, 1, self.Offer)
end

function UIRoleSelect:Create()
    local typed = self.ui.Name:Get(InputField).text:match "^%s*(.-)%s*$"  -- phones add a space after a word
    local name = typed ~= "" and typed or self.suggested
    print(("Creates the %s %s"):format(Professions()[self.profession].name:lower(), name))
    self:ShowChoice(false)
    AwaitAnswer(self)
    roles:SendReqCreateRole(name, self.profession, 1, "", "")
end

function UIRoleSelect:OnCreated(answer)
    local result = answer.msgParameter.Result
    if result == 0 then return self:Enter() end
    self.refusals = self.refusals + 1
    Common.ShowTips("The server refused the new role, code " .. result .. ". Another name may help")
    -- The server may be full: after some attempts, the login looks for another one.
    Await(self, WhoPlays.Sample() and 5 or 0, self.refusals % 4 == 0 and GoBackToLogin or self.OfferNew)
end

function UIRoleSelect:OnEntered(answer)
    if answer.intParameter == 0 then return end
    print("The server refused to let the role in, code " .. answer.intParameter .. ". Back to the login in 5 seconds")
    Await(self, 5, GoBackToLogin)  -- the login also looks for new content: the server may be under maintenance
end

function UIRoleSelect:OnShow()
    MapMgr.Instance.IsLoading = false  -- allows the next change of maps
    self.suggested = nil
    if roles.RoleNum == 0 then return self:OfferNew() end
    if not ModelManager.Connection.leaves then return self:Enter() end
    Await(self, 1, self.Offer)
    self:ShowRole()
end

local function ShowProfession(step)
    return function(self)
        self.profession = (self.profession - 1 + step) % #Professions() + 1
        self:ShowRole()
    end
end

UIRoleSelect.clicks = {
    Play = function(self)
        if self.suggested then self:Create() else self:Enter() end
    end,
    Next = function(self)
        roles.SelectIndex = (roles.SelectIndex + 1) % roles.RoleNum
        self:ShowRole()
    end,
    Before = ShowProfession(-1), After = ShowProfession(1),
    New = function(self)
        if not self.suggested then return self:OfferNew() end
        self.suggested = nil
        self:ShowRole()
    end,
}

UIRoleSelect.events = {
    [GameEvent.GE_SC_CREATE_ROLE] = UIRoleSelect.OnCreated,
    [GameEvent.GE_SC_ENTER_GAME] = UIRoleSelect.OnEntered,
}

return UIRoleSelect
