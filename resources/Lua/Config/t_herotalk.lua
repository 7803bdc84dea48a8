-- What the player's own pet says now and then (t_consts 574 has the times). Number the rows from 1 without a gap.
--   words   the text
return {
    [1] = {id = 1, words = "I smell a wolf."},
    [2] = {id = 2, words = "Wait for me!"},
    [3] = {id = 3, words = "Is it time to eat?"},
}
