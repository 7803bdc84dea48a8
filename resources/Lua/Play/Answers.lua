-- Answers dialogs for the sample player: closes notices and declines questions, each after a second. While somebody uses the
-- screen, that person answers.
local Answers = {}
local WhoPlays = Read "Lua/Play/WhoPlays"
local readingTime = 1

-- Returns the logic of the open question or notice, or a false value when there is none.
function Answers.Question()
    local dialog = MainPanelMgr.Instance:GetDialog "UICommonTk"
    return dialog and dialog.IsShown and dialog:GetEnvTable().logic
end

function Answers:Update()
    local question = self.Question()
    if not question or Clock.now < question.asked + readingTime or not WhoPlays.Sample() then return end
    local no = question.ui.Cancel
    local button = no.object.activeSelf and no or question.ui.Ok
    button:Get(Button):Click()
end

return Answers
