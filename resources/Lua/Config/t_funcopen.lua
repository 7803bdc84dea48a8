-- Features of the game that open one after the other. The client finds them by their id, so never change it.
--   order        the place in the menu, from 1
--   defaultOpen  true: open from the start. false: the server opens it
--   hint         what players read when the server opens it
-- Only the server reads level: the player's level at which it opens the feature.
return {
    [101] = {id = 101, name = "Bag", order = 1, defaultOpen = true},
    [1] = {id = 1, name = "Skills", order = 2, defaultOpen = true},
    [5] = {id = 5, name = "Mounts", order = 3, defaultOpen = false, level = 2,
           hint = "A white deer now carries you on long ways"},
}
