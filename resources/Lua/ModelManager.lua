-- The scripts' own features. Each is a model; these functions of it are optional:
--   RegisterNetMsg()  the scripts have started: messages may be bound
--   InitPlayerData()  a role enters the game
--   Update()          each frame, once the scripts have started
--   Reset()           the role leaves
-- What goes wrong in one keeps no other from its turn.
ModelManager = {models = {}}

function ModelManager:Add(name, model)
    self[name] = model
    self.models[#self.models + 1] = model
end

local function Each(step)
    return function(self)
        for _, model in ipairs(self.models) do
            if model[step] then Guard(step, model[step], model) end
        end
    end
end

ModelManager.DoUpdate = Each "Update"
ModelManager.InitPlayerData = Each "InitPlayerData"
ModelManager.Reset = Each "Reset"
ModelManager.RegisterNetMsg = Each "RegisterNetMsg"

ModelManager:Add("BagDataModel", Read "Lua/BagDataModel")
ModelManager:Add("AngelModel", Read "Lua/AngelModel")
ModelManager:Add("Quests", Read "Lua/Quests")
ModelManager:Add("Dungeon", Read "Lua/Dungeon")
ModelManager:Add("PlayerModel", Read "Lua/PlayerModel")
ModelManager:Add("Progress", Read "Lua/Main/Progress")
ModelManager:Add("FlyTextModel", {isShowPowerFlyAttr = true})  -- changes of the player's power pop up
ModelManager:Add("Connection", Read "Lua/Connection")
ModelManager:Add("Story", Read "Lua/Play/Story")
ModelManager:Add("Answers", Read "Lua/Play/Answers")
ModelManager:Add("Errands", Read "Lua/Play/Errands")
ModelManager:Add("AutoPlay", Read "Lua/Play/AutoPlay")
