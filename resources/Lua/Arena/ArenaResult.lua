-- The panels after an arena fight, UIArenaSuccess and UIArenaFail. Their button leads back to the previous map.
local Result = {}

Result.clicks = {
    Leave = function()
        ArenaMgr.Instance.IsArenaFight = false
        ArenaMgr.Instance:SendReqExitArena()
        MainPanelMgr.Instance:ShowPanel "UIMain"
    end,
}

return Result
