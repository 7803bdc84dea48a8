-- vmesh2_light1: what the second profession wears when the fashion shines at level 1.
return {
    [21001] = {id = 21001, name = "霓裳", vmesh1 = 3001, vmesh2 = 3002, vmesh3 = 3001, vmesh4 = 3002, vmesh1_light1 = 3001,
               vmesh2_light1 = 3002, vmesh3_light1 = 3001, vmesh4_light1 = 3002},
}
