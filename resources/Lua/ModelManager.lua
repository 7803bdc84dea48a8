-- Holds the models. A model is a table with the state and the functions of one feature. Native code calls these
-- functions of the manager, which call the function of the same name in each model that has it:
--   RegisterNetMsg()  before a role enters the game: binds handlers to server messages
--   InitPlayerData()  when a role enters the game
--   DoUpdate()        each frame once the scripts have started; calls the models' `Update`
--   Reset()           before a role enters the game, when it leaves, and when the client shuts down
-- An error in one model is logged, and the others are still called.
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
ModelManager:Add("HeroTitleModel", Read "Lua/HeroTitleModel")
ModelManager:Add("Quests", Read "Lua/Quests")
ModelManager:Add("Dungeon", Read "Lua/Dungeon")
ModelManager:Add("PlayerModel", Read "Lua/PlayerModel")
ModelManager:Add("Sounds", Read "Lua/Main/Sounds")
ModelManager:Add("Quality", {InitPlayerData = QualityManager.SetResolution})
ModelManager:Add("Progress", Read "Lua/Main/Progress")
ModelManager:Add("Notices", Read "Lua/Main/Notices")
ModelManager:Add("Chat", Read "Lua/Main/Chat")
ModelManager:Add("FlyTextModel", {isShowPowerFlyAttr = true})  -- shows changes of power
ModelManager:Add("Invitations", Read "Lua/Team/Invitations")
ModelManager:Add("Connection", Read "Lua/Connection")
ModelManager:Add("Story", Read "Lua/Play/Story")
ModelManager:Add("Errands", Read "Lua/Play/Errands")
ModelManager:Add("AutoPlay", Read "Lua/Play/AutoPlay")  -- plays by itself: without this line, you play
