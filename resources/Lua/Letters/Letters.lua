-- The player's letters. A gift stays in its letter until the player takes it.
local Items = Read "Lua/Bag/Items"
local waits = 1  -- state of a gift that the player hasn't taken
local Letters = {}

-- Unread letters come first. One that the player opens keeps its place until the letters are listed again.
function Letters:ListAgain()
    self.order = MailDataMgr.Instance:GetMail()
    self:Refresh()
end

function Letters:Refresh()
    local mails, letters = MailDataMgr.Instance, {}
    for _, id in pairs(self.order) do letters[#letters + 1] = mails.Mail[id] end
    self:List("Letters", letters, self.ShowLetter)
    self:ShowContents(self.chosen and mails.Mail[self.chosen], #letters)
end

function Letters:OnShow()
    self.chosen = nil
    self:ListAgain()
end

function Letters:ShowLetter(row, letter)
    local sent = letter:GetSendTime()
    row.Chosen.object:SetActive(letter.id == self.chosen)
    row.Subject.text = letter:GetTitle()
    row.Sent.text = string.format("%d-%02d-%02d  %02d:%02d", sent.year, sent.month, sent.day, sent.hour, sent.minute)
    row.Seal.sprite = AtlasManager.Instance:GetSprite(letter.read == 0 and "Icon:letter" or "Icon:letter_open")
    row.Gift.object:SetActive(letter.item == waits)
end

function Letters:ShowContents(letter, count)
    local opened, ui, gifts = letter and letter.openMail, self.ui, {}
    local hasGift = opened and letter.item == waits or false
    for i = 0, hasGift and 7 or -1 do
        local gift = opened.items[i]
        if gift and gift.itemid ~= 0 then gifts[#gifts + 1] = gift end
    end
    ui.Headline.text = opened and letter:GetTitle() or ""
    ui.Contents.text = opened and opened:GetContnet() or count > 0 and "Tap a letter to read it." or "You have no letters."
    self:List("Gifts", gifts, function(_, row, gift) Items.Show(row, gift.itemid, gift.itemcount) end)
    ui.Take.object:SetActive(hasGift)
    ui.Delete.object:SetActive(opened ~= nil and not hasGift)
end

Letters.clicks = {
    Letter = function(self, _, letter)
        self.chosen = letter.id
        if letter.openMail then self:Refresh() else NetLogicGame.Instance:SendReqOpenMail(letter.id) end
    end,
    Take = function(self) NetLogicGame.Instance:SendReqGetMailItem {self.chosen} end,
    Delete = function(self) NetLogicGame.Instance:SendReqDelMail {self.chosen} end,
}
Letters.events = {
    [GameEvent.GE_GetMailResult] = Letters.ListAgain,
    [GameEvent.GE_OpenMailResult] = Letters.Refresh,
    [GameEvent.GE_DelMail] = Letters.Refresh,
    [GameEvent.GE_GetMailItemResult] = function(self, event)
        for _, answer in pairs(event.msgParameter.items) do
            if answer.result == -1 then Common.ShowTips(Common.GetDoc(1602)) end
        end
        self:Refresh()
    end,
}

return Letters
