-- The main panel: the player's level and health, the current quest, the menu, the chat, and the progress of an action.
local CurrentQuest, Chat = Read "Lua/Play/CurrentQuest", Read "Lua/Main/Chat"
local UIMain = {}
local accepted = 1  -- state of a quest; a higher one means that it can be handed in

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

-- Returns what a tap on the current quest does.
local function NextStep(quest)
    if ModelManager.Errands.follows then return "Tap to stop" end
    if quest.state == accepted then return "Tap to go there" end
    local npc = ConfigData.Table "t_npc"[quest.row.finishNpc]
    return npc and "Tap to talk to " .. npc.name or "Tap to go on"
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
    self.ui.QuestText.text, self.ui.QuestNote.text = text, quest and NextStep(quest) or ""
end

function UIMain:ShowChat()
    local lines = Chat.LastLines(4)
    self.ui.Talk.object:SetActive(lines ~= "")
    -- A `RichLable` begins with a tiny invisible letter. Alone in a line, it doesn't indent the first message. This line is
    -- as high as the margin above the text.
    Chat.Show(self.ui.TalkText:Get(RichLable), "\n" .. lines)
    local height = math.min(self.ui.TalkText.preferredHeight + 5, self.ui.TalkView.node.size.y + 10)
    self.ui.Talk.node.size = Vector2(416, height)
end

-- Sends what the player has typed.
function UIMain:Say()
    local field = self.ui.Say:Get(InputField)
    Chat.Say(field.text)
    field.text = ""
end

-- During a cutscene this panel is invisible, and a curtain blocks its buttons, unless the cutscene has switched the
-- joystick on.
function UIMain:LookOn()
    local looksOn = PlotAniMgr.Instance.CurID ~= 0 and not CoreEntry.gJoystickMgr.IsShow
    self.panel.object:Get(CanvasGroup).alpha = looksOn and 0 or 1
    self.ui.Curtain.object:SetActive(looksOn)
end

function UIMain:CloseMenu() self.ui.Entries.object:SetActive(false) end

function UIMain:OnShow()
    MainPanelMgr.Instance:Open "UIGamePad"
    if PlotAniMgr.Instance.CurID == 0 then
        CoreEntry.gEventMgr:TriggerEvent(GameEvent.GE_JOYSTICK_STATE, EventParameter.Get())
    end
    self:LookOn()
    self:CloseMenu()
    self.ui.Exit.object:SetActive(CPlayerObject.IsInDungeon())
    self.ui.Phone.object:SetActive(SDKMgr.Instance:IsSDKLogin())  -- without its channel it can do nothing
    self:ShowQuest()
    self:ShowLevel()
    self:ShowHealth()
    self:ShowAction()
    self:ShowChat()
    self.ui.Say:Get(InputField):ClearOnSubmit()
    self.ui.Say:Get(InputField):AddOnSubmit(function() self:Say() end)
    self.ui.Countdown.text = ""  -- it may have ended while another panel covered this one
end

UIMain.events = {
    [GameEvent.GE_FunctionOpen] = function(_, event)
        Common.ShowTips(ConfigData.Table "t_funcopen"[event.intParameter].hint)
    end,
    [GameEvent.GE_SC_CHANGE_BEGIN] = function(_, event)
        if event.longParameter == PlayerData.Instance.RoleID then
            Common.ShowTips(ConfigData.Table "t_change"[event.intParameter].hint)
        end
    end,
    [GameEvent.GE_PLAYER_LV] = UIMain.ShowLevel,
    [GameEvent.GE_PLAYER_HP] = UIMain.ShowHealth,
    [GameEvent.GE_CC_DungeonStartTimeDown] = UIMain.CountDown,
    [GameEvent.GE_CC_TaskUpdate] = UIMain.ShowQuest,
    [GameEvent.GE_CC_OtherQuestUpdate] = UIMain.ShowQuest,
    [GameEvent.GE_UI_OPEN] = UIMain.CloseMenu,  -- another panel opens
    [GameEvent.GE_TOUCH_CLICK_OUT_UI] = UIMain.CloseMenu,
    [GameEvent.GE_JOYSTICK_DOWN] = UIMain.CloseMenu,
    [GameEvent.GE_CHAT_MESSAGE] = UIMain.ShowChat,
    [GameEvent.GE_CHAT_SYSTEM_NOTICE] = UIMain.ShowChat,
    [GameEvent.GE_NOTICE] = UIMain.ShowChat,
    [GameEvent.GE_JOYSTICK_STATE] = UIMain.LookOn,
    [GameEvent.GE_CC_StoryStart] = UIMain.LookOn,
    [GameEvent.GE_CC_StoryEnd] = UIMain.LookOn,
}

-- Returns the function of a button that takes a step of a habit of the sample player.
local function Step(habit)
    return function(self)
        self:CloseMenu()  -- a tip may tell the result, and would cover it
        ModelManager.Errands:Do(habit)
    end
end

UIMain.clicks = {
    Role = function() MainPanelMgr.Instance:Open "UIRole" end,
    Bag = function() MainPanelMgr.Instance:Open "Bag" end,
    Skills = function() MainPanelMgr.Instance:Open "Skills" end,
    Letters = function() MainPanelMgr.Instance:Open "Letters" end,
    Team = function() MainPanelMgr.Instance:Open "Team" end,
    Arena = function() MainPanelMgr.Instance:Open "Arena" end,
    Send = UIMain.Say,
    Loot = Step "PickUpLoot",
    Phone = Step "UsePhone",
    Quest = function(self)
        self:CloseMenu()
        ModelManager.Errands:Follow(not ModelManager.Errands.follows)
    end,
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
        ModelManager.Connection.leaves = true
        if CoreEntry.netMgr:IsNetConnectted() then return NetLogicGame.Instance:SendReqLeaveGame() end
        ModelManager.Connection:Leave()
    end,
}

return UIMain
