-- The loading screen between two maps: the name and the picture of the next map, a tip, and a progress bar.
local PanelLoadingWindow = {}
local tips = {
    "A yellow mark over a character means a quest.",
    "Tap on the quest in the upper left corner to go there.",
    "Drag the stick in the lower left corner to run.",
    "Hold the sword to go on striking.",
    "Drag anywhere else on the screen to look around.",
    "Equipment in your bag helps only after you put it on.",
}
local shown = 0  -- number of tips until now

function PanelLoadingWindow:OnShow()
    local ui, map = self.ui, ConfigData.Table "t_map"[MapMgr.Instance.EnterMapId]
    ui.Bar.fillAmount = 0
    ui.Picture.object:SetActive(map ~= nil)  -- nil on the way to the login
    if map then ui.Picture.sprite = AtlasManager.Instance:GetSprite(map.picture) end
    ui.Place.text = map and map.name or ""
    ui.Tip.text = tips[shown % #tips + 1]
    shown = shown + 1
end

PanelLoadingWindow.events = {
    [GameEvent.GE_LOADSCENE_PROGRESS] = function(self, event) self.ui.Bar.fillAmount = event.floatParameter end,
}

return PanelLoadingWindow
