-- The loading screen between two maps, with a progress bar.
local PanelLoadingWindow = {}

function PanelLoadingWindow:OnShow() self.ui.Bar.fillAmount = 0 end

PanelLoadingWindow.events = {
    [GameEvent.GE_LOADSCENE_PROGRESS] = function(self, event) self.ui.Bar.fillAmount = event.floatParameter end,
}

return PanelLoadingWindow
