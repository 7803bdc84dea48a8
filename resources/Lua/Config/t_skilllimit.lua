-- At which level of the player the skill buttons open, one row for each profession. limit_levels has eight levels with
-- "#" between them. The first four are for the plain attack and have no effect. The others are for the four skill
-- buttons.
return {
    [1] = {id = 1, limit_levels = "1#1#1#1#1#2#3#5"},
}
