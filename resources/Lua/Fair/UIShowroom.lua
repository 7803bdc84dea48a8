-- The showroom of the fairground: widgets and models that no other panel shows. UI/Templates/Fair/UIShowroom explains them.
local Showroom = {score = 0}
local most, fox, deer = 100, 4302, 1  -- the highest score; a model (t_model); a mount (t_horse)

function Showroom:ShowScore(before)
    local ui = self.ui
    ui.Stars.CurValue = self.score // 20
    if self.score // 20 > before // 20 then ui.Stars:SetEffectCurValue(self.score // 20) end
    ui.Score:Get(NumberScroll).Value = self.score
    ui.EvenFill:Get(VRN_CommonProgressSlider):SetValue(before / most, self.score / most)
    ui.GrowFill:Get(VRN_GrowAnimation):ShowGrowAnimation(self.score / most, 0, function() end)
end

function Showroom:Raise()
    local before = self.score
    self.score = math.min(before + 10, most)
    self:ShowScore(before)
end

function Showroom:ShowTab(index)
    self.tab = index
    self.ui.WidgetsTab:Get(Toggle).isOn, self.ui.ModelsTab:Get(Toggle).isOn = index == 0, index == 1
    self.ui.Widgets.object:SetActive(index == 0)
    self.ui.Models.object:SetActive(index == 1)
    if index == 0 then return RideModelShow.HideRideModel() end
    self.ui.Model:Get(MagicKeyDrag):SetModel(fox, 1, false)
    RideModelShow.ShowRideModel(deer)
end

function Showroom:OnShow()
    self.ui.More:Get(OnButtonPressed).action = function() self:Raise() end
    for _, tab in pairs {self.ui.WidgetsTab, self.ui.ModelsTab} do
        -- A tap on the chosen tab switches its toggle off: `ShowTab` switches it on again.
        tab:Get(ToggleText).action = function(index, isOn)
            if isOn ~= (index == self.tab) then self:ShowTab(index) end
        end
    end
    self:ShowTab(0)
    self:ShowScore(self.score)
end

function Showroom:OnHide()
    RideModelShow.HideRideModel()
    MainPanelMgr.Instance:Close "UIRule"  -- the rules are about this panel
end

return Showroom
