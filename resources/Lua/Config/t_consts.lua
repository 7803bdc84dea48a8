-- Numbers that control the game. The client finds them by their id or name, so never change these. Each row uses only
-- the columns that are named here; leave the others as they are. Distances are metres, times seconds.
--   1    val1: a selected player who is further away than this is no longer selected
--   2    val1: the same for a selected monster
--   3    The arena. param: the damage of each hit is multiplied by a random number between these two. fval: the fighter
--        who is going to lose takes this many times the damage (at least 1)
--   4    val1: how far away a skill looks for a target
--   5    val1: players mount by themselves when their goal is at least this far away
--   6    val1: the seconds until a companion that stands still plays another animation
--   19   val2: the number of bounties per day
--   61   param: the formulas of the arena, as groups with "#" between them. Leave the first group as it is. The
--        second one is for armour: the share of the damage that it can prevent, and a share that is always added.
--        The third one is the chance of a critical hit: a factor, the least chance, and the weight of the
--        resistance. The last one is the extra damage of a critical hit: what is added to the attacker's own value,
--        and the least extra damage
--   399  param: where the two fighters in the arena start, as "x,z#x,z". The opponent looks along the z axis
--   404  fval: players with wings begin to fly when they have run for this long
--   405  fval: a player counts as fighting for this long after the last action of the fight
--   420  fval: players pick up drops that are nearer than this
--   427  fval: the time until a new drop can be picked up
--   428  fval: the time until a dead monster begins to sink into the ground
--   429  fval: how long a dead boss takes to sink
--   430  fval: how long all other monsters take to sink
--   431  fval: how deep they sink
--   574  val1: the time between two speech bubbles of a pet. val2: how long each one shows
--   575  val1: the time until a dead player revives on maps of the types 12, 14, 32, 45 and 49 (t_map). On 49 the client
--        only counts down, and the server revives the player by itself
return {
    [1] = {id = 1, name = "playerDistance", val1 = 25, val2 = 0, fval = 0, param = ""},
    [2] = {id = 2, name = "monsterDistance", val1 = 20, val2 = 0, fval = 0, param = ""},
    [3] = {id = 3, val1 = 0, val2 = 0, fval = 1.2, param = "0.9,1.1"},
    [4] = {id = 4, name = "attackDistance", val1 = 12, val2 = 0, fval = 0, param = ""},
    [5] = {id = 5, name = "mountDistance", val1 = 30, val2 = 0, fval = 0, param = ""},
    [6] = {id = 6, name = "standbyCd", val1 = 15, val2 = 0, fval = 0, param = ""},
    [19] = {id = 19, val1 = 0, val2 = 10, fval = 0, param = ""},
    [61] = {id = 61, val1 = 0, val2 = 0, fval = 0, param = "0#0.8,0#0.6,0,3#0.5,0.2"},
    [399] = {id = 399, val1 = 0, val2 = 0, fval = 0, param = "20,24#20,16"},
    [404] = {id = 404, val1 = 0, val2 = 0, fval = 1.5, param = ""},
    [405] = {id = 405, val1 = 0, val2 = 0, fval = 5, param = ""},
    [420] = {id = 420, val1 = 0, val2 = 0, fval = 3, param = ""},
    [427] = {id = 427, val1 = 0, val2 = 0, fval = 0.5, param = ""},
    [428] = {id = 428, val1 = 0, val2 = 0, fval = 1, param = ""},
    [429] = {id = 429, val1 = 0, val2 = 0, fval = 3, param = ""},
    [430] = {id = 430, val1 = 0, val2 = 0, fval = 1.5, param = ""},
    [431] = {id = 431, val1 = 0, val2 = 0, fval = 2, param = ""},
    [574] = {id = 574, val1 = 45, val2 = 3, fval = 0, param = ""},
    [575] = {id = 575, name = "zhiyuanfb", val1 = 10, val2 = 0, fval = 0, param = ""},
}
