-- The main quests, offered one after the other, in the order of their numbers.
--   kind        1 talk to somebody, 2 kill monsters, 4 gather, 14 win a dungeon
--   questGoals  what, and how many: "2001,4" means four of 2001, a monster (t_monster) or with kind 4 a plant
--               (t_collect). With kind 14 it is the number of the dungeon, and with kind 1 it is ""
--   place       where: the map, x and z. The monsters or plants have to be within 25 metres (Data/MapData)
--   finishNpc   the character (t_npc) who offers the quest, and to whom players hand it in
--   text        what this character says until the quest is done
--   thanks      what this character says when the quest is done. Without it, all characters say the same
--   items       the reward, besides experience: items and equipment (t_item, t_equip) with their numbers. {[10001] = 5, [20002] = 1}
--               is five potions and a sword. What the player's bag has no room for comes by letter
-- Only the server reads exp (the reward) and monster_id (the dungeon's boss, t_monster).
return {
    [1] = {id = 1, name = "Herbs for the elder", kind = 4, questGoals = "4001,2", finishNpc = 3001, place = "1001,45,14", exp = 60,
           text = "My medicine runs low. Please bring me two herbs from the meadow outside the gate.",
           thanks = "The cough can come now. Thank you!"},
    [2] = {id = 2, name = "Wolves at the gate", kind = 2, questGoals = "2001,4", finishNpc = 3001, place = "1001,54,42", exp = 90,
           text = "Wolves prowl outside the gate, and nobody dares to go to the fields. Can you kill four of them?",
           thanks = "I can hear the children play at the gate again. Take these, and stay well.", items = {[10001] = 2}},
    [3] = {id = 3, name = "Tusks from the ridge", kind = 2, questGoals = "2002,3", finishNpc = 3001, place = "1002,52,50",
           exp = 150, text = "The smith needs three tusks. Boars have them, on the ridge behind the portal.",
           thanks = "Good tusks! The smith sends his thanks, and these.", items = {[10002] = 2}},
    [4] = {id = 4, name = "The bandits' camp", kind = 14, questGoals = "1", finishNpc = 3001, place = "1004,40,30", exp = 300, monster_id = 2003,
           text = "We have found the bandits' camp. Beware of their chief: when the ground turns red, run!",
           thanks = "The road is free, and all of Qingyun speaks of you."},
    [5] = {id = 5, name = "The chief on the ridge", kind = 2, questGoals = "2003,1", finishNpc = 3001, place = "1002,82,54",
           exp = 200, text = "The bandits have a new chief. His tents stand on the hill behind the ridge.",
           thanks = "No bandit will come back to that hill. We won't forget it."},
    [6] = {id = 6, name = "Herbs for the winter", kind = 4, questGoals = "4001,4", finishNpc = 3001, place = "1001,45,14",
           exp = 200, text = "Winter is near, and many will cough. Four herbs would help.",
           thanks = "Now we are ready for the snow. Thank you!"},
    [7] = {id = 7, name = "A quiet night", kind = 2, questGoals = "2001,8", finishNpc = 3001, place = "1001,54,42", exp = 250,
           text = "The wolves howl all night. Kill eight of them, and we can sleep."},
}
