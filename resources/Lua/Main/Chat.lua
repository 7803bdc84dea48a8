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

-- The player's last line. When the connection is lost before the server has repeated it, probably nobody has read it, and it
-- returns to the front of its field. If somebody has, the server repeats it after the reconnect, and it leaves the field again.
local last
local unnoticed = 60  -- seconds: a lost connection is noticed earlier (HEART_BEAT_… in Data/CommonSetting)

function Chat.Reset() last = nil end

-- Says what the player has typed. Without a connection it stays in the field.
function Chat.SayTyped(field)
    local text = field.text
    Chat.Say(text)
    if not CoreEntry.netMgr.Reconnect:HasRole() then return end
    last = text:find "%S" and {text = text, field = field, time = Clock.realTime} or last
    field.text = ""
end

function Chat.OnLost()
    if not last or last.returned or Clock.realTime > last.time + unnoticed then return end
    local field, typed = last.field, last.field.text
    last.returned = last.text .. (typed == "" and "" or " ")
    field.text = last.returned .. typed
    if field.text ~= last.returned .. typed then field.text = typed end  -- it has no room for both
end

CoreEntry.gEventMgr:AddListener(GameEvent.GE_CHAT_MESSAGE, function(_, event)
    if not last or event.objParameter.SenderID ~= PlayerData.Instance.RoleID then return end
    local field, returned = last.field, last.returned
    if returned and field.text:sub(1, #returned) == returned then field.text = field.text:sub(#returned + 1) end
    last = nil
end, false)

-- Returns the player's place, as "(1001,45,14)". In a line of the chat it becomes a link that leads there. Rounded down, it
-- stays in the player's cell of the walk grid, and never lies inside a wall.
function Chat.Place()
    local at = PlayerData.Instance:GetPlayer().position
    return string.format("(%d,%d,%d)", MapMgr.Instance.EnterMapId, at.x // 1, at.z // 1)
end

return Chat
