-- The player's team with everybody's health, and the players nearby, whom the player can invite.
local Team = {}
local patience = 10  -- seconds until the player can invite somebody again

local function NameOf(role) return Common.PlainText(CommonTools.BytesToString(role.RoleName)) .. "  Lv " .. role.Level end

function Team:ShowMembers()
    local team, ui, members = PlayerData.Instance.TeamData, self.ui, {}
    for _, member in pairs(team.Members) do members[#members + 1] = member end
    self:List("Members", members, function(_, row, member)
        row.Crown.object:SetActive(member.RoleID == team.CaptainRoleID)
        row.Name.text = NameOf(member)
        row.Health.fillAmount = member.HP / math.max(member.MaxHP, 1)
        row.HealthText.text = member.HP .. " / " .. member.MaxHP
    end)
    ui.MembersNote.text = #members == 0 and "You have no team yet." or ""
    ui.LeaveText.text = #members == 0 and "Create a team" or "Leave the team"
end

function Team:ShowNearby()
    local team, players = PlayerData.Instance.TeamData, {}
    for _, role in pairs(team.NearbyRoles) do
        if not team:IsInTeam(role.RoleID) then players[#players + 1] = role end
    end
    self:List("Nearby", players, function(_, row, role)
        local invited = team:GetInviteTime(role.RoleID)
        row.Name.text = NameOf(role)
        row.InviteText.text = invited > 0 and Clock.realTime < invited + patience and "Invited" or "Invite"
    end)
    self.ui.NearbyNote.text = #players == 0 and "Nobody near you is free. Stand together to invite." or ""
end

-- Asks the server again and again, because players come and go.
function Team:LookAround()
    PlayerData.Instance.TeamData:SendNearbyRoleRequest()
    self:After(3, function() self:LookAround() end)
end

function Team:OnShow()
    self:ShowMembers()
    self:LookAround()
end

Team.clicks = {
    Invite = function(self, _, role)
        PlayerData.Instance.TeamData:SendInviteRequest(role.RoleID, 0)
        self:ShowNearby()
    end,
    Leave = function()
        local team = PlayerData.Instance.TeamData
        if team.TeamID == 0 then team:SendCreateTeamRequest(0) else team:SendQuitRequest() end
    end,
}
Team.events = {
    [GameEvent.GE_TEAM_INFO] = Team.ShowMembers,
    [GameEvent.GE_TEAM_JOIN] = function(self)
        self:ShowMembers()
        self:ShowNearby()
    end,
    [GameEvent.GE_TEAM_EXIT] = Team.ShowMembers,
    [GameEvent.GE_TEAM_ROLE_UPDATE] = Team.ShowMembers,
    [GameEvent.GE_TEAM_ROLE_UPDATE_HPMP] = Team.ShowMembers,
    [GameEvent.GE_TEAM_NEARBY_ROLE] = Team.ShowNearby,
}

return Team
