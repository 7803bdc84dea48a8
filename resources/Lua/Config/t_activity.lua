return {
    [1] = {id = 1, name = "寒冰洞"},
}
