-- The death of the local player: revives it, and shows a notice until then.
local PlayerModel = {}
local moment = 3  -- seconds in which the player sees what has happened

function PlayerModel.PlayerRevive()
    NetLogicGame.Instance:SendReqRevive(0, 0)
end

-- Native code calls one of these when the player dies, except in some dungeons: CommonRevive when auto-fight is on and
-- set to revive the player, else CommonPKReviveSimple when another player did it, else CommonReviveSimple.
function CommonReviveSimple() PlayerModel.slain = Common.GetDoc(1414) end
function CommonPKReviveSimple(name) PlayerModel.slain = Common.PlainText(name) .. " has killed you" end
function CommonRevive()
    CommonReviveSimple()
    PlayerModel.reviveAt = Clock.now + moment
end

-- Shows the notice again when another panel has hidden it, until the player is alive. Requests for a revival may get lost:
-- asks again until one is answered.
function PlayerModel:Update()
    if not self.slain then return end
    local player, panels = CoreEntry.gActorMgr.MainPlayer, MainPanelMgr.Instance
    if player and not player:IsDeath() then self:Reset() end
    if self.reviveAt and Clock.now >= self.reviveAt then
        self.reviveAt = Clock.now + moment
        self.PlayerRevive()
    end
    local lies = self.slain and player and not MapMgr.Instance.IsLoading or false
    if lies == panels:IsShow "UIRevive" then return end
    if lies then panels:ShowDialog "UIRevive" else panels:HideDialog "UIRevive" end
end

function PlayerModel:Reset() self.slain, self.reviveAt = nil, nil end

return PlayerModel
