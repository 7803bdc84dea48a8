-- The names of all tables. Each table is a file in this folder. Add a new table here, or the client won't read it.
return {
    "t_activity", "t_animation", "t_audio", "t_buff", "t_camp", "t_change", "t_collect", "t_consts",
    "t_dailytask", "t_diamond", "t_door", "t_equip", "t_fashion", "t_funcopen", "t_guildpos", "t_hero", "t_herotalk",
    "t_horse", "t_item", "t_levelup", "t_maintask", "t_map", "t_model", "t_monster", "t_notice", "t_npc", "t_packetcost",
    "t_passiveskill", "t_playerinfo", "t_portal", "t_position", "t_skill", "t_skillaction", "t_skilleffect",
    "t_skillgroup", "t_spirit", "t_status", "t_storagecost", "t_storytalk", "t_title", "t_tongjitask", "t_trap",
    "t_wing",
}
