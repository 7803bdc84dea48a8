-- The player's quests lie in the client's native part; each role asks for its own.
local Quests = {}

function Quests:InitPlayerData() TaskMgr.Instance:Send_CS_QueryQuest() end

return Quests
