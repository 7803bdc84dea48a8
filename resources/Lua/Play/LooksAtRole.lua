-- Opens the role panel after each new level, for four seconds. The player does nothing else meanwhile, because another
-- panel would replace it.
local seen, opens, closes

return function(now)
    local level, panels = PlayerData.Instance.BaseAttr.Level, MainPanelMgr.Instance
    if closes and now >= closes then
        closes = nil
        if panels:IsShow "UIRole" then panels:Close "UIRole" end
    end
    if seen and level > seen then opens = now + 1 end
    if opens and now >= opens then
        panels:Open "UIRole"
        opens, closes = nil, now + 4
    end
    seen = level
    return (opens or closes) ~= nil
end
