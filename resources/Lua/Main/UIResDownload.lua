-- Shows the progress while the next map is being downloaded. The client then enters the map by itself.
local UIResDownload = {}

function UIResDownload:OnShow()
    print(Common.GetDoc(1110))
    self:Refresh()
end

function UIResDownload:Refresh()
    local updates = ABUpdateMgr.Instance
    local done, all = updates:GetCurrentDownloadNum(), updates:GetTotalDownloadNum()
    self.ui.Note.text = Common.GetDoc(1110) .. " " .. done .. " / " .. all
    self.ui.Bar.fillAmount = done / math.max(all, 1)
end

-- The client repeats failed downloads every 30 seconds, but a full phone needs the player's help.
function UIResDownload:OnFailure() self.ui.Note.text = Common.GetDoc(1111) end

UIResDownload.events = {
    [GameEvent.GE_ASSET_DOWNLOAD_COMPLETE] = UIResDownload.Refresh,
    [GameEvent.GE_ASSET_DOWNLOAD_ERROR] = UIResDownload.OnFailure,
}

return UIResDownload
