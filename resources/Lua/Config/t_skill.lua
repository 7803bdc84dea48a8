-- Skills. Times are milliseconds, distances metres.
--   skillDisplayID  what happens during the cast: an entry in Data/skill/SkillClassDisplayDesc.xml
--   skill_action   what the cast looks like (t_skillaction)
--   showtype       2 a plain attack, 93 a skill that players have only while they are transformed, 1 all others
--   subtype        1 for most skills. 6: players can go on running while they cast it
--   group_id       the number that all levels of the same skill share (t_skillgroup)
--   icon           the picture on the skill's button, as "atlas:picture"; other skills need none
--   text           what it does; the panel of the skills shows it
--   needLvl        the player's level from which the skill can be used
--   cd             the time until it can be cast again
--   group_cd_id    skills with the same number here also wait for each other, for the time group_cd; 0 for none
--   min_dis        how near the caster goes to its target. At least 1.5, because a walk may end 1.5 m from its goal
--   min_dispk      when a player casts it from further away, the player first runs to the target. Usually the same
--                  number as min_dis
--   stiff_time     how long the caster can't run or cast another skill; 0: it always can. A player who runs on breaks
--                  off the cast, so players' skills need it until just after their last hit
--   skill_end      how long the cast lasts; 0: as long as its clip
--   stop_casting   true: a hit interrupts ordinary monsters that cast it. It has no effect on players and bosses
--   effect_1       a row of t_skilleffect. e_type_1 says what it is for. 1: whom the skill reaches; the distance counts
--                  from where a dash starts. 3: how far the caster dashes. 0: nothing. The same for effect_2 with
--                  e_type_2, and effect_3 with e_type_3
--   faction_limit  whom the skill is for: 4 enemies, 2 friends. A skill for friends gives its buff to the selected player,
--                  or without one to the caster. The caster also gets it when the PK mode makes the selected player an
--                  enemy, unless both are in the same team. It needs target_cast = 0 to work in safe areas, too
--   target_cast    5: players can't cast it inside a safe area of the target's camp (safearea in t_map), except for
--                  dashes. 0: they can cast it everywhere
--   priority       auto-fight casts the skill with the highest number first. At least 1
--   skillweight    how hard the hit is, from 1 to 3 (Data/skill/SkillBehitDisplayDesc.xml)
--   pfx_hurt       the effect on a fighter who is hit or helped: the path of a template; "" for none
--   behitEfxPos    where this effect shows: 1 at the feet, 2 on the body. The first skill that hits a fighter decides
--                  this for all later hits, too
--   behit_sound    heard when the skill hits a player (t_audio); 0 for none
--   sound_id       heard when the skill is cast (t_audio); 0 for none. talk_sound_id: the caster's voice, in the same
--                  way
-- Only the server reads power (the damage, in percent of the caster's attack), buff (the buff that the skill gives to
-- everybody it hits, t_buff; 0 for none), pulls and throws. The last two are for skills that pull their targets together or
-- throw them over the caster: how far ahead of the caster that happens, as in Data/skill/SkillClassDisplayDesc.xml. Such
-- skills also need a buff that stuns, or their targets walk on meanwhile.
--
-- Columns that a row leaves out get the values that follow here. skillDisplayID and skill_action are always the id of
-- the skill, and min_dispk is always min_dis.
local defaults = {
    showtype = 1, subtype = 1, group_cd = 0, group_cd_id = 0, needLvl = 1, skill_end = 0, stiff_time = 0,
    stop_casting = true, e_type_1 = 1, e_type_2 = 0, effect_2 = 0, e_type_3 = 0, effect_3 = 0, target_cast = 5,
    faction_limit = 4, priority = 1, skillweight = 1, pfx_hurt = "Effect/skill/hurt/fx_hit", behitEfxPos = 1,
    behit_sound = 100001, sound_id = 0, talk_sound_id = 0, power = 100, buff = 0,
}
local function Skill(row)
    for name, value in pairs(defaults) do
        if row[name] == nil then row[name] = value end
    end
    row.skillDisplayID, row.skill_action, row.min_dispk = row.id, tostring(row.id), row.min_dis
    return row
end
-- The skills of the fairground. Nobody learns them (needLvl), but plates on the ground cast them.
local function Fair(row)
    for name, value in pairs {group_id = row.id, cd = 3000, min_dis = 6, needLvl = 99, effect_1 = 7} do
        row[name] = row[name] or value
    end
    return Skill(row)
end

return {
    -- The swordsman's plain attack: two blows in turn
    [10101] = Skill {id = 10101, name = "Rising blade", icon = "Skill:blade", text = "Two quick blows in turn.",
                     sound_id = 100101, group_id = 101, showtype = 2, cd = 500, min_dis = 2, effect_1 = 1,
                     stiff_time = 300},
    [10102] = Skill {id = 10102, name = "Falling blade", group_id = 105, showtype = 2, cd = 500, min_dis = 2, effect_1 = 1,
                     sound_id = 100101, stiff_time = 400, power = 130},
    -- The swordsman's other skills
    [10201] = Skill {id = 10201, name = "Whirlwind", icon = "Skill:whirl", text = "Hits all enemies around you.",
                     sound_id = 100103, group_id = 102, cd = 8000, min_dis = 2, effect_1 = 2, power = 180,
                     stiff_time = 1250, priority = 3},
    [10301] = Skill {id = 10301, name = "Charge", icon = "Skill:charge", text = "Dashes to an enemy and stuns it.",
                     sound_id = 100104, group_id = 103, cd = 12000, min_dis = 7, needLvl = 2, effect_1 = 4,
                     e_type_2 = 3, effect_2 = 3, stiff_time = 450, power = 120, buff = 501, priority = 4},
    [10401] = Skill {id = 10401, name = "Sword of light", icon = "Skill:light", text = "Hits an enemy far away.",
                     sound_id = 100105, group_id = 104, cd = 6000, min_dis = 9, needLvl = 3, effect_1 = 4,
                     stiff_time = 400, power = 150, priority = 2},
    [10601] = Skill {id = 10601, name = "Roar of the forest", icon = "Skill:roar", group_id = 106, showtype = 93, cd = 1500, min_dis = 2,
                     sound_id = 100106, effect_1 = 2, stiff_time = 350, power = 200},
    -- The fairground's skills
    [10701] = Fair {id = 10701, name = "Whirlpool", sound_id = 100103, pulls = 3, buff = 501, stiff_time = 1000},
    [10702] = Fair {id = 10702, name = "Overthrow", sound_id = 100104, throws = 2, buff = 501, stiff_time = 800},
    [10703] = Fair {id = 10703, name = "Lightning", sound_id = 100108, stiff_time = 800, buff = 501},
    [10704] = Fair {id = 10704, name = "Crack", sound_id = 100107, stiff_time = 1000},
    [10705] = Fair {id = 10705, name = "Vanish", stiff_time = 300, skill_end = 2000, faction_limit = 2, buff = 514,
                    sound_id = 100109, pfx_hurt = "Effect/skill/buff/fx_haste"},
    [10706] = Fair {id = 10706, name = "Call of the pack", sound_id = 100110, stiff_time = 300, faction_limit = 2,
                    pfx_hurt = "Effect/skill/buff/fx_haste"},
    [10707] = Fair {id = 10707, name = "Rolling thunder", pulls = 5, buff = 501, stiff_time = 300,
                    sound_id = 100107, skill_end = 2000},
    [10708] = Fair {id = 10708, name = "Storm", stiff_time = 300, skill_end = 1900, subtype = 6},
    [10709] = Fair {id = 10709, name = "Leaping spark", sound_id = 100108, stiff_time = 400},
    -- Pets
    [20041] = Skill {id = 20041, name = "Snap", group_id = 205, showtype = 2, cd = 1500, min_dis = 2,
                     sound_id = 100102, effect_1 = 5},
    -- Monsters
    [20011] = Skill {id = 20011, name = "Bite", group_id = 201, showtype = 2, cd = 1800, min_dis = 2,
                     sound_id = 100102, effect_1 = 5},
    [20021] = Skill {id = 20021, name = "Gore", group_id = 202, showtype = 2, cd = 2200, min_dis = 2,
                     sound_id = 100102, effect_1 = 5},
    [20031] = Skill {id = 20031, name = "Axe blow", group_id = 203, showtype = 2, cd = 2000, min_dis = 3,
                     sound_id = 100101, effect_1 = 1},
    [20032] = Skill {id = 20032, name = "Earthquake", group_id = 204, cd = 12000, min_dis = 5, effect_1 = 6, power = 250,
                     sound_id = 100107, buff = 501, stop_casting = false},
}
