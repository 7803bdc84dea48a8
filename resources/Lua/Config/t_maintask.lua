-- kind 1: slay, 4: gather; questGoals: what, and how many.
return {
    [1] = {id = 1, name = "Herbs for the elder", kind = 4, questGoals = "4001,3", finishNpc = 3001},
    [2] = {id = 2, name = "Wolves at the gate", kind = 1, questGoals = "2001,5", finishNpc = 3001},
}
