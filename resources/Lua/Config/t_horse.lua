-- model1 … model4: the mount's model for each profession, modelui3: the one shown in panels.
return {
    [1] = {id = 1, name = "白鹿", model1 = 4301, model2 = 4301, model3 = 4301, model4 = 4301, modelui3 = 4301, sound = 0,
           run_sound = 0, consume_item = 0},
}
