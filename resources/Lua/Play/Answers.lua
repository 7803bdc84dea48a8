-- Presses the buttons of dialogs in place of a person: reads a notice and closes it, says no to a question.
local Answers = {}
local readingTime = 1

-- The question that is open.
function Answers.Question()
    local dialog = MainPanelMgr.Instance:GetDialog "UICommonTk"
    return dialog and dialog.IsShown and dialog:GetEnvTable().logic
end

function Answers:Update()
    local question = self.Question()
    if not question or Clock.realTime < question.asked + readingTime then return end
    local no = question.ui.Cancel
    local button = no.object.activeSelf and no or question.ui.Ok
    button:Get(Button):Click()
end

return Answers
