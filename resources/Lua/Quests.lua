-- Requests the quests when a role enters the game. Native code stores them (TaskMgr).
local Quests = {}

function Quests:InitPlayerData() TaskMgr.Instance:Send_CS_QueryQuest() end

return Quests
