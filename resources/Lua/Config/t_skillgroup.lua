-- bindSkillButtonID: the button that casts the group's skill; 0 for none.
return {
    [100] = {group_id = 100, bindSkillButtonID = 0},
    [101] = {group_id = 101, bindSkillButtonID = 1},
}
