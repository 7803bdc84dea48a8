-- The dialog with an NPC, which offers a quest or takes back a finished one.
local Talk = {}
local offered, ready = 0, 2  -- states of a quest

function Talk:Fill(event)
    local npc, book, ui = event.intParameter, TaskMgr.Instance, self.ui
    self.done = book:CheckNpcWithTaskId(npc, ready)
    self.quest = self.done ~= 0 and self.done or book:CheckNpcWithTaskId(npc, offered)
    local row = ConfigData.Table "t_maintask"[self.quest]
    ui.Do.object:SetActive(row ~= nil)
    ui.DoText.text = self.done ~= 0 and "Hand in" or "Accept"
    ui.Words.text = row and row.name or "The wind is cold today."
    ui.Name.text = ConfigData.Table "t_npc"[npc].name
end

Talk.events = {[GameEvent.GE_CC_OPENTONPCMSG] = Talk.Fill}

Talk.clicks = {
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
