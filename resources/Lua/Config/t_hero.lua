-- Pets. model: one for each profession, "4302#4303".
return {
    [1] = {id = 1, name = "Spirit fox", model = "4302", scale = 0.8, quality_level = 1},
}
