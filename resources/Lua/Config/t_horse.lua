-- model1: the mount's model for the first profession; model3 and modelui3: what is loaded in the world and for
-- panels. consume_item: an item, and how many of it the next stage costs.
return {
    [1] = {id = 1, name = "White deer", model1 = 4301, model3 = 4301, modelui3 = 4301, sound = 200101, run_sound = 200102,
           consume_item = {10002, 5}},
}
