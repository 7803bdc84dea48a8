-- A player who logged in through the phone's channel buys something there and uploads a portrait, once.
local Tell = Read("Lua/Play/Diary").Tell
local done = false

local function ShowPortrait()
    local gallery, me = GalleryMgr.Instance, PlayerData.Instance.RoleID
    local server = UpSetting.Instance:GetStringValue "RootUrl" .. "portraits/"
    gallery:OpenPhotoAlbums(function()
        gallery:UploadImage(server, me, function(sent)
            if not sent then return end
            gallery:DownloadImage(server, me, function(_, portrait)
                if portrait then Tell "Uploads a new portrait" end
            end)
        end)
    end, true)
end

return function(_, asked)
    if (done and not asked) or not SDKMgr.Instance:IsSDKLogin() then return false end
    done = true
    SDKMgr.Instance:Pay(1)
    ShowPortrait()
    return true
end
