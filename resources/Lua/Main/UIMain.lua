-- What lies over the map while the player is on it.
local CurrentQuest = Read "Lua/Play/CurrentQuest"
local UIMain = {}
local accepted = 1  -- the state of a quest; then it is ready

function UIMain:ShowLevel()
    self.ui.Level.text = tostring(PlayerData.Instance.BaseAttr.Level)
end

function UIMain:ShowQuest()
    local quest = CurrentQuest()
    self.ui.Quest.object:SetActive(quest ~= nil)
    local text = quest and quest.row.name or ""
    if quest and quest.state > accepted then
        text = text .. ": done"
    elseif quest and quest.state == accepted and quest.done then
        text = text .. " " .. quest.done .. " / " .. (quest.row.questGoals:match ",(%d+)" or 1)
    end
    self.ui.QuestText.text = text
end

-- While a cutscene runs nothing here can be touched. The stick comes back with its end.
function UIMain:LookOn()
    self.ui.Curtain.object:SetActive(PlotAniMgr.Instance.CurID ~= 0)
end

function UIMain:OnShow()
    MainPanelMgr.Instance:Open "UIGamePad"
    if PlotAniMgr.Instance.CurID == 0 then
        CoreEntry.gEventMgr:TriggerEvent(GameEvent.GE_JOYSTICK_STATE, EventParameter.Get())
    end
    self:LookOn()
    self.ui.Entries.object:SetActive(false)
    self:ShowQuest()
    self:ShowLevel()
end

UIMain.events = {
    [GameEvent.GE_PLAYER_LV] = UIMain.ShowLevel,
    [GameEvent.GE_CC_TaskUpdate] = UIMain.ShowQuest,
    [GameEvent.GE_CC_OtherQuestUpdate] = UIMain.ShowQuest,
    [GameEvent.GE_CC_StoryStart] = UIMain.LookOn,
    [GameEvent.GE_CC_StoryEnd] = UIMain.LookOn,
}

UIMain.clicks = {
    Role = function() MainPanelMgr.Instance:Open "UIRole" end,
    Quest = function() ModelManager.Errands:Follow(not ModelManager.Errands.follows) end,
    Menu = function(self)
        local entries = self.ui.Entries.object
        entries:SetActive(not entries.activeSelf)
    end,
    -- To the choice of a role, or without a link to the login. Both lead back: whatever holds the player up is over then.
    Leave = function()
        if CoreEntry.netMgr:IsNetConnectted() then return NetLogicGame.Instance:SendReqLeaveGame() end
        ModelManager.Connection:Leave()
    end,
}
-- Each does the next step of a habit.
local errands = {
    Bag = "UseBelongings", Loot = "PickUpLoot", Lessons = "LearnSkills", Letters = "ReadLetters", Company = "TalkAndTeamUp",
    Arena = "FightInArena", Phone = "UsePhone",
}
for button, habit in pairs(errands) do
    UIMain.clicks[button] = function() ModelManager.Errands:Do(habit) end
end

return UIMain
