-- Asks the player about each invitation into a team.
local Invitations = {}

local function Answer(invitation, operate)
    return function()
        PlayerData.Instance.TeamData:SendInviteApproveRequest(invitation.TeamID, operate, invitation.Type)
    end
end

function Invitations:InitPlayerData()
    if self.listens then return end
    self.listens = true
    CoreEntry.gEventMgr:AddListener(GameEvent.GE_TEAM_INVITE_REQUEST, function()
        local team = PlayerData.Instance.TeamData
        local invitation = team:GetNextInviteJoinInfo()
        team:RemoveFirstInviteJoinInfo()
        local question = Common.PlainText(invitation.LeaderName) .. " invites you into a team."
        Common.ShowTipDlg("Team", question, Answer(invitation, 1), Answer(invitation, 0), "Join", "No")
    end, false)
end

return Invitations
