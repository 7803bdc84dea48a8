-- Opens each letter, takes the attached items and deletes the letter, one step at a time.
local pause = 2  -- seconds
local due = 0

return function(now, asked)
    if now < due and not asked then return false end
    due = now + pause
    local mails, front = MailDataMgr.Instance, NetLogicGame.Instance
    local ids = mails:GetMail()
    if ids.Count == 0 then return false end
    local mail = mails:GetMailVo(ids[0])
    if mail.read == 0 then
        front:SendReqOpenMail(mail.id)
    elseif mail.item == 1 then
        front:SendReqGetMailItem {mail.id}
    else
        front:SendReqDelMail {mail.id}
    end
    return true
end
