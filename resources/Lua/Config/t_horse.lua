-- Mounts. Each row is a stage: the player starts with the first and can advance to the next.
--   model1        the model (t_model) for the first profession; model2 for the second one, and so on
--   model3        also what is loaded for all professions, so it is always needed; modelui3: the same in panels
--   sound         heard when the player mounts; run_sound: while the mount runs (both t_audio)
--   consume_item  what the next stage costs: an item (t_item) and how many
return {
    [1] = {id = 1, name = "White deer", model1 = 4301, model3 = 4301, modelui3 = 4301, sound = 200101, run_sound = 200102,
           consume_item = {10002, 5}},
}
