-- After a new level, a player without a team announces the level and its position in the chat, and creates a team.
local level, role

return function()
    local player = PlayerData.Instance
    local now = player.BaseAttr.Level
    if role ~= player.RoleID then role, level = player.RoleID, now end
    local body = player:GetPlayer()
    if not body or now == level then return false end
    level = now
    if player.TeamData.TeamID ~= 0 then return false end
    local at = body.position
    local place = string.format("(%d,%.0f,%.0f)", MapMgr.Instance.EnterMapId, at.x, at.z)
    player.ChatData:SendChatMessageRequest(ChatChannel.CHAT_CHANNEL_WORLD, 0, "Level " .. now .. "! {1} " .. place)
    player.TeamData:SendCreateTeamRequest(0)
    return true
end
