-- Letters that the player opens.
local events = {}

function events.GE_OpenMailResult(event)
    local mail = MailDataMgr.Instance:GetMailVo(event.msgParameter.id)
    print(string.format("Reads a letter: %s (%d kinds of things inside)", mail:GetTitle(), mail.openMail:GetItemCount()))
end

return events
