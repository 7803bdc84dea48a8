return {
    [5001] = {id = 5001, name = "野狼", level = 3, modelId = 4001, hpCount = 1, hpNormal = 300, default_skill_id = 90001,
              skill_id = "90001", condition_skills = "", hit_turn = 1, size = 1, scale = 1, chase_speed = 5, foot_pfx = "",
              is_tower = 0, lying_time = 2},
}
