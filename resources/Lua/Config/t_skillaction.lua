-- What a cast looks like. The id is the skill_action of t_skill.
--   animation        the clip of the caster; each model that casts the skill needs it
--   skilleffect      the effect, and skilleffect2 a second one; "" for none. Casts of other players show simpler
--                    effects: each effect of a player's skill needs a second template, "fx_blade_S" beside "fx_blade"
--   transfer_skilleffect  the effects after the player has advanced, with "#" between them
--   skillEfxDelay    seconds until they begin; skillEfxLength: seconds that they last, 0 as long as the clip
--   isBind           true: they stick to the caster, at the node hangPoint (and hangPoint2); "" for the caster itself
--   skillEfxPos      1: they show at the target instead
--   remain           an effect that stays on the ground under the caster, for hits with bUseRemain="1" in
--                    Data/skill/SkillClassDisplayDesc.xml
--   skillWarning     seconds for which the area is marked on the ground before a boss strikes; 0 for none
local function Action(id, animation, effect, seconds, warning)
    return {id = id, animation = animation, skilleffect = effect and "Effect/skill/attack/" .. effect or "",
            transfer_skilleffect = "", skilleffect2 = "", skillEfxLength = seconds or 0, skillEfxDelay = 0, skillEfxPos = 0,
            skillWarning = warning or 0, remain = "", isBind = false, hangPoint = "", hangPoint2 = ""}
end

return {
    [10101] = Action(10101, "attack01", "fx_blade", 0.6),
    [10102] = Action(10102, "attack02", "fx_blade", 0.6),
    [10201] = Action(10201, "skill01", "fx_whirl", 1.5),
    [10301] = Action(10301, "skill02"),
    [10401] = Action(10401, "skill03"),
    [10601] = Action(10601, "skill01", "fx_quake", 1),
    [20011] = Action(20011, "attack01"),
    [20021] = Action(20021, "attack01"),
    [20041] = Action(20041, "attack01"),
    [20031] = Action(20031, "attack01"),
    [20032] = Action(20032, "skill01", "fx_quake", 1, 2),
}
