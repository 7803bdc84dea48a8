-- Skills. Times are milliseconds, distances metres.
--   skillDisplayID what the cast does, in Data/skill/SkillClassDisplayDesc.xml
--   skill_action   what it looks like (t_skillaction)
--   showtype       2 a plain attack, 1 any other skill, 93 a skill of another shape
--   subtype        1 for most skills. 6: players can run on while they cast it
--   group_id       the same skill in all its levels (t_skillgroup)
--   icon           atlas and picture; only skills with a button need one
--   needLvl        the level at which players can use it
--   cd             until it can be cast again. group_cd: skills with the same group_cd_id wait together
--   min_dis        how near the caster goes to the target; min_dispk: the same against other players
--   stiff_time     how long the caster can do nothing else; 0: it can run or cast at any time
--   skill_end      how long the cast lasts; 0: as long as the clip
--   stop_casting   true: a hit interrupts it
--   e_type_1       what effect_1 is (t_skilleffect): 1 whom the skill hits, 3 how far the caster dashes. The same for
--                  e_type_2 and e_type_3
--   faction_limit  4: enemies, 2: friends
--   target_cast    5: not against a target in a safe area
--   priority       auto-fight casts the skill with the highest number first
--   skillweight    how hard the hit is, 1 to 3 (Data/skill/SkillBehitDisplayDesc.xml)
--   pfx_hurt       the effect on whoever is hit; "" for none. behitEfxPos: 0 and 1 at the feet, 2 on the body
--   behit_sound    heard when it hits a player. sound_id and talk_sound_id: heard when it is cast (t_audio; 0 for none)
-- Only the server reads power (percent of the attack) and buff (what those who are hit get, t_buff).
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

return {
    -- The swordsman's plain attack: two blows in turn
    [10101] = Skill {id = 10101, name = "Rising blade", icon = "Skill:blade", group_id = 101, showtype = 2, cd = 500, min_dis = 2, effect_1 = 1},
    [10102] = Skill {id = 10102, name = "Falling blade", group_id = 105, showtype = 2, cd = 500, min_dis = 2, effect_1 = 1,
                     power = 130},
    -- his skills
    [10201] = Skill {id = 10201, name = "Whirlwind", icon = "Skill:whirl", group_id = 102, cd = 8000, min_dis = 2, effect_1 = 2, power = 180,
                     priority = 3},
    [10301] = Skill {id = 10301, name = "Charge", icon = "Skill:charge", group_id = 103, cd = 12000, min_dis = 7, needLvl = 2, effect_1 = 1,
                     e_type_2 = 3, effect_2 = 3, power = 120, buff = 501, priority = 4},
    [10401] = Skill {id = 10401, name = "Sword of light", icon = "Skill:light", group_id = 104, cd = 6000, min_dis = 9, needLvl = 3, effect_1 = 4,
                     power = 150, priority = 2},
    [10601] = Skill {id = 10601, name = "Roar of the forest", icon = "Skill:roar", group_id = 106, showtype = 93, cd = 1500, min_dis = 2,
                     effect_1 = 2, power = 200},
    -- Pets
    [20041] = Skill {id = 20041, name = "Snap", group_id = 205, showtype = 2, cd = 1500, min_dis = 2, effect_1 = 5},
    -- Monsters
    [20011] = Skill {id = 20011, name = "Bite", group_id = 201, showtype = 2, cd = 1800, min_dis = 2, effect_1 = 5},
    [20021] = Skill {id = 20021, name = "Gore", group_id = 202, showtype = 2, cd = 2200, min_dis = 2, effect_1 = 5},
    [20031] = Skill {id = 20031, name = "Axe blow", group_id = 203, showtype = 2, cd = 2000, min_dis = 3, effect_1 = 1},
    [20032] = Skill {id = 20032, name = "Earthquake", group_id = 204, cd = 12000, min_dis = 5, effect_1 = 6, power = 250,
                     buff = 501, stop_casting = false},
}
