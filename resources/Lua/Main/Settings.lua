-- The settings: music, sounds and the quality of the picture. The client keeps them for its next start.
local Settings = {clicks = {}}

-- By the name of the button: whether it is chosen.
local isChosen = {}
local function Choice(name, is, choose)
    isChosen[name] = is
    Settings.clicks[name] = function(self)
        choose()
        self:OnShow()
    end
end

function Settings:OnShow()
    for name, is in pairs(isChosen) do self:Parts(name).Chosen.object:SetActive(is()) end
end

-- With both switched off, the client is silent, whatever its content plays.
local function SetVolume() SoundMgr.Volume = (CoreEntry.bMusicToggle or CoreEntry.cfg_bEaxToggle) and 1 or 0 end

for name, on in pairs {MusicOn = true, MusicOff = false} do
    Choice(name, function() return CoreEntry.bMusicToggle == on end, function()
        Prefs.SetInt("set_music", on and 1 or 0)
        if CoreEntry.bMusicToggle ~= on then CoreEntry.bMusicToggle = on end  -- it would begin again
        SetVolume()
    end)
end

for name, on in pairs {SoundsOn = true, SoundsOff = false} do
    Choice(name, function() return CoreEntry.cfg_bEaxToggle == on end, function()
        Prefs.SetInt("set_sound", on and 1 or 0)
        CoreEntry.cfg_bEaxToggle = on
        SetVolume()
    end)
end

for name, quality in pairs {Low = 1, Medium = 2, High = 3} do
    Choice(name, function() return SettingMgr.Instance.PicSetting == quality end, function()
        Prefs.SetInt("set_quality", quality)
        SettingMgr.Instance.PicSetting = quality
        QualityManager.SetResolution()
    end)
end

return Settings
