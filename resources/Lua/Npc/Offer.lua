-- Shows an exclamation mark over the character who offers the next main quest.
local CurrentQuest = Read "Lua/Play/CurrentQuest"
local offered = 0

function OnTick()
    local quest, mark = CurrentQuest(), self.node:Child "Mark"
    local isMain = quest and quest.type == OtherTaskType.Quest and quest.state == offered
    local giver = isMain and CoreEntry.gActorMgr:GetActorByConfigID(quest.row.finishNpc)
    mark.object:SetActive(giver and true or false)
    if giver then mark.position = giver.node:Child "E_top".position end
end
