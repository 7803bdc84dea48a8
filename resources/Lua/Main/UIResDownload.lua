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

local tried = {}

-- The client repeats failed downloads every 30 seconds, but a full phone needs the player's help. When a new version has
-- replaced the packet on the content server, only an update helps. The login starts it.
function UIResDownload:OnFailure()
    self.ui.Note.text = Common.GetDoc(1111)
    ABCommon.GetVersion(function(success, version)
        local isNew = success and version ~= ABCommon.ForceVersion and not version:find "<" and not tried[version]
        if not isNew or not MainPanelMgr.Instance:IsShow "UIResDownload" then return end
        tried[version] = true
        CoreEntry.netMgr.Reconnect:RequestToLogin()
    end)
end

UIResDownload.events = {
    [GameEvent.GE_ASSET_DOWNLOAD_COMPLETE] = UIResDownload.Refresh,
    [GameEvent.GE_ASSET_DOWNLOAD_ERROR] = UIResDownload.OnFailure,
}

return UIResDownload
