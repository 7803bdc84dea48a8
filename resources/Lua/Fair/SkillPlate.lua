-- A plate on the ground. A player who stops on it turns to where the plate looks, and casts a skill, even without having
-- learnt it. The name of the plate's object is the skill's id, such as "10701".
local radius = 0.8

local last, wasOn = Vector3.zero, false
function OnTick()
    local player = CoreEntry.gActorMgr.MainPlayer
    if player == nil then return end
    local place = player:GetPosition()
    local stands = wasOn or Vector3.Distance(place, last) == 0
    local isOn = stands and Vector3.Distance(place, self.node.position) < radius
    if isOn and not wasOn then
        player:TurnAround(self.node.forward)
        VRN_ModuleMgr.MM.GSkillCastMgr:CastSkill(tonumber(self.object.name))
    end
    last, wasOn = place, isOn
end
