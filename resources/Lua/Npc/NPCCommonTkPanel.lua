-- The dialog with an NPC, which offers a quest or takes back a finished one. A tap beside it closes it, too.
local Items = Read "Lua/Bag/Items"
local Talk = {}
local offered, accepted, ready = 0, 1, 2  -- states of a quest

function Talk:Fill(event)
    local npc, book, ui = event.intParameter, TaskMgr.Instance, self.ui
    self.done = book:CheckNpcWithTaskId(npc, ready)
    self.quest = self.done ~= 0 and self.done or book:CheckNpcWithTaskId(npc, offered)
    local quests, speaker = ConfigData.Table "t_maintask", ConfigData.Table "t_npc"[npc]
    local row = quests[self.quest]
    ui.Do.object:SetActive(row ~= nil)
    local goodbye = ui.Goodbye.node
    UiUtil.SetAnchoredPosition(goodbye, row and -110 or 0, goodbye.anchoredPosition.y)  -- alone, it is in the middle
    ui.DoText.text = self.done ~= 0 and "Hand in" or "Accept"
    local asked = row or quests[book:CheckNpcWithTaskId(npc, accepted)]
    ui.Words.text = self.done ~= 0 and (row.thanks or "You have done it! All of Qingyun thanks you.") or
        asked and asked.text or speaker.words or "The wind is cold today."
    ui.Reward.text = asked and asked.items and "Reward: " .. Items.Names(asked.items) or ""
    ui.Name.text = speaker.name
end

Talk.events = {
    [GameEvent.GE_CC_OPENTONPCMSG] = Talk.Fill,
    [GameEvent.GE_PLAYER_DEATH] = function(self)  -- any player's death
        if CoreEntry.gActorMgr.MainPlayer:IsDeath() then self:Close() end
    end,
}

local function Leave(self)
    ModelManager.Errands:Follow(false)  -- or the quests would lead the player back at once
    self:Close()
end

Talk.clicks = {
    Close = Leave,
    Goodbye = Leave,
    Do = function(self)
        if not CoreEntry.netMgr:IsNetConnectted() then return Common.ShowTips(Common.GetDoc(1105)) end
        if self.done ~= 0 then
            TaskMgr.Instance:Send_CS_FinishQuest(self.done, 1, OtherTaskType.Quest)
        else
            TaskMgr.Instance:Send_CS_AcceptQuest(self.quest)
        end
        self:Close()
    end,
}

return Talk
