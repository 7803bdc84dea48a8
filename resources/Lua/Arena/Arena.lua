-- The player's rank in the arena, and the opponents to choose from.
local Arena = {}

function Arena:Refresh()
    local arena, rivals = ArenaMgr.Instance, {}
    for _, rival in pairs(arena.ChallengeList) do rivals[#rivals + 1] = rival end
    self:List("Rivals", rivals, function(_, row, rival)
        row.Place.text = tostring(rival.Rank)
        row.Name.text = Common.PlainText(CommonTools.BytesToString(rival.Name))
    end)
    self.ui.Rank.text = arena.MeArenaInfo and "Your rank: " .. arena.MeArenaInfo.Rank or ""
end

function Arena:OnShow()
    ArenaMgr.Instance:SendReqArenaInfo()
    ArenaMgr.Instance:SendReqArenaList(1)
    self:Refresh()
end

Arena.clicks = {
    Fight = function(self, _, rival)
        if CPlayerObject.IsInDungeon() then return Common.ShowTips "First leave the dungeon" end
        self:Close()
        CoreEntry.gAutoAIMgr.AutoFight = false
        ArenaMgr.Instance:SendReqChallenge(rival.Rank)
    end,
}
Arena.events = {[GameEvent.GE_SC_ARENA_INFO] = Arena.Refresh, [GameEvent.GE_SC_ARENA_LIST] = Arena.Refresh}

return Arena
