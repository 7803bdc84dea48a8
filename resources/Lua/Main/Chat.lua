-- The lines of the chat, as panels show them.
local Chat = {}
local Beside = Read "Lua/Play/Beside"
local own, others, notice = "8fd3c8", "f2c879", "b9c3d0"  -- colours
local most = 600  -- bytes in a line, with its markup

-- Returns a text that fits into one line. Very long ones are cut, because drawing them would take too long. Pictures in chat
-- messages are nearly three lines high, and become as high as the letters. The pattern looks at each part of the text up to
-- a "/" or ">", because one pattern for the whole tag takes very long for some texts.
function Chat.InOneLine(text)
    if #text > most then return Common.PlainText(text:sub(1, utf8.offset(text, 0, most) - 1)) .. " …" end
    return (text:gsub("([^/>]*)(/?>?)", function(part, ending)
        return ending == "/>" and part:gsub("(<image name=[^,]*).*", "%1,1") .. ending
    end))
end

-- Returns the last lines, the latest one first.
function Chat.LastLines(count)
    local lines = {}
    for _, line in pairs(PlayerData.Instance.ChatData:GetAllMessages(count)) do
        local text = Chat.InOneLine(line.Text)
        if line.SenderName == "" then
            text = string.format("<color=#%s>%s</color>", notice, text)
        else
            local colour = line.SenderID == PlayerData.Instance.RoleID and own or others
            text = string.format("<color=#%s>%s:</color> %s", colour, Common.PlainText(line.SenderName), text)
        end
        lines[#lines + 1] = text
    end
    return lines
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

-- Shows lines in a `RichLable`. A tap on a place in them leads there.
function Chat.Show(label, lines)
    label.text = lines
    label.OnHrefClick:RemoveAllListeners()
    label.OnHrefClick:AddListener(GoTo)
end

-- Says something to all players.
function Chat.Say(text)
    if text:find "%S" then
        PlayerData.Instance.ChatData:SendChatMessageRequest(ChatChannel.CHAT_CHANNEL_WORLD, 0, text)
    end
end

-- Returns the player's place, as "(1001,45,14)". In a line of the chat it becomes a link that leads there.
function Chat.Place()
    local at = PlayerData.Instance:GetPlayer().position
    return string.format("(%d,%.0f,%.0f)", MapMgr.Instance.EnterMapId, at.x, at.z)
end

return Chat
