-- Skill groups: a group stands for a skill in all its levels (group_id in t_skill).
--   bindSkillButtonID  the button that casts the skill; 1 is the button of the plain attack, 0 means no button
return {
    [101] = {group_id = 101, bindSkillButtonID = 1},
    [102] = {group_id = 102, bindSkillButtonID = 2},
    [103] = {group_id = 103, bindSkillButtonID = 3},
    [104] = {group_id = 104, bindSkillButtonID = 4},
    [106] = {group_id = 106, bindSkillButtonID = 6},
    [105] = {group_id = 105, bindSkillButtonID = 0},
}
