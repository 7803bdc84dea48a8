-- Won or lost: the player goes back to where he came from.
local Result = {}

Result.clicks = {
    Leave = function()
        ArenaMgr.Instance.IsArenaFight = false
        ArenaMgr.Instance:SendReqExitArena()
        MainPanelMgr.Instance:ShowPanel "UIMain"
    end,
}

return Result
