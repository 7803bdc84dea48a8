return {
    [1] = {id = 1, animation = "attack01", skilleffect = "", transfer_skilleffect = "", skillEfxLength = 1, skillEfxDelay = 0,
           skillWarning = "", remain = "", isBind = false, hangPoint = ""},
}
