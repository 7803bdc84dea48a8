-- Buffs: what changes a fighter for a while.
--   buff_type      1 helps, 2 harms, 0 does nothing on the screen
--   action_type    what it does:
--                    1 changes the size: buff_param is the factor
--                    2 only shows its effect
--                    3 brings the fighter back to life once
--                    4 limits what the fighter can do, see limitType
--                    5 protects from harm, for buff_param milliseconds or (with 0) as long as the buff lasts
--                    7 turns the fighter into the model buff_param (t_model). buff_param2: the effect at the end
--                    9 makes the fighter flee, between buff_param and buff_param2 metres away
--                    11, 13 and 14 take away the plain attack
--   limitType      for action_type 4: 1 stuns, 2 stops, 6 puts to sleep
--   buff_param3    the effect, a file in Effect/skill/buff
--   buff_param4    where the effect is: 1 over the head, 2 on the body, 3 at the feet, 5 on the back
--   name           flies up when the buff begins, if buffword is 1
--   fly_id         a picture that flies up, too: a row of t_bufffly; 0 for none
--   icon           atlas and picture, over the head of players. Only shown with showIcon and buff_type 2, on maps with
--                  showBuff = 1
--   priority       a buff replaces others of its buff_type with the same or a lower priority
--   mutex          above 0: the buff only replaces others with the same mutex
--   max_over       2 or more: several of these buffs show one effect together
-- Only the server reads last_time (milliseconds) and hastens (1: the fighter strikes twice as often).
local function Buff(id, name, icon, kind, action, effect, place, milliseconds, hastens)
    return {id = id, name = name, buffword = 1, icon = icon, buff_type = kind, action_type = action, buff_param = "0",
            buff_param2 = "0", buff_param3 = effect, buff_param4 = place, fly_id = 0, limitType = 1, max_over = 1, mutex = 0,
            priority = 1, showIcon = true, last_time = milliseconds, hastens = hastens or 0}
end

return {
    [501] = Buff(501, "Stunned", "Buff:stun", 2, 4, "fx_stun", 1, 1500),
    [502] = Buff(502, "Haste", "Buff:haste", 1, 2, "fx_haste", 3, 8000),
    [503] = Buff(503, "Enraged", "Buff:haste", 1, 2, "fx_haste", 3, 60000, 1),
}
