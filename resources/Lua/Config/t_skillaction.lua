-- What a cast shows: the caster's clip, effects (skilleffect, and skilleffect2 for a second one) for skillEfxLength
-- seconds, on the bone hangPoint when isBind. skillWarning: so long a boss's target is marked on the ground.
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
