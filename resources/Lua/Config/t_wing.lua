-- Wings. modelID: a row of t_model.
return {
    [1001] = {id = 1001, name = "Cloud wing", modelID = 4401},
}
