-- The professions among which players choose for a new role. For a second one, check_content names the models that it needs.
-- The hit_sound of monsters (t_monster) also needs a sound for each.
--   dress, arm  the coat and the weapon that a new player wears (t_equip)
--   attacks     the hits of the plain attack, in their order (t_skill). Players cast the first one, and the others follow it
--               only if Data/skill/ComposeSkillDesc.xml says so
--   groups      the other skills, in the order of the skill panel (t_skillgroup)
return {
    [1] = {id = 1, name = "Swordsman", dress = 20101, arm = 20001, attacks = {10101, 10102}, groups = {102, 103, 104}},
}
