-- The main panel: the player's level, experience and health, the current quest, the health of the team, the menu, the chat,
-- and the progress of an action.
local CurrentQuest, Chat = Read "Lua/Play/CurrentQuest", Read "Lua/Main/Chat"
local UIMain = {}
local accepted = 1  -- state of a quest; a higher one means that it can be handed in
local lines, patience = 4, 20  -- of the chat, and the seconds until it fades

function UIMain:ShowLevel()
    local own, ui = PlayerData.Instance.BaseAttr, self.ui
    local row = ConfigData.Table "t_levelup"[own.Level]
    ui.Level.text = "Lv " .. own.Level
    ui.Experience.fillAmount = row and row.exp > 0 and own.Exp / row.exp or 1  -- full at the last level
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
    local npc = quest.state ~= accepted and ConfigData.Table "t_npc"[quest.row.finishNpc]
    return npc and npc.name .. " waits. Tap to go on" or "Tap to follow the quests"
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

function UIMain:ShowTeam()
    local mates = {}
    for _, member in pairs(PlayerData.Instance.TeamData.Members) do
        if member.RoleID ~= PlayerData.Instance.RoleID then mates[#mates + 1] = member end
    end
    self:List("Mates", mates, function(_, row, mate)
        row.Mate.text = Common.PlainText(CommonTools.BytesToString(mate.RoleName)) .. (mate.Online == 0 and " (away)" or "")
        row.MateHealth.fillAmount = mate.HP / math.max(mate.MaxHP, 1)
    end)
end

function UIMain:ShowRide()
    self.ui.Ride.object:SetActive(PlayerData.Instance.RideData.Stage > 0)
end

function UIMain:ShowChat()
    local ui = self.ui
    local said, latest = Chat.LastLines(lines)
    local height = Chat.Show({ui.Line1, ui.Line2, ui.Line3, ui.Line4}, said, 0)
    ui.Talk.node.size = Vector2(416, math.min(height, ui.TalkView.node.size.y) + 10)
    if latest ~= self.latest then self.latest, self.said = latest, latest and Clock.realTime end
end

-- The chat covers a part of the scene. It fades a while after its last line, and comes back while the player types.
function UIMain:UpdateChat()
    Chat.Refill(self.ui.Say:Get(InputField))
    local now = Clock.realTime
    if self.said and InputField.edited then self.said = math.max(self.said, now - patience + 1) end
    local alpha = self.said and math.min(self.said + patience - now, 1) or 0
    self.ui.Talk.object:SetActive(alpha > 0)
    self.ui.Talk:Get(CanvasGroup).alpha = alpha
    self:After(0.1, function() self:UpdateChat() end)
end

function UIMain:Say() Chat.SayTyped(self.ui.Say:Get(InputField)) end

-- During a cutscene this panel is invisible, and a curtain blocks its buttons, unless the cutscene has switched the
-- joystick on.
function UIMain:LookOn()
    local looksOn = PlotAniMgr.Instance.CurID ~= 0 and not CoreEntry.gJoystickMgr.IsShow
    self.panel.object:Get(CanvasGroup).alpha = looksOn and 0 or 1
    self.ui.Curtain.object:SetActive(looksOn)
    if looksOn then MainPanelMgr.Instance:Open "UISkip" end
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
    self:ShowTeam()
    self:ShowRide()
    self:ShowChat()
    self:UpdateChat()
    self.ui.Say:Get(InputField):ClearOnSubmit()
    self.ui.Say:Get(InputField):AddOnSubmit(function() self:Say() end)
    self.ui.Countdown.text = ""  -- it may have ended while another panel covered this one
end

UIMain.events = {
    [GameEvent.GE_FunctionOpen] = function(_, event)
        local hint = ConfigData.Table "t_funcopen"[event.intParameter].hint
        if hint then Common.ShowNotice(hint) end
    end,
    [GameEvent.GE_SC_CHANGE_BEGIN] = function(_, event)
        if event.longParameter == PlayerData.Instance.RoleID then
            Common.ShowTips(ConfigData.Table "t_change"[event.intParameter].hint)
        end
    end,
    [GameEvent.GE_PLAYER_LV] = UIMain.ShowLevel,
    [GameEvent.GE_PLAYER_EXP] = UIMain.ShowLevel,
    [GameEvent.GE_RIDE_INFO] = UIMain.ShowRide,
    [GameEvent.GE_TEAM_INFO] = UIMain.ShowTeam,
    [GameEvent.GE_TEAM_JOIN] = UIMain.ShowTeam,
    [GameEvent.GE_TEAM_EXIT] = UIMain.ShowTeam,
    [GameEvent.GE_TEAM_ROLE_UPDATE] = UIMain.ShowTeam,
    [GameEvent.GE_TEAM_ROLE_UPDATE_HPMP] = UIMain.ShowTeam,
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
    Settings = function() MainPanelMgr.Instance:Open "Settings" end,
    Send = UIMain.Say,
    -- Puts the player's place into the field. Only when the player sends it, others know it.
    Place = function(self)
        local field, place = self.ui.Say:Get(InputField), Chat.Place()
        local typed = field.text
        local said = typed:gsub("%s*%(%d+,%d+,%d+%)", "")  -- without an earlier place
        field.text = (said == "" and "I am at" or said) .. " " .. place
        if not field.text:find(place, 1, true) then
            field.text = typed
            Common.ShowTips "Your line has no room for your place"
        end
        field:BeginEdit()
    end,
    Ride = function()
        local rides = PlayerData.Instance.RideData
        rides:SendChangeRideStateRequest(1 - rides.RideState)
    end,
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
        Common.ShowTipDlg(Common.GetDoc(1), Common.GetDoc(1104), function()
            ModelManager.Connection.leaves = true
            if CoreEntry.netMgr:IsNetConnectted() then return NetLogicGame.Instance:SendReqLeaveGame() end
            ModelManager.Connection:Leave()
        end, nil, "Leave", "Stay", true)
    end,
}

return UIMain
