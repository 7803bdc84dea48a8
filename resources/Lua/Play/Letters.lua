-- Story lines about letters that the player opens.
local Tell = Read("Lua/Play/Diary").Tell
local events = {}

function events.GE_OpenMailResult(event)
    local mail = MailDataMgr.Instance:GetMailVo(event.msgParameter.id)
    local title = mail:GetTitle()
    if mail.openMail:GetItemCount() > 0 then title = title:gsub("[^%p]$", "%0.") .. " There is a gift in it" end
    Tell("Reads a letter: " .. title)
end

return events
