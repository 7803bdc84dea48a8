-- Bounties: monster_id is wanted, place (a map, x and z) is where it was seen last. exp is the server's.
return {
    [1] = {id = 1, name = "A boar with a price on its head", monster_id = 2002, place = "1002,52,60", exp = 60},
    [2] = {id = 2, name = "The chief of the bandits", monster_id = 2003, place = "1002,64,52", exp = 100},
}
