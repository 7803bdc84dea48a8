-- Presses the buttons of dialogs in place of a person: reads a notice and closes it, says no to a question.
local Answers = {}
local readingTime = 1

function Answers:Update()
    local dialog = MainPanelMgr.Instance:GetDialog "UICommonTk"
    if not dialog or not dialog.IsShown then return end
    local question = dialog:GetEnvTable().logic
    if Clock.realTime < question.asked + readingTime then return end
    local no = question.ui.Cancel
    local button = no.object.activeSelf and no or question.ui.Ok
    button:Get(Button):Click()
end

return Answers
