-- The role panel: the player's name, level, power and model, and the story so far (Lua/Play/Diary).
local Diary, Chat = Read "Lua/Play/Diary", Read "Lua/Main/Chat"
local UIRole = {}

function UIRole:ShowFigures()
    local own, ui = PlayerData.Instance.BaseAttr, self.ui
    ui.Title.text = Common.PlainText(own.Name)
    ui.Level.text = "Level " .. own.Level
    ui.Power:Get(NumberScrollPower).Value = own.Power
end

-- The latest line is at the top.
function UIRole:ShowStory()
    local ui, labels = self.ui, self.labels or {}
    self.labels = labels
    for i = #labels + 1, #Diary.lines do
        local line = SceneObject.Instantiate(ui.Line.object, ui.Lines)
        line:SetActive(true)
        labels[i] = line:Get(Text)
    end
    ui.Lines.size = Vector2(ui.Lines.size.x, Chat.Show(labels, Diary.lines, 10))
    ui.Story:Get(ScrollView).verticalPosition = 1
end

function UIRole:OnShow()
    self:ShowFigures()
    self:ShowStory()
    PlayerModelShowInfo.ShowPlayerModel()
end

function UIRole:OnHide() PlayerModelShowInfo.HideModel() end

UIRole.events = {
    [GameEvent.GE_PLAYER_LV] = UIRole.ShowFigures,
    [GameEvent.GE_PLAYER_POWER] = UIRole.ShowFigures,
}

return UIRole
