-- Fights in the arena every ten minutes, from level 4 on.
local patience = 40  -- seconds until the player skips the rest of the fight
local pause = 600  -- seconds between two visits
local fromLevel = 4
local role, visit, due, began

-- After a fight, the opponents on the list have other ranks.
CoreEntry.gEventMgr:AddListener(GameEvent.GE_SC_ARENA_CHALLENGE_RESULT, function()
    ArenaMgr.Instance:SendReqArenaInfo()
    ArenaMgr.Instance:SendReqArenaList(1)
end, false)
-- The player leaves the arena a while after the end of a fight, and may have begun to count again.
CoreEntry.gEventMgr:AddListener(GameEvent.GE_SC_ARENA_ENTER, function() began = nil end, false)

local function Press(panel, button)
    local panels = MainPanelMgr.Instance
    if not panels:IsShow(panel) then return false end
    local part = panels:GetPanel(panel):GetEnvTable().logic.ui[button]
    if part.object.activeSelf then part:Get(Button):Click() end
    return true
end

return function(now)
    local player, arena = PlayerData.Instance, ArenaMgr.Instance
    if role ~= player.RoleID then role, visit, due, began = player.RoleID, 0, 0, nil end
    if arena.IsArenaFight then
        if now < due then return true end
        due = now + 1.5
        if Press("UIArenaSuccess", "Leave") or Press("UIArenaFail", "Leave") then
            began = nil
        else
            began = began or now
            if now < began + patience then
                Press("UIArenaFight", "Begin")
            elseif Press("UIArenaFight", "Skip") then
                print "Skips the fight"
            end
        end
        return true
    end
    if now < visit or CPlayerObject.IsInDungeon() or player.BaseAttr.Level < fromLevel or arena.ChallengeList.Count == 0 then
        return false
    end
    visit = now + pause
    CoreEntry.gAutoAIMgr.AutoFight = false
    arena:SendReqChallenge(arena.ChallengeList[0].Rank)
    return true
end
