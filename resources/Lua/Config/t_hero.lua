-- Pets. model: one for each profession, "4302#4303". level (from which each player has one), skill and attack are the
-- server's.
return {
    [1] = {id = 1, name = "Spirit fox", model = "4302", scale = 0.8, quality_level = 1, level = 3, skill = 20041, attack = 12},
}
