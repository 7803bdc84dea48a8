-- Wings. modelID: the model (t_model). The id is that of the item that the player wears, plus 1000.
return {
    [1001] = {id = 1001, name = "Cloud wing", modelID = 4401},
}
