-- The scripts' own features. Each is a model; these functions of it are optional:
--   RegisterNetMsg()  the scripts have started: messages may be bound
--   InitPlayerData()  a role enters the game
--   Update()          each frame, once the scripts have started
--   Reset()           the role leaves
ModelManager = {models = {}}

function ModelManager:Add(name, model)
    self[name] = model
    self.models[#self.models + 1] = model
end

local function Each(step)
    return function(self)
        for _, model in ipairs(self.models) do
            if model[step] then model[step](model) end
        end
    end
end

ModelManager.DoUpdate = Each "Update"
ModelManager.InitPlayerData = Each "InitPlayerData"
ModelManager.Reset = Each "Reset"
ModelManager.RegisterNetMsg = Each "RegisterNetMsg"

ModelManager:Add("BagDataModel", require "Lua/BagDataModel")
ModelManager:Add("AngelModel", require "Lua/AngelModel")
ModelManager:Add("Quests", require "Lua/Quests")
ModelManager:Add("Dungeon", require "Lua/Dungeon")
ModelManager:Add("PlayerModel", require "Lua/PlayerModel")
ModelManager:Add("Progress", require "Lua/Main/Progress")
ModelManager:Add("FlyTextModel", {isShowPowerFlyAttr = true})  -- changes of the player's power pop up
ModelManager:Add("Connection", require "Lua/Connection")
ModelManager:Add("Story", require "Lua/Play/Story")
ModelManager:Add("Answers", require "Lua/Play/Answers")
ModelManager:Add("AutoPlay", require "Lua/Play/AutoPlay")
