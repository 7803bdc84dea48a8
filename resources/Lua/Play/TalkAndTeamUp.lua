-- After a new level, a player without a team looks for company in the chat, and creates a team.
local Chat = Read "Lua/Main/Chat"
local level, role

return function()
    local player = PlayerData.Instance
    local now = player.BaseAttr.Level
    if role ~= player.RoleID then role, level = player.RoleID, now end
    if not player:GetPlayer() or now == level then return false end
    level = now
    if player.TeamData.TeamID ~= 0 then return false end
    Chat.Say("Who comes along? {1} " .. Chat.Place())
    player.TeamData:SendCreateTeamRequest(0)
    return true
end
