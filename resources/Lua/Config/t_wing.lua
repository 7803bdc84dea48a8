return {
    [1001] = {id = 1001, name = "流云翼", modelID = 4401},
}
