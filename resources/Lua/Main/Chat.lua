-- The lines of the chat, as panels show them.
local Chat = {}
local Beside = Read "Lua/Play/Beside"
local own, others, notice = "8fd3c8", "f2c879", "b9c3d0"  -- colours
local most = 600  -- bytes in a line, with its markup

-- Cuts very long texts, because drawing them would take too long.
local function Shorten(text)
    return #text > most and Common.PlainText(text:sub(1, utf8.offset(text, 0, most) - 1)) .. " …" or text
end

-- Returns the texts of the last lines, the latest one first, and the latest line itself.
function Chat.LastLines(count)
    local lines, latest = {}, nil
    for _, line in pairs(PlayerData.Instance.ChatData:GetAllMessages(count)) do
        latest = latest or line
        local text = line.Text
        if line.SenderName == "" then
            text = string.format("<color=#%s>%s</color>", notice, text)
        else
            local colour = line.SenderID == PlayerData.Instance.RoleID and own or others
            text = string.format("<color=#%s>%s:</color> %s", colour, Common.PlainText(line.SenderName), text)
        end
        lines[#lines + 1] = text
    end
    return lines, latest
end

-- The link of a place is "4,line,map,x,z,…". Whoever has sent it stands there, so the player goes to a point beside it.
local function GoTo(link)
    local map, x, z = link:match "^4,%d+,(%d+),(%d+),(%d+)"
    if not map then return end
    ModelManager.Errands:Follow(false)
    CoreEntry.gAutoAIMgr.AutoFight = false
    local at = Vector3(tonumber(x), 0, tonumber(z))
    map = tonumber(map)
    if not PlayerData.Instance:MoveToPos(Beside(at, 1.5), map, 0) then TaskMgr.Instance:MoveToPos(at, map) end
end

-- Shows lines one above the other, the first one at the bottom, and returns their height. A tap on a place in them leads
-- there. Each line has a label of its own (UI/Templates/Main/ChatLine), because a tag that somebody leaves open changes the
-- rest of its label.
function Chat.Show(labels, lines, distance)
    local height = 0
    for i, label in ipairs(labels) do
        local rich = label:Get(RichLable)
        rich.text = Shorten(lines[i] or "")
        rich.OnHrefClick:RemoveAllListeners()
        rich.OnHrefClick:AddListener(GoTo)
        label.node.anchoredPosition = Vector2(0, height)
        label.node.size = Vector2(label.node.size.x, lines[i] and label.preferredHeight or 0)
        height = height + label.node.size.y + (lines[i] and distance or 0)
    end
    return height
end

-- Says something to all players.
function Chat.Say(text)
    if text:find "%S" then
        PlayerData.Instance.ChatData:SendChatMessageRequest(ChatChannel.CHAT_CHANNEL_WORLD, 0, text)
    end
end

-- What the player has typed, the oldest line first: `said` until the server has read it, `lost` when the connection was lost
-- before. Lost lines return to the field, one after the other. If somebody has read one, the server repeats it after the
-- reconnect, and it leaves the field again.
local said, lost = {}, {}
local unnoticed = 60  -- seconds: a lost connection is noticed earlier (HEART_BEAT_… in Data/CommonSetting)

function Chat.Reset() said, lost = {}, {} end

function Chat.OnLost()
    for _, line in ipairs(said) do
        if Clock.realTime < line.time + unnoticed then lost[#lost + 1] = line end
    end
    said = {}
end

-- Puts the next lost line into the field once it is empty and nobody types: the player has then said or deleted the last one.
-- Panels call this while they show the field.
function Chat.Refill(field)
    local line = lost[1]
    if not line or field.text ~= "" or InputField.edited then return end
    if line.field then table.remove(lost, 1) else field.text, line.field = line.typed, field end
end

-- Says what the player has typed. Without a connection it stays in the field.
function Chat.SayTyped(field)
    local line = {typed = field.text, sent = ChatData.GetSendMessage(field.text), time = Clock.realTime}
    Chat.Say(line.sent)
    if not CoreEntry.netMgr.Reconnect:HasRole() then return end
    if line.typed:find "%S" then said[#said + 1] = line end
    field.text = ""
    Chat.Refill(field)
end

CoreEntry.gEventMgr:AddListener(GameEvent.GE_CHAT_MESSAGE, function(_, event)
    local repeated = event.objParameter
    if repeated.SenderID ~= PlayerData.Instance.RoleID then return end
    for i, line in ipairs(lost) do
        if line.sent == repeated.Text then
            local text = line.field and line.field.text or ""  -- the player may have typed on behind the line
            if text:sub(1, #line.typed) == line.typed then line.field.text = text:sub(#line.typed + 1) end
            return table.remove(lost, i)
        end
    end
    -- Forgets this line and all earlier ones, because the server has read them, too, even if it has refused them. If it has
    -- changed the text, as filters do, no line is equal, and all are forgotten.
    repeat local line = table.remove(said, 1) until not line or line.sent == repeated.Text
end, false)

-- Returns the player's place, as "(1001,45,14)". In a line of the chat it becomes a link that leads there. Rounded down, it
-- stays in the player's cell of the walk grid, and never lies inside a wall.
function Chat.Place()
    local at = PlayerData.Instance:GetPlayer().position
    return string.format("(%d,%d,%d)", MapMgr.Instance.EnterMapId, at.x // 1, at.z // 1)
end

return Chat
