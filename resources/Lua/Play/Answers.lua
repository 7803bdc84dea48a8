-- Answers dialogs for the sample player: closes notices, accepts invitations into a team and declines other questions, each
-- after a second. While somebody uses the screen, that person answers.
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
    local ui = question.ui
    local invites = ui.OkText.text == "Join"
    local declines = ui.Cancel.object.activeSelf and not invites
    ui[declines and "Cancel" or "Ok"]:Get(Button):Click()
end

return Answers
