-- Story lines about deaths, buffs, announced attacks and new skills.
local Diary = Read "Lua/Play/Diary"
local Tell = Diary.Tell
local events = {}
local dead = false

local function NameOf(id)
    local actor = CoreEntry.gActorMgr:GetActorByServerID(id)
    return actor and Common.PlainText(actor.mBaseAttr.Name)
end

function events.GE_SC_OBJ_DEAD(event)
    local death = event.msgParameter
    if death.ID ~= PlayerData.Instance.RoleID or dead then return end  -- the server repeats it after a reconnection
    dead = true
    local killer = NameOf(death.KillerID)
    Tell(killer and "Is killed by " .. Diary.WithArticle(killer) or "Dies")
end

function events.GE_SC_REVIVE(event)
    if event.msgParameter.RoleID ~= PlayerData.Instance.RoleID or event.msgParameter.Result ~= 0 then return end
    dead = false
    Tell "Comes back to life"
end
function events.GE_PLAYER_DATA_INIT() dead = false end

function events.GE_SC_ADDBUFF(event)
    local added = event.msgParameter
    local buff = ConfigData.Table "t_buff"[added.BufferTemplateID]
    local helps = buff.buff_type == 1
    if added.TargetID == PlayerData.Instance.RoleID then
        Tell("Is " .. buff.name:lower())
    elseif helps and NameOf(added.TargetID) then
        Tell("The " .. NameOf(added.TargetID) .. " is " .. buff.name:lower())
    end
end

-- A boss marks the area of a strong attack on the ground before it hits.
function events.GE_SC_OTHER_CASTSKILL_BEGIN(event)
    local cast = event.msgParameter
    local shown, caster = ConfigData.Table "t_skillaction"[cast.SkillID], NameOf(cast.CasterID)
    if shown and shown.skillWarning > 0 and caster then
        Tell("The " .. caster .. " prepares an attack: " .. ConfigData.Table "t_skill"[cast.SkillID].name:lower())
    end
end

function events.GE_SKILL_LEARN(event)
    local id = event.intParameter1
    local skill = ConfigData.Table "t_passiveskill"[id] or ConfigData.Table "t_skill"[id]
    if event.intParameter == 0 then Tell("Learns: " .. skill.name:lower()) end
end

-- Tells of new skills that have a button. The skills that a role has when it enters the game aren't new.
local role, known
function events.GE_SKILL_LIST()
    local player = PlayerData.Instance
    local isNew = role ~= player.RoleID
    if isNew then role, known = player.RoleID, {} end
    for group, row in pairs(ConfigData.Table "t_skillgroup") do
        local skill = player.SkillData:GetSkill(group)
        if skill ~= 0 and row.bindSkillButtonID > 0 and not known[skill] then
            known[skill] = true
            if not isNew then Tell("New skill: " .. ConfigData.Table "t_skill"[skill].name:lower()) end
        end
    end
end

return events
