-- What a cast looks like. The column skill_action in t_skill names the id.
--   animation        the caster's clip. Each model that casts the skill needs a clip of this name
--   skilleffect      the effect of the cast: the path of a template; "" for none. Casts of other players show simpler
--                    effects, so each effect of a player's skill needs a second template: "fx_blade_S" beside
--                    "fx_blade"
--   skilleffect2     a second effect; "" for none
--   transfer_skilleffect  the effects that replace skilleffect once the player has advanced to rank 1, 2 and so on,
--                    with "#" between them; "" for always the same
--   skillEfxDelay    the seconds from the start of the cast until the effects begin
--   skillEfxLength   how many seconds the effects last; 0: as long as the clip
--   isBind           true: the effects move with the caster. false: they stay where they began
--   hangPoint        with isBind: the node of the caster's model that holds skilleffect; "" for the model itself.
--                    hangPoint2 is the same for skilleffect2
--   skillEfxPos      without isBind. 0: the effects begin at the caster. 1: at the target
--   remain           an effect that stays on the ground after each hit; "" for none. bUseRemain="0" in
--                    Data/skill/SkillClassDisplayDesc.xml switches it off for single hits
--   skillWarning     only for bosses: for how many seconds the area is marked on the ground before the hit; 0 for none
--
-- Each row below is Action(id, animation, skilleffect in Effect/skill/attack, skillEfxLength, skillWarning). Values at
-- the end can be left out. The other columns get the values that follow here. To change those, write
-- the whole row, as in t_item.
local function Action(id, animation, effect, seconds, warning)
    return {id = id, animation = animation, skilleffect = effect and "Effect/skill/attack/" .. effect or "",
            transfer_skilleffect = "", skilleffect2 = "", skillEfxLength = seconds or 0, skillEfxDelay = 0, skillEfxPos = 0,
            skillWarning = warning or 0, remain = "", isBind = false, hangPoint = "", hangPoint2 = ""}
end

return {
    [10101] = Action(10101, "attack01", "fx_blade", 0.6),
    [10102] = Action(10102, "attack02", "fx_blade", 0.6),
    [10201] = Action(10201, "skill01", "fx_whirl", 1.5),
    [10301] = Action(10301, "skill02", "fx_charge", 0.6),
    [10401] = Action(10401, "skill03", "fx_seal", 0.7),
    [10601] = Action(10601, "skill01", "fx_quake", 1),
    [10701] = Action(10701, "skill01", "fx_whirl", 1.5),
    [10702] = Action(10702, "skill02", "fx_whirl", 1.5),
    [10703] = Action(10703, "skill03", "fx_seal", 0.7),
    [10704] = Action(10704, "skill02", "fx_crack", 1.4),
    [10705] = Action(10705, "skill03", "fx_smoke", 1.2),
    [10706] = Action(10706, "skill03", "fx_call", 1.2),
    [10707] = Action(10707, "skill03", "fx_quake", 1),
    [10708] = Action(10708, "skill03", "fx_seal", 0.7),
    [10709] = Action(10709, "skill03", "fx_seal", 0.7),
    [20011] = Action(20011, "attack01"),
    [20021] = Action(20021, "attack01"),
    [20041] = Action(20041, "attack01"),
    [20031] = Action(20031, "attack01"),
    [20032] = Action(20032, "skill01", "fx_quake", 1, 2),
}
