-- Shows models that no other panel shows: another player, a character and treasures. UI/Templates/Fair/UIFigures explains
-- them.
local Figures = {}
local elder, fox, treasures = "Model/elder/elder", 4302, {4201, 403, 402}  -- a template; models (t_model)

-- Asks the server what the first player in sight wears.
local function AskForOther()
    for _, actor in pairs(CoreEntry.gActorMgr:GetAllPlayerActors()) do
        if actor ~= CoreEntry.gActorMgr.MainPlayer then
            return OtherPlayerData.Instance:SendInfoQueryRequest(actor.ServerID, OtherPlayerInfoType.INFO_TYPE_BASIC)
        end
    end
end

function Figures:OnShow()
    AskForOther()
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

Figures.events = {
    [GameEvent.GE_OTHERPLAYER_LOAD_OVER] = AskForOther,  -- after a login, players appear later than the panel
    [GameEvent.GE_OTHER_PLAYER_BASIC] = function(self)
        self.ui.Name.text = Common.PlainText(CommonTools.BytesToString(OtherPlayerData.Instance.BasicInfo.RoleName))
        OtherPlayerModelShow.ShowOtherPlayerModel()
    end,
}

return Figures
