-- The role panel: the player's name, level, power and model, and the story so far (Lua/Play/Diary).
local Diary = Read "Lua/Play/Diary"
local UIRole = {}

function UIRole:ShowFigures()
    local own, ui = PlayerData.Instance.BaseAttr, self.ui
    ui.Name.text = Common.PlainText(own.Name)
    ui.Level.text = "Level " .. own.Level
    ui.Power.Value = own.Power
end

-- Pictures in chat messages are nearly three lines high. This shrinks them to the height of one line. It looks at each part
-- of the text up to a "/" or ">", because one pattern for the whole tag takes very long for some texts.
local function InOneLine(text)
    return (text:gsub("([^/>]*)(/?>?)", function(part, ending)
        return ending == "/>" and part:gsub("(<image name=[^,]*).*", "%1,1.4") .. ending
    end))
end

function UIRole:OnShow()
    self:ShowFigures()
    if not self.fill then
        self.fill = function(index, item)
            item.object:Get(RichLable).text = InOneLine(self.lines[#self.lines - index])
        end
        self.ui.Lines:AddItemUpdateListener(self.fill)
    end
    self.lines = {table.unpack(Diary.lines)}  -- a copy, which `fill` shows with the latest line first
    self.ui.Lines.Count = #self.lines
    PlayerModelShowInfo.ShowPlayerModel()
end

function UIRole:OnHide() PlayerModelShowInfo.HideModel() end

UIRole.events = {
    [GameEvent.GE_PLAYER_LV] = UIRole.ShowFigures,
    [GameEvent.GE_PLAYER_POWER] = UIRole.ShowFigures,
}

return UIRole
