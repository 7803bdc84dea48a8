-- Story lines about new team members and the player's pet.
local Diary = Read "Lua/Play/Diary"
local Tell = Diary.Tell
local events = {}

function events.GE_TEAM_JOIN()
    local members = PlayerData.Instance.TeamData.Members
    if members.Count == 0 then return end
    local newest = members[members.Count - 1]
    Tell(Common.PlainText(CommonTools.BytesToString(newest.RoleName)) .. " joins the team")
end

-- The role whose pet has been mentioned: the pet is loaded again on each map, but the story mentions it once.
local owner
function events.GE_PET_LOAD_OVER(event)
    local pet, me = CoreEntry.gActorMgr:GetPetActorByServerID(event.longParameter), PlayerData.Instance.RoleID
    if not pet or pet.MasterServerID ~= me or owner == me then return end
    owner = me
    Tell("Is joined by " .. Diary.WithArticle(ConfigData.Table "t_hero"[pet.ConfigID].name:lower()))
end

return events
