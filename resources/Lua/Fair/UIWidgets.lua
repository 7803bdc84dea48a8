-- More widgets that no other panel shows. UI/Templates/Fair/UIWidgets explains them.
local Widgets = {}
local route = {Vector2(-60, -80), Vector2(0, -20), Vector2(0, 60)}
local workTime = 1000  -- milliseconds
local jump = Vector3(0, -1, 0)  -- TweenPositionY ends 1 above its goal, so this leads back to the coin's place

function Widgets:OnShow()
    self.ui.Route:Get(MapPath):SetPathForLua(route)
    self.ui.Stars.CurValue = 4  -- the first star of the second tier, then two of the first
    ScrollUtil.SetVerticalNormalized(self.ui.Scroll:Get(ScrollView), 0)  -- to the last line
end

Widgets.clicks = {
    Start = function(self, button)
        button:Get(ScaleAni):Play()
        self.ui.StartText.text = "Wait"
        self.ui.Work:Get(CommonProgress):SetInfo(workTime)
    end,
    -- Counts the heading's size up, and lets the coin jump.
    Land = function(self)
        TweenAttr.Begin(self.ui.Heading.object, function(size) self.ui.Heading.fontSize = math.floor(size) end, 0.5, 10, 20)
        TweenPositionY.BeginOffset(self.ui.Coin.object, 1, jump)
    end,
}
Widgets.events = {[GameEvent.GE_CC_SliderTimeOver] = function(self) self.ui.StartText.text = "Done" end}

return Widgets
