-- Letters that the player opens.
local Tell = Read("Lua/Play/Diary").Tell
local events = {}

function events.GE_OpenMailResult(event)
    local mail = MailDataMgr.Instance:GetMailVo(event.msgParameter.id)
    Tell("Reads a letter: " .. mail:GetTitle() .. (mail.openMail:GetItemCount() > 0 and ". There is a gift in it" or ""))
end

return events
