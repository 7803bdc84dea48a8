-- The entry script. It loads the other scripts, and defines the functions that native code calls while it shows a
-- progress bar: `InitGame` when the client starts, `InitEnter` before a role enters the game.
require "Lua/Careful"
ForgetUnreadable()  -- an earlier start may have failed
-- Without these files nobody can log in. An error in one of them stops the start: the client then looks for an update
-- every few seconds, until a fixed version is published.
for _, file in ipairs {"Connection", "Login/Await", "Login/LoginPanel", "Login/UIRoleSelect", "Config/t_MainPanelUI",
                       "Config/tables"} do
    Need("Lua/" .. file)
end
-- An error in Panel.lua stops the start, too. It is only compiled here, because it runs once for each panel.
local function CompilePanel()
    local panel = package.searchers[2] "Lua/Panel"
    if type(panel) ~= "function" then error(panel) end
end
CompilePanel()
require "Lua/Common"
QualityManager = {
    GetDisplayNum = function() return 10 end,  -- how many other players a map with show_pvp shows
    -- The graphics quality: 1 is low, without shadows; 3 is high. Until the player chooses one, the phone's memory decides.
    InitDeviceQuality = function()
        SettingMgr.Instance.PicSetting = Prefs.GetInt("set_quality", SettingMgr.Instance:GetPhoneQuality())
    end,
    -- With the low quality, the picture also has a lower resolution.
    SetResolution = function()
        SettingMgr.Instance:SetScreenResolution()  -- reads the size of the screen, which may have changed
        SettingMgr.Instance:setDesignContentScale(SettingMgr.Instance.PicSetting - 1)
    end,
}
require "Lua/ConfigData"
require "Lua/Net"
require "Lua/ModelManager"
Run "Lua/VideoPlayerManager"
t_MainPanelUI = Read "Lua/Config/t_MainPanelUI"

-- Returns a function that takes one step per call. Native code calls it until it returns true: then all steps are done.
local progress = 0

local function Stage(steps)
    local done = 0
    return function()
        if done < #steps then
            steps[done + 1]()  -- after an error it is repeated
            done = done + 1
        end
        progress = done / #steps
        if done < #steps then return false end
        done = 0
        return true
    end
end

-- This stage runs again after an update during the game: then the tables have to be read again.
local again = false
local loading = {function()
    if again then
        CompilePanel()
        ConfigData.Reload()
    end
    again = true
end}
for _, name in pairs(ConfigData.TableNames) do
    loading[#loading + 1] = function() ConfigData.Table(name) end
end

InitGame = Stage(loading)
InitEnter = Stage {function() ModelManager:Reset() end}

function GetInitProgress()
    return progress
end
