-- What opens with the player's level, in the order of the menu.
return {
    [1] = {id = 1, name = "Bag", order = 1, defaultOpen = true},
    [2] = {id = 2, name = "Skills", order = 2, defaultOpen = true},
    [3] = {id = 3, name = "Mounts", order = 3, defaultOpen = false, level = 20},
}
