-- Buffs: effects that a skill or an item has on a fighter for a while.
--   buff_type      1 helps, 2 harms. 0: the client only shows the name
--   action_type    what the buff does:
--                    1 changes the fighter's size: buff_param is the factor, such as "1.5"
--                    2 only shows its effect
--                    3 revives the fighter once
--                    4 limits what the fighter can do: see limitType
--                    5 makes the fighter immune to hits, for buff_param milliseconds, or with "0" as long as the buff
--                      lasts
--                    7 turns the fighter into the model buff_param (t_model). buff_param2: the effect at the end
--                    9 makes the fighter flee, to a place between buff_param and buff_param2 metres away. A player
--                      doesn't flee, but can't attack
--                    11, 13 and 14 prevent the plain attack
--   limitType      only for action_type 4: 1 stuns, 2 freezes, 4 prevents running, 5 prevents the plain attack, 6 puts
--                  to sleep until the next hit, 7 prevents all other skills, 8 lifts into the air, unable to act
--   buff_param3    the effect that shows on the fighter: a template in Effect/skill/buff
--   buff_param4    where it shows: 1 over the head, 2 on the body, 3 at the feet, 5 on the back
--   name           players see it over their own head when they get the buff, if buffword is 1
--   fly_id         a picture that appears as well (t_bufffly, which the samples don't have); 0 for none
--   icon           the picture over the head of players, as "atlas:picture". It shows only with showIcon = true and
--                  buff_type 2, on maps with showTitle = 1 and showBuff = 1 (t_map)
--   max_over       2 or more: when a fighter has this buff several times, the effect shows only once
--   priority, mutex  for scripts that let buffs replace each other; the samples don't use them
-- On maps where players can fight each other (can_changePK in t_map), only harmful buffs show their effect.
-- Only the server reads last_time (how long the buff lasts, in milliseconds) and hastens (1: the fighter attacks twice
-- as often).
--
-- Each row below is Buff(id, name, icon, buff_type, action_type, buff_param3, buff_param4, last_time, hastens). The
-- other columns get the values that follow here. To change those, write the whole row, as in t_item.
local function Buff(id, name, icon, kind, action, effect, place, milliseconds, hastens)
    return {id = id, name = name, buffword = 1, icon = icon, buff_type = kind, action_type = action, buff_param = "0",
            buff_param2 = "0", buff_param3 = effect, buff_param4 = place, fly_id = 0, limitType = 1, max_over = 1, mutex = 0,
            priority = 1, showIcon = true, last_time = milliseconds, hastens = hastens or 0}
end

-- The fairground has a dummy for each of these: see t_monster. The last parameter holds the columns that matter.
local function Shown(id, name, icon, action, effect, place, more)
    local buff = Buff(id, name, "Buff:" .. icon, 2, action, effect, place, 5000)
    for column, value in pairs(more or {}) do buff[column] = value end
    return buff
end

return {
    [501] = Buff(501, "Stunned", "Buff:stun", 2, 4, "fx_stun", 1, 1500),
    [502] = Buff(502, "Hastened", "Buff:haste", 1, 2, "fx_haste", 3, 8000),
    [503] = Buff(503, "Enraged", "Buff:rage", 1, 2, "fx_haste", 3, 60000, 1),
    [511] = Shown(511, "Larger", "grow", 1, "fx_haste", 3, {buff_param = "1.5"}),
    [512] = Shown(512, "Glowing", "glow", 2, "fx_haste", 3),
    [513] = Shown(513, "Reborn", "reborn", 3, "fx_haste", 3),
    [514] = Shown(514, "Immune", "shield", 5, "fx_shield", 3),
    [515] = Shown(515, "Polymorphed", "paw", 7, "fx_stun", 1, {buff_param = "202", buff_param2 = "fx_haste"}),
    [516] = Shown(516, "Afraid", "fear", 9, "fx_stun", 1, {buff_param = "3", buff_param2 = "6"}),
    [517] = Shown(517, "Disarmed", "disarm", 11, "fx_stun", 1),
    [518] = Shown(518, "Frozen", "ice", 4, "fx_ice", 3, {limitType = 2}),
    [519] = Shown(519, "Rooted", "root", 4, "fx_roots", 3, {limitType = 4}),
    [520] = Shown(520, "Blunted", "blunt", 4, "fx_stun", 1, {limitType = 5}),
    [521] = Shown(521, "Asleep", "sleep", 4, "fx_sleep", 1, {limitType = 6}),
    [522] = Shown(522, "Silenced", "silence", 4, "fx_stun", 1, {limitType = 7}),
    [523] = Shown(523, "Floating", "float", 4, "fx_stun", 1, {limitType = 8}),
}
