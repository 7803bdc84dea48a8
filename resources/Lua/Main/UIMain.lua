-- The main panel: the player's level and health, the current quest, the menu, and the progress of an action.
local CurrentQuest = Read "Lua/Play/CurrentQuest"
local UIMain = {}
local accepted = 1  -- state of a quest; a higher one means that it can be handed in
local dungeon = 31  -- the column "type" in t_map

function UIMain:ShowLevel()
    self.ui.Level.text = "Lv " .. PlayerData.Instance.BaseAttr.Level
end

function UIMain:ShowHealth()
    local own, ui = PlayerData.Instance.BaseAttr, self.ui
    ui.Health.fillAmount = own.CurHP / math.max(own.MaxHP, 1)
    ui.HealthText.text = own.CurHP .. " / " .. own.MaxHP
end

-- `done` is the share that is over, from 0 to 1. Without a title the bar disappears.
function UIMain:ShowAction(title, done)
    local ui = self.ui
    ui.Action.object:SetActive(title ~= nil)
    ui.ActionText.text, ui.ActionDone.fillAmount = title or "", done or 0
end

-- Before the fight in a dungeon: 3, 2, 1.
function UIMain:CountDown(event)
    self.ui.Countdown.text = event.intParameter > 0 and tostring(event.intParameter) or ""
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

-- During a cutscene an invisible curtain blocks all buttons of this panel, unless the cutscene has switched the joystick on.
function UIMain:LookOn()
    self.ui.Curtain.object:SetActive(PlotAniMgr.Instance.CurID ~= 0 and not CoreEntry.gJoystickMgr.IsShow)
end

function UIMain:OnShow()
    MainPanelMgr.Instance:Open "UIGamePad"
    if PlotAniMgr.Instance.CurID == 0 then
        CoreEntry.gEventMgr:TriggerEvent(GameEvent.GE_JOYSTICK_STATE, EventParameter.Get())
    end
    self:LookOn()
    self.ui.Entries.object:SetActive(false)
    self.ui.Exit.object:SetActive(ConfigData.Table "t_map"[MapMgr.Instance.EnterMapId].type == dungeon)
    self:ShowQuest()
    self:ShowLevel()
    self:ShowHealth()
    self:ShowAction()
    self.ui.Countdown.text = ""  -- it may have ended while another panel covered this one
end

UIMain.events = {
    [GameEvent.GE_PLAYER_LV] = UIMain.ShowLevel,
    [GameEvent.GE_PLAYER_HP] = UIMain.ShowHealth,
    [GameEvent.GE_CC_DungeonStartTimeDown] = UIMain.CountDown,
    [GameEvent.GE_CC_TaskUpdate] = UIMain.ShowQuest,
    [GameEvent.GE_CC_OtherQuestUpdate] = UIMain.ShowQuest,
    [GameEvent.GE_JOYSTICK_STATE] = UIMain.LookOn,
    [GameEvent.GE_CC_StoryStart] = UIMain.LookOn,
    [GameEvent.GE_CC_StoryEnd] = UIMain.LookOn,
}

UIMain.clicks = {
    Role = function() MainPanelMgr.Instance:Open "UIRole" end,
    Quest = function() ModelManager.Errands:Follow(not ModelManager.Errands.follows) end,
    Exit = function()
        ModelManager.Errands:Follow(false)  -- the quest would lead the player back into the dungeon
        FubenMsgMgr.Instance:Send_CS_QuitDungeonQuest()
    end,
    Menu = function(self)
        local entries = self.ui.Entries.object
        entries:SetActive(not entries.activeSelf)
    end,
    -- Leads to the choice of a role, or without a connection to the login. The player enters the game again from there,
    -- which also helps when something is stuck.
    Leave = function()
        if CoreEntry.netMgr:IsNetConnectted() then return NetLogicGame.Instance:SendReqLeaveGame() end
        ModelManager.Connection:Leave()
    end,
}
-- The other buttons of the menu. Each one makes the player do something that the sample player does by itself, such as
-- picking up loot: it takes one step of that habit (Lua/Play/Errands).
local errands = {
    Bag = "UseBelongings", Loot = "PickUpLoot", Lessons = "LearnSkills", Letters = "ReadLetters", Company = "TalkAndTeamUp",
    Arena = "FightInArena", Phone = "UsePhone",
}
for button, habit in pairs(errands) do
    UIMain.clicks[button] = function() ModelManager.Errands:Do(habit) end
end

return UIMain
