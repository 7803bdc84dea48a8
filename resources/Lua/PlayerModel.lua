-- What the player asks for himself.
local PlayerModel = {}

function PlayerModel.PlayerRevive()
    NetLogicGame.Instance:SendReqRevive(0, 0)
end

return PlayerModel
