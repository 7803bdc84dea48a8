-- Story lines for the messages of the chat.
local Tell = Read("Lua/Play/Diary").TellAfter
local events = {}

function events.GE_CHAT_MESSAGE(event)
    local line = event.objParameter
    Tell(Common.PlainText(line.SenderName) .. ": " .. line.Text)
end

return events
