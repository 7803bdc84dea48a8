-- What characters say in cutscenes. npc: who speaks (t_npc); 0: the player. words: the text. The cutscene's
-- template names the id as "configID".
return {
    [1] = {id = 1, npc = 3001, words = "A stranger! Let me see who comes through our gate."},
    [2] = {id = 2, npc = 3001, words = "Two herbs, and fresh ones. You have good eyes."},
    [3] = {id = 3, npc = 3003, words = "Now you can walk about, but the play goes on."},
}
