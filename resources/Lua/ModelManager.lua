-- The scripts' own features. Each is a model with optional Update and Reset functions.
ModelManager = {models = {}}

function ModelManager:Add(name, model)
    self[name] = model
    self.models[#self.models + 1] = model
end

-- Every frame, once the scripts have started.
function ModelManager:DoUpdate()
    for _, model in ipairs(self.models) do
        if model.Update then model:Update() end
    end
end

function ModelManager:RegisterNetMsg() end
function ModelManager:InitPlayerData() end

function ModelManager:Reset()
    for _, model in ipairs(self.models) do
        if model.Reset then model:Reset() end
    end
end

ModelManager:Add("BagDataModel", require "Lua/BagDataModel")
ModelManager:Add("Connection", require "Lua/Connection")
