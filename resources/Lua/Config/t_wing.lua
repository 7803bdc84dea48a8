-- Wings. The id is the number of the wing plus 1000: link_param = 1 in t_item stands for the row 1001 here.
--   modelID  the model (t_model)
return {
    [1001] = {id = 1001, name = "Cloud wing", modelID = 4401},
}
