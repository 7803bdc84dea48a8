-- Fashion: clothes that players wear over their equipment.
--   vmesh1         the model (t_model) for the first profession. vmesh2 is for the second one, and so on
--   vmesh1_light1  the same while the equipment is good enough to make the clothes shine at level 1; vmesh1_light2 is
--                  for level 2, and so on. A level without a model takes the next lower one
return {
    [21001] = {id = 21001, name = "Festive coat", vmesh1 = 103, vmesh1_light1 = 103},
}
