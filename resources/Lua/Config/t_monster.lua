-- Monsters.
--   modelId           the model (t_model)
--   scale             its size; 1 is the normal size
--   size              1 small, 2 large: how it reacts to hits (Data/skill/SkillBehitDisplayDesc.xml)
--   chase_speed       its speed in metres per second, a whole number
--   level             shown beside its name
--   default_skill_id  the usual attack (t_skill)
--   skill_id          all attacks, with commas between them (t_skill)
--   condition_skills  attacks for special moments, with commas between them (t_monsterskill); "" for none
--   hpCount           0 for ordinary monsters. 1 or more makes it a boss, whose large health bar has this many sections
--   hpNormal          only for bosses. 1: it also has a small health bar over its head
--   hit_turn          0: it turns to the attacker when it is hit. 1: it doesn't
--   is_tower          1: a building. It doesn't flash when a player hits it, and no buff turns it into another model.
--                     The server decides whether it moves. 0: all others
--   lying_time        only for scripts, which read it with `GetDeathDuration`. How long dead monsters are visible is set
--                     in t_consts, rows 428 to 430
--   hit_sound         heard when the player hits it (t_audio): one for each profession, in their order
--   foot_pfx          an effect on the ground under it: the path of a template; "" for none
-- Only the server reads hp, attack, exp (the reward), drop (an item or a piece of equipment; 0 for none), rage (the buff
-- that it gets when it has lost half of its health, once until it heals; t_buff) and shows (the buff that it gets every 8
-- seconds).
--
-- Monster(id, name, level, modelId, chase_speed, hp, attack, exp, skill_id, drop) makes a row. The first skill becomes
-- the default_skill_id. The other columns get the values that follow here; lines such as chief.rage = 503 change them
-- for one monster.
local function Monster(id, name, level, model, speed, hp, attack, exp, skills, drop)
    return {id = id, name = name, level = level, modelId = model, hpCount = 0, hpNormal = 0, scale = 1, size = 1,
            chase_speed = speed, hit_turn = 1, is_tower = 0, lying_time = 2, hit_sound = {100002}, foot_pfx = "",
            condition_skills = "",
            default_skill_id = tonumber(skills:match "%d+"), skill_id = skills,
            hp = hp, attack = attack, exp = exp, drop = drop}
end

local chief = Monster(2003, "bandit chief", 5, 203, 4, 900, 75, 200, "20031,20032", 20002)
chief.hpCount, chief.hpNormal, chief.size, chief.hit_turn = 3, 1, 2, 0
chief.rage, chief.hit_sound = 503, {100003}

-- The boss of the fairground: a giant, because the boss cameras are 20 metres away, and look 7.5 metres above the ground
local wrestler = Monster(2004, "wrestler", 5, 203, 4, 400, 20, 100, "20031,20032", 20002)
wrestler.hpCount, wrestler.hpNormal, wrestler.size, wrestler.hit_turn = 2, 1, 2, 0
wrestler.scale, wrestler.hit_sound = 4, {100003}

local monsters = {
    [2001] = Monster(2001, "grey wolf", 1, 201, 5, 80, 6, 30, "20011", 10001),
    [2002] = Monster(2002, "boar", 3, 202, 4, 150, 10, 50, "20021", 10001),
    [2003] = chief,
    [2004] = wrestler,
}

-- The fairground's dummies: one for each kind of buff. Dummy 2111 has buff 511, and so on.
local buffs = {"larger", "glowing", "reborn", "immune", "polymorphed", "afraid", "disarmed", "frozen", "rooted", "blunted",
               "asleep", "silenced", "floating"}
for i, name in ipairs(buffs) do
    local dummy = Monster(2110 + i, name .. " wolf", 1, 201, 5, 2000, 1, 0, "20011", 0)
    dummy.shows = 510 + i
    monsters[dummy.id] = dummy
end
monsters[2113].hp = 50  -- one hit kills it, or revives it
-- The boars on which players try the fairground's skills. Without a skill, they don't attack.
monsters[2130] = Monster(2130, "patient boar", 1, 202, 4, 5000, 0, 0, "", 0)

return monsters
