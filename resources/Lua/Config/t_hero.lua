-- Pets.
--   model          the model (t_model), as a text. Each profession needs one, in their order and with "#" between them:
--                  "4302#4303", or "4302#4302" when the pets of both look the same
--   scale          the size of the model; 1 is the normal size
--   quality_level  the pet's rank. Pets above rank 3 stay visible when players hide the others
-- Only the server reads level (the player's level at which the pet joins), skill (its attack, t_skill) and attack (its
-- strength).
return {
    [1] = {id = 1, name = "Spirit fox", model = "4302", scale = 0.8, quality_level = 1, level = 3, skill = 20041, attack = 12},
}
