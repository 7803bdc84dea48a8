-- Shapes that players take for a while. scale: of the model, scale_hb: of the weapon in its hand.
return {
    [1] = {id = 1, name = "Spirit of the forest", model_id = 102, scale = 1.5, scale_hb = 1.5},
}
