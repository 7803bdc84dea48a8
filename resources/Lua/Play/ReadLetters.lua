-- Opens each letter, takes the attached items and deletes the letter, one step at a time. Items that don't fit into the bag
-- stay in their letter. The player asks for them again after a minute.
local pause, patience = 2, 60  -- seconds
local due, later = 0, {}  -- later: by letter, when to ask for its items again

return function(now)
    if now < due then return false end
    due = now + pause
    local mails, front = MailDataMgr.Instance, NetLogicGame.Instance
    local ids, gifts = mails:GetMail(), {}
    for i = 0, ids.Count - 1 do
        local mail = mails:GetMailVo(ids[i])
        if mail.read == 0 then
            front:SendReqOpenMail(mail.id)
            return true
        elseif mail.item ~= 1 then
            front:SendReqDelMail {mail.id}
            return true
        elseif now >= (later[mail.id] or 0) then
            later[mail.id] = now + patience
            gifts[#gifts + 1] = mail.id
        end
    end
    if #gifts > 0 then front:SendReqGetMailItem(gifts) end
    return #gifts > 0
end
