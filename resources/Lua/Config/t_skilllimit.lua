-- When the skill buttons open, for each profession. limit_levels has eight levels with "#" between them. The first four
-- belong to the plain attack; at the others the four skill buttons open.
return {
    [1] = {id = 1, limit_levels = "1#1#1#1#1#2#3#5"},
}
