-- Asks the player about invitations into a team, but never in place of another question. Of the invitations that wait
-- meanwhile, only the newest counts. Also tells who joins or leaves the player's team.
local Invitations = {}

local function Answer(invitation, operate)
    return function()
        PlayerData.Instance.TeamData:SendInviteApproveRequest(invitation.TeamID, operate, invitation.Type)
    end
end

function Invitations:InitPlayerData()
    if self.listens then return end
    self.listens = true
    local function Listen(event, listener) CoreEntry.gEventMgr:AddListener(event, listener, false) end
    Listen(GameEvent.GE_TEAM_INVITE_REQUEST, function()
        local team = PlayerData.Instance.TeamData
        self.newest = team:GetNextInviteJoinInfo()
        team:RemoveFirstInviteJoinInfo()
    end)
    Listen(GameEvent.GE_TEAM_JOIN, function(_, event)
        local member = event.objParameter  -- nil for robots, whose arrival is repeated at each login
        if member then Common.ShowHint(Common.PlainText(CommonTools.BytesToString(member.RoleName)) .. " joins the team") end
    end)
    Listen(GameEvent.GE_TEAM_EXIT, function(_, event)
        Common.ShowHint(Common.PlainText(event.stringParameter) .. " leaves the team")
    end)
end

function Invitations:Update()
    local newest = self.newest
    if not newest or MapMgr.Instance.IsLoading or MainPanelMgr.Instance:IsShow "UICommonTk" then return end
    self.newest = nil
    local question = Common.PlainText(newest.LeaderName) .. " invites you into a team."
    Common.ShowTipDlg("Team", question, Answer(newest, 1), Answer(newest, 0), "Join", "No")
end

function Invitations:Reset() self.newest = nil end

return Invitations
