-- Shapes into which players can change for a while.
--   model_id  the model (t_model)
--   scale     the size of the model; 1 is the normal size
--   scale_hb  the size of the weapon in its hand; 1 is the normal size
return {
    [1] = {id = 1, name = "Spirit of the forest", model_id = 102, scale = 1.5, scale_hb = 1.5},
}
