-- kind 4: gather; questGoals then starts with what to gather.
return {
    [1] = {id = 1, name = "采药", kind = 4, questGoals = "501,3", finishNpc = 6001},
    [2] = {id = 2, name = "除狼", kind = 1, questGoals = "5001,5", finishNpc = 6001},
}
