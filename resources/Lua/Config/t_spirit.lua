-- Magic keys: companions that follow a player.
--   model  the model (t_model), with the clips "stand", "idle" and "run"
return {
    [1] = {id = 1, name = "Lantern", model = 403},
}
