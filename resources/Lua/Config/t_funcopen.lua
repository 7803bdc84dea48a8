-- What opens with the player's level, in the order of the menu. The keys are FunctionType.
return {
    [101] = {id = 101, name = "Bag", order = 1, defaultOpen = true},
    [1] = {id = 1, name = "Skills", order = 2, defaultOpen = true},
    [5] = {id = 5, name = "Mounts", order = 3, defaultOpen = false, level = 2},
}
