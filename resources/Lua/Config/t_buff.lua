-- action_type 4: limits what one can do, limitType 1 is a stun; 2: only an effect.
-- buff_param3: the effect in Effect/skill/buff, buff_param4: where (1 over the head, 2 the body, 3 the feet).
-- last_time and hastens are the server's: milliseconds, and 1 for one that strikes twice as often.
local function Buff(id, name, kind, action, effect, place, milliseconds, hastens)
    return {id = id, name = name, buffword = 1, icon = "buff_" .. id, buff_type = kind, action_type = action, buff_param = "0",
            buff_param2 = "0", buff_param3 = effect, buff_param4 = place, fly_id = 0, limitType = 1, max_over = 1, mutex = 0,
            priority = 1, showIcon = true, last_time = milliseconds, hastens = hastens or 0}
end

return {
    [501] = Buff(501, "Stunned", 2, 4, "fx_stun", 1, 1500),
    [502] = Buff(502, "Haste", 1, 2, "fx_haste", 3, 8000),
    [503] = Buff(503, "Enraged", 1, 2, "fx_haste", 3, 60000, 1),
}
