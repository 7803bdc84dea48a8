-- Who walks along.
local Tell = require("Lua/Play/Diary").Tell
local events = {}

function events.GE_TEAM_JOIN()
    local members = PlayerData.Instance.TeamData.Members
    local newest = members[members.Count - 1]
    Tell(CommonTools.BytesToString(newest.RoleName) .. " joins the team")
end

return events
