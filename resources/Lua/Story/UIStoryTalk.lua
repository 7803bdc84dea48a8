-- Somebody speaks in a cutscene. The cutscene goes on when the player has had time to read the line, but waits up to
-- 6 seconds longer for the speaker to appear.
local Talk = {}
local leastTime, charactersPerSecond, patience = 2, 12, 6

local function NameOf(npc)
    if npc == 0 then return Common.PlainText(PlayerData.Instance.BaseAttr.Name) end
    return ConfigData.Table "t_npc"[npc].name
end

function Talk:InitData(id, scene)
    local line = ConfigData.Table "t_storytalk"[id]
    local npc = line.npc or 0
    self.ui.Name.text, self.ui.Words.text = NameOf(npc), line.words
    self.scene = scene
    local length = utf8.len(line.words) or #line.words  -- nil when the text isn't valid UTF-8
    local left = math.max(leastTime, length / charactersPerSecond)
    self.panel:Run(function()
        local function IsThere() return CoreEntry.gActorMgr:GetActorByConfigID(npc) ~= nil end
        while left > 0 or (not IsThere() and left > -patience) do
            coroutine.yield()
            left = left - Clock.unscaledDelta
        end
        if self.scene ~= scene then return end
        scene:SetJumpToTargetFrame()
        self:Close()
    end)
end

return Talk
