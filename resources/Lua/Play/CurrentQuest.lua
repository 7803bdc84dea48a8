-- Returns the quest to follow: the main quest, else a bounty, else a daily quest, else nil. Quests without a row in their
-- table are left out. The fields of a quest: `type` (OtherTaskType), `id`, `state`, `row` (from its table) and `done` (the
-- count of the first goal, nil for bounties).
return function()
    local book, kind = TaskMgr.Instance, OtherTaskType
    local function Known(type, tableName)
        local id = book:GetCurTypeTaskId(type)
        local row = ConfigData.Table(tableName)[id]
        if not row then return end
        local quest = book:GetCurTaskMsg(id)
        local goal = quest.goalsList.Count > 0 and quest.goalsList[0]
        return {type = type, id = id, state = quest.state, row = row, done = goal and goal.curCount}
    end
    local main = Known(kind.Quest, "t_maintask")
    if main then return main end
    local bounty = book.otherQuestList[kind.TongJi]
    local row = bounty and ConfigData.Table "t_tongjitask"[bounty.id]
    if row then return {type = kind.TongJi, id = bounty.id, state = bounty.state, row = row} end
    return Known(kind.Daily, "t_dailytask")
end
