-- Somebody says something in a cutscene, which goes on when he is there and it has been read.
local Talk = {}
local readingTime = 2

function Talk:InitData(id, scene)
    local line = ConfigData.Table "t_storytalk"[id]
    self.ui.Name.text, self.ui.Words.text = ConfigData.Table "t_npc"[line.npc].name, line.words
    self.scene = scene
    local read = Clock.realTime + readingTime
    self.panel:Run(function()
        while Clock.realTime < read or not CoreEntry.gActorMgr:GetActorByConfigID(line.npc) do coroutine.yield() end
        if self.scene ~= scene then return end
        scene:SetJumpToTargetFrame()
        self:Close()
    end)
end

return Talk
