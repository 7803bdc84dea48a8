-- The entry script. It loads the rest and defines what the client polls while the scripts start up.
require "Lua/Careful"
ForgetUnreadable()  -- this may be another try
-- Without these files nobody can log in. An error in one of them stops the start: the client then looks for an update
-- every few seconds, until a fixed version is published.
for _, file in ipairs {"Connection", "Login/Await", "Login/LoginPanel", "Login/UIRoleSelect", "Config/t_MainPanelUI",
                       "Config/tables"} do
    Need("Lua/" .. file)
end
-- The same for the script that each panel runs for itself. Here it is only compiled.
local panel = package.searchers[2] "Lua/Panel"
if type(panel) ~= "function" then error(panel) end
require "Lua/Common"
QualityManager = {GetDisplayNum = function() return 10 end}  -- how many players a map with show_pvp shows
require "Lua/ConfigData"
require "Lua/Net"
require "Lua/ModelManager"
Run "Lua/VideoPlayerManager"
t_MainPanelUI = Read "Lua/Config/t_MainPanelUI"

-- Each stage works off its steps one by one; the client calls again until all are done.
local progress = 0

local function Stage(steps)
    local done = 0
    return function()
        if done < #steps then
            done = done + 1
            steps[done]()
        end
        progress = done / #steps
        if done < #steps then return false end
        done = 0
        return true
    end
end

-- Again after an update in the middle of a game: then the new tables count.
local again = false
local loading = {function()
    if again then ConfigData.Reload() end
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
