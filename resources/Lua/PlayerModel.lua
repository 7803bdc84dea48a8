-- What the player asks for himself.
local PlayerModel = {}

function PlayerModel.PlayerRevive()
    NetLogicGame.Instance:SendReqRevive(0, 0)
end

-- The client's native part calls these when he dies: it tells who has slain him, and whether he gets up by himself.
function CommonReviveSimple() PlayerModel.slain = Common.GetDoc(1414) end
function CommonPKReviveSimple(name) PlayerModel.slain = Common.PlainText(name) .. " has slain you" end
function CommonRevive()
    CommonReviveSimple()
    PlayerModel.PlayerRevive()
end

-- Other panels hide the notice: it comes back until he stands.
function PlayerModel:Update()
    if not self.slain then return end
    local player, panels = CoreEntry.gActorMgr.MainPlayer, MainPanelMgr.Instance
    if player and not player:IsDeath() then self.slain = nil end
    local lies = self.slain and player and not MapMgr.Instance.IsLoading or false
    if lies == panels:IsShow "UIRevive" then return end
    if lies then panels:ShowDialog "UIRevive" else panels:HideDialog "UIRevive" end
end

function PlayerModel:Reset() self.slain = nil end

return PlayerModel
