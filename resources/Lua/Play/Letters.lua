-- Letters that the player opens.
local Tell = require("Lua/Play/Diary").Tell
local events = {}

function events.GE_OpenMailResult(event)
    local mail = MailDataMgr.Instance:GetMailVo(event.msgParameter.id)
    Tell(string.format("Reads a letter: %s (%d kinds of things inside)", mail:GetTitle(), mail.openMail:GetItemCount()))
end

return events
