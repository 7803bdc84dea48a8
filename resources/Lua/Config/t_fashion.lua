-- vmesh1_light1: what the first profession wears when the fashion shines at level 1.
return {
    [21001] = {id = 21001, name = "Festive coat", vmesh1 = 101, vmesh1_light1 = 101},
}
