-- Functions of the game that open one by one. The client knows each one by its id, which has to stay as it is.
--   order        the place in the menu
--   defaultOpen  true: open from the start
-- Only the server reads level: the player's level at which the function opens.
return {
    [101] = {id = 101, name = "Bag", order = 1, defaultOpen = true},
    [1] = {id = 1, name = "Skills", order = 2, defaultOpen = true},
    [5] = {id = 5, name = "Mounts", order = 3, defaultOpen = false, level = 2},
}
