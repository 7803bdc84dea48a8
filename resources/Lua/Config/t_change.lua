-- Shapes into which players can change for a while.
--   hint      what players read when they change
--   model_id  the model (t_model)
--   scale     the size of the model; 1 is the normal size
--   scale_hb  the size of a weapon that scripts put into its hand (`ChangeWeapon`); 1 is the normal size
return {
    [1] = {id = 1, name = "Spirit of the forest", hint = "For a while, the forest lends you its shape", model_id = 102,
           scale = 1.5, scale_hb = 1.5},
}
