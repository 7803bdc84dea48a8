-- The role panel: the player's name, level, power and model, and the story so far (Lua/Play/Diary).
local Diary, Chat = Read "Lua/Play/Diary", Read "Lua/Main/Chat"
local UIRole = {}

function UIRole:ShowFigures()
    local own, ui = PlayerData.Instance.BaseAttr, self.ui
    ui.Title.text = Common.PlainText(own.Name)
    ui.Level.text = "Level " .. own.Level
    ui.Power.Value = own.Power
end

function UIRole:OnShow()
    self:ShowFigures()
    local lines = {}
    for i, line in ipairs(Diary.lines) do lines[#Diary.lines + 1 - i] = line end  -- the latest one first
    self:List("Story", lines, function(_, row, line) Chat.Show(row.Line:Get(RichLable), Chat.InOneLine(line)) end)
    PlayerModelShowInfo.ShowPlayerModel()
end

function UIRole:OnHide() PlayerModelShowInfo.HideModel() end

UIRole.events = {
    [GameEvent.GE_PLAYER_LV] = UIRole.ShowFigures,
    [GameEvent.GE_PLAYER_POWER] = UIRole.ShowFigures,
}

return UIRole
