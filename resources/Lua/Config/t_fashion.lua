-- Clothes that cover the equipment.
--   vmesh1         the model (t_model) for the first profession; vmesh2 for the second one, and so on
--   vmesh1_light1  the same when the equipment is good enough to make the clothes shine: level 1, then light2 and so on
return {
    [21001] = {id = 21001, name = "Festive coat", vmesh1 = 101, vmesh1_light1 = 101},
}
