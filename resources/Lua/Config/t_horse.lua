-- Mounts. Each row is a stage: players start with the first one and can advance to the next.
--   model3        always needed: the model (t_model) that all riders see, whatever their profession
--   modelui3      the same in panels
--   model1        usually the same model again. For riders of the first profession, this model decides which parts cast
--                 a shadow (castShadow in t_model), and where the mount stands in panels. model2 is for the second
--                 profession, and so on
--   sound         heard when the player mounts (t_audio); 0 for none
--   run_sound     heard while the mount runs (t_audio); 0 for none
--   consume_item  the price of the next stage: an item (t_item) and how many of it
return {
    [1] = {id = 1, name = "White deer", model1 = 4301, model3 = 4301, modelui3 = 4301, sound = 200101, run_sound = 200102,
           consume_item = {10002, 5}},
}
