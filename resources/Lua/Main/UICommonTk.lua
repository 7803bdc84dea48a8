-- The dialog for questions, and for notices with a single button.
local UICommonTk = {}

function UICommonTk:Ask(title, text, onOk, onCancel, ok, cancel, holdsTaps)
    local ui = self.ui
    self.answers, self.asked = {Ok = onOk, Cancel = onCancel}, Clock.now
    ui.Shade.raycastTarget = holdsTaps or false
    ui.Cancel.object:SetActive(cancel ~= nil)
    UiUtil.SetAnchoredPosition(ui.Ok.node, cancel and 110 or 0, -85)
    ui.Message.text = text or ""
    ui.OkText.text, ui.CancelText.text = ok or Common.GetDoc(2), cancel or ""
    ui.Title.text = title or ""
end

-- Closes the dialog before it calls the answer, which may open the next question. A script may also ask the next one as
-- soon as this dialog closes, which replaces `answers`.
local function Answer(name)
    return function(self)
        local answer = self.answers[name]
        self:Close()
        if answer then answer() end
    end
end

UICommonTk.clicks = {Ok = Answer "Ok", Cancel = Answer "Cancel"}

return UICommonTk
