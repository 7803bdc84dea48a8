-- Opens the role panel after each new level, for four seconds or until somebody takes over. The player does nothing else
-- meanwhile, because another panel would replace it.
local WhoPlays = Read "Lua/Play/WhoPlays"
local seen, opens, closes

return function(now)
    local level, panels, plays = PlayerData.Instance.BaseAttr.Level, MainPanelMgr.Instance, WhoPlays.Sample()
    if closes and (now >= closes or not plays) then
        closes = nil
        if panels:IsShow "UIRole" then panels:Close "UIRole" end
    end
    if seen and level > seen then opens = now + 1 end
    if plays and opens and now >= opens then
        panels:Open "UIRole"
        opens, closes = nil, now + 4
    end
    seen = level
    return (opens or closes) ~= nil
end
