-- The panel of an arena fight: names and health of both fighters.
local Fight = {}

function Fight:OnShow()
    self.ui.Begin.object:SetActive(true)
    self:Refresh()
    local fighters = ArenaMgr.Instance.ArenaFighters
    for i = 0, 1 do self.ui["Name" .. i].text = Common.PlainText(CommonTools.BytesToString(fighters[i].Name)) end
end

function Fight:Refresh()
    local arena = ArenaMgr.Instance
    for i = 0, 1 do self.ui["Health" .. i].fillAmount = arena.CurHP[i] / math.max(arena.ArenaFighters[i].HP, 1) end
end

Fight.events = {[GameEvent.GE_ARENA_HP_REFRESH] = Fight.Refresh}
Fight.clicks = {
    Begin = function(self)
        self.ui.Begin.object:SetActive(false)
        ArenaMgr.Instance:DoFight()
    end,
    Skip = function() ArenaMgr.Instance:DoSkipFight() end,
}

return Fight
