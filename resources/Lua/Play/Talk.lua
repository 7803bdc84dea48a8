-- What is said in the chat.
local events = {}

function events.GE_CHAT_MESSAGE(event)
    local line = event.objParameter
    print(line.SenderName .. ": " .. Common.PlainText(line.Text))
end

return events
