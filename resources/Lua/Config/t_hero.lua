-- Pets.
--   model          the model (t_model); with several professions one for each: "4302#4303"
--   scale          its size
--   quality_level  its rank. Pets above 3 stay visible when players hide the others
-- Only the server reads level (of the player who gets the pet), skill (t_skill) and attack.
return {
    [1] = {id = 1, name = "Spirit fox", model = "4302", scale = 0.8, quality_level = 1, level = 3, skill = 20041, attack = 12},
}
