-- Shows models that no other panel shows: another player, a character and treasures. UI/Templates/Fair/UIFigures explains
-- them.
local Figures = {}
local elder, fox, treasures = "Model/elder/elder", 4302, {4201, 403, 402}  -- a template; models (t_model)

-- The first player in sight. The server sends what this player wears.
local function Other()
    for _, actor in ipairs(CoreEntry.gActorMgr:GetAllPlayerActors()) do
        if actor ~= CoreEntry.gActorMgr.MainPlayer then return actor end
    end
end

function Figures:OnShow()
    local other = Other()
    if other then OtherPlayerData.Instance:SendInfoQueryRequest(other.ServerID, OtherPlayerInfoType.INFO_TYPE_BASIC) end
    NpcCameraShow.ShowModel(elder)
    local view = self.ui.Treasures:Get(SecrectTreasure)
    for i, model in ipairs(treasures) do view:SetModel(model, i - 1) end
    view:SetModel(fox, #treasures)  -- drags turn the model that is set last
    UIEventListener.Get(self.ui.Treasures.object).onDrag = function(object, drag) view:OnDragEvent(object, drag) end
end

function Figures:OnHide()
    OtherPlayerModelShow.HideModel()
    NpcCameraShow.DestroyNpcCamera()
end

Figures.events = {[GameEvent.GE_OTHER_PLAYER_BASIC] = function(self)
    self.ui.Name.text = Common.PlainText(CommonTools.BytesToString(OtherPlayerData.Instance.BasicInfo.RoleName))
    OtherPlayerModelShow.ShowOtherPlayerModel()
end}

return Figures
